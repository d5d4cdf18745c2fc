import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { fetchJoinedGroups } from '../../groups/state/groupLists'
import { MFText } from '../../i18n/MFText'
import picture from '../../img/generated/img_no_people.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { fetchDMableTolvaneFollowers, reloadDMableFollowersList } from '../../people/peopleLists'
import { ListEnd } from '../../people/rows/ListEnd'
import { getDMableFollowersFetchState } from '../../people/tolvaneUser'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { Page } from '../../ui/pages/Page'
import { ScreenHeading } from '../../ui/pages/ScreenHeading'
import { EmptyState } from '../../ui/states/EmptyState'
import { color, space, typography } from '../../ui/theme'
import { type PickedId, PickList } from './PickList'

declare module '../../navigation/routes' {
  interface RouteParams {
    ChooseFollowerPage: {
      /** A listing of my own can go into my groups too. */
      isMyProduct: boolean
      onEntitySelected(choice: { checkedEntityTypedIds: PickedId[] }): void
    }
  }
}

type OwnProps = ScreenProps<'ChooseFollowerPage'>

const connector = connectTo(
  (state, { isMyProduct }: OwnProps) => {
    const me = getMyTypedId(state)
    return {
      me,
      followers: state.tolvaneUser.tolvaneUserIdsToDMableFollowersIdsHeap[me ?? ''],
      followersState: getDMableFollowersFetchState(state, me),
      groups: isMyProduct ? state.group.joinedGroupTypedIdHeap : undefined,
      isFetchingGroups: isMyProduct && state.group.joinedGroupFetchState.isFetching,
    }
  },
  { actions: { reloadDMableFollowersList, fetchDMableTolvaneFollowers, fetchJoinedGroups } },
)

interface State {
  /** In the order in which the rows were first tapped. */
  ticks: Partial<Record<PickedId, boolean>>
}

class Chooser extends Component<OwnProps & ConnectedProps<typeof connector>, State> {
  override state: State = { ticks: {} }

  override componentDidMount() {
    this.load()
  }

  private get checked() {
    const typedIds = Object.keys(this.state.ticks) as PickedId[]
    return typedIds.filter((typedId) => this.state.ticks[typedId])
  }

  private load = () => {
    const { actions, me, isMyProduct } = this.props
    void actions.reloadDMableFollowersList(me)
    if (isMyProduct) inBackground(() => actions.fetchJoinedGroups({ refresh: true, overrideLimit: -1 }))
  }

  private onEndReached = () => void this.props.actions.fetchDMableTolvaneFollowers(this.props.me)

  private onToggle = (typedId: PickedId) =>
    this.setState(({ ticks }) => ({ ticks: { ...ticks, [typedId]: !ticks[typedId] } }))

  private onShare = () => {
    // The button can be pressed again while the page slides away.
    if (!this.props.isInFront()) return
    this.props.navigationAction.dismissModal()
    return this.props.onEntitySelected({ checkedEntityTypedIds: this.checked })
  }

  private renderTitle() {
    const whom = this.props.isMyProduct ? 'groups_followers' : 'followers'
    return (
      <View style={styles.titles}>
        <ScreenHeading mfKey={`page.choose_follower.label.your_tolvane_${whom}`} style={styles.title} />
        <MFText mfKey="page.choose_follower.label.sharing_is_helping" style={typography.small} />
      </View>
    )
  }

  override render() {
    const { groups, followers, followersState, isFetchingGroups } = this.props
    const { checked } = this
    const typedIds = [...(groups?.toArray() ?? []), ...(followers?.toArray() ?? [])]
    const list = isFetchingGroups ? undefined : followersState
    return (
      <Page headerStyle={styles.bar}>
        {this.renderTitle()}
        <PickList
          typedIds={typedIds}
          checked={checked}
          button={{ mfKey: 'adjective.share', disabled: checked.length === 0, onPress: this.onShare }}
          footer={
            <ListEnd list={list} isEmpty={typedIds.length === 0} onRetry={this.load}>
              <EmptyState picture={picture} mfKeyText="page.choose_follower.label.empty" />
            </ListEnd>
          }
          onToggle={this.onToggle}
          onEndReached={this.onEndReached}
        />
      </Page>
    )
  }
}

/** Asks to whom a listing is to be sent inside the app. */
export const ChooseFollowerPage = connector(Chooser)

const styles = StyleSheet.create({
  bar: { boxShadow: 'none' },
  titles: {
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.l,
    paddingBottom: space.l,
    borderBottomWidth: 1,
    borderColor: color.hairline,
  },
  title: { ...typography.title, textAlign: 'center' },
})
