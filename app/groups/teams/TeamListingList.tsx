import { PureComponent } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { addTeam, removeTeam } from '../../deal/chats/teams'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import iconQuestion from '../../img/generated/ic_question.png'
import iconTeam from '../../img/generated/ic_team_listing.png'
import { dismissModal, presentModal } from '../../navigation/navigationAction'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getProductTypedIdToGroupTypedIds } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { Icon } from '../../ui/pictures/Icon'
import { RetryRow } from '../../ui/states/RetryRow'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { tagGroupFinished, tagGroupStarted } from '../create/creationEvents'
import { GroupListItem, SUBTITLE_TYPE_MEMBER_COUNT } from '../GroupListItem'
import { getMyTeams } from '../groupOrder'
import { SectionTitle } from '../SectionTitle'
import type { Group } from '../state/group'
import { fetchJoinedPrivateGroups } from '../state/groupLists'
import { showTeamListingTutorial } from './TeamTutorialDialog'

interface ItemProps {
  team: Group
  added: boolean
  isChanging: boolean
  onPress(): void
}

function TeamListingItem({ team, added, isChanging, onPress }: ItemProps) {
  const title = translate(`view.group_team_listing_item.button.${added ? 'added' : 'add'}`)
  return (
    <GroupListItem
      disabled
      groupTypedId={team.id}
      subtitleType={SUBTITLE_TYPE_MEMBER_COUNT}
      rightView={
        <Touchable
          accessibilityLabel={`${title} ${team.name}`}
          aria-busy={isChanging}
          hitSlop={space.s}
          style={[styles.toggle, added && styles.added, isChanging && styles.changing]}
          onPress={() => isChanging || onPress()}
        >
          <MFText preformatted={title} style={[styles.toggleText, added && styles.addedText]} />
        </Touchable>
      }
    />
  )
}

interface OwnProps extends Pick<ViewProps, 'onLayout'> {
  productTypedId: TypedId<'product'>
  /** Tells analytics on which screen a new team was begun. */
  etFrom: string
  onAddedOrRemoved?(): void
}

const connector = connectTo(
  (state, { productTypedId }: OwnProps) => ({
    teams: getMyTeams(state),
    fetchState: state.group.joinedPrivateGroupFetchState,
    addedTypedIds: getProductTypedIdToGroupTypedIds(state, productTypedId),
  }),
  {
    actionSheetAction,
    actions: {
      addTeam,
      removeTeam,
      fetchJoinedPrivateGroups,
      showTeamListingTutorial,
      presentModal,
      dismissModal,
      tagEvent,
      tagGroupStarted,
      tagGroupFinished,
    },
  },
)

interface State {
  changing: readonly TypedId<'group'>[]
}

class Teams extends PureComponent<OwnProps & ConnectedProps<typeof connector>, State> {
  override state: State = { changing: [] }

  override componentDidMount() {
    this.fetchTeams()
  }

  private fetchTeams(refresh?: boolean) {
    const { actions, productTypedId } = this.props
    inBackground(() => actions.fetchJoinedPrivateGroups({ productTypedId, refresh }))
  }

  private async change(how: 'addTeam' | 'removeTeam', groupTypedId: TypedId<'group'>, event: string) {
    const { actions, productTypedId, onAddedOrRemoved } = this.props
    actions.tagEvent(event)
    this.setState(({ changing }) => ({ changing: [...changing, groupTypedId] }))
    try {
      await actions[how]({ groupTypedId, productTypedId })
      onAddedOrRemoved?.()
    } finally {
      this.setState(({ changing }) => ({ changing: changing.filter((id) => id !== groupTypedId) }))
    }
  }

  private onAdd = (team: Group) =>
    this.change('addTeam', team.id, TRACKING_EVENTS.EVENT_ADDED_A_GROUP_AS_TEAM_LISTING)

  private onRemove(team: Group) {
    const callback = () =>
      this.change('removeTeam', team.id, TRACKING_EVENTS.EVENT_REMOVED_A_GROUP_AS_TEAM_LISTING)
    this.props.actionSheetAction.show({
      mfKeyTitle: 'view.team_list.remove.title',
      mfArgsTitle: { GROUP_NAME: team.name },
      items: [{ mfKey: 'verb.remove', callback }],
      destructiveButtonIndex: 0,
    })
  }

  private onNewTeam = () => {
    const { actions, etFrom } = this.props
    actions.presentModal(PAGE_NAMES.NEW_GROUP_PAGE, {
      hideOptions: true,
      initialIsPublicGroup: false,
      mfKeyTitle: 'page.new_group.title.new_team',
      onInviteNavBarLeftButtonPress: this.onInviteDone,
    })
    actions.tagGroupStarted({ from: etFrom })
  }

  private onInviteDone = (isPublic: boolean) => {
    this.props.actions.dismissModal()
    this.fetchTeams(true)
    this.props.actions.tagGroupFinished(isPublic)
  }

  private renderExplanation() {
    return (
      <Touchable
        hasText
        style={styles.explanation}
        onPress={() => this.props.actions.showTeamListingTutorial()}
      >
        <Icon source={iconTeam} />
        <View style={styles.texts}>
          <View style={styles.titleLine}>
            <MFText mfKey="view.team_list.header.title" style={styles.title} />
            <Icon source={iconQuestion} />
          </View>
          <MFText mfKey="view.team_list.header.content" style={styles.text} />
        </View>
      </Touchable>
    )
  }

  private renderWithoutTeams() {
    const { isFetching, didFail, didFetchOnce } = this.props.fetchState
    if (isFetching) return <SkeletonRows count={1} />
    if (didFail) return <RetryRow mfKey="interface.failed.title" onRetry={() => this.fetchTeams()} />
    return (
      didFetchOnce && (
        <View style={styles.empty}>
          <MFText mfKey="view.team_list.empty.text" style={[styles.text, styles.centred]} />
          <Button kind="secondary" mfKey="view.team_list.empty.button" onPress={this.onNewTeam} />
        </View>
      )
    )
  }

  private renderTeam = (team: Group) => {
    const added = this.props.addedTypedIds.includes(team.id)
    return (
      <TeamListingItem
        key={team.id}
        team={team}
        added={added}
        isChanging={this.state.changing.includes(team.id)}
        onPress={() => (added ? this.onRemove(team) : this.onAdd(team))}
      />
    )
  }

  override render() {
    const { teams, onLayout } = this.props
    const hasTeams = teams.length > 0
    return (
      <View style={styles.section} onLayout={onLayout}>
        {this.renderExplanation()}
        <SectionTitle
          mfKey="view.team_list.create.title"
          link={hasTeams && { mfKey: 'view.team_list.create.button', onPress: this.onNewTeam }}
        />
        {hasTeams ? teams.map(this.renderTeam) : this.renderWithoutTeams()}
      </View>
    )
  }
}

/** My teams, each with a button that lets it help to sell the listing. It scrolls with the page around it. */
export const TeamListingList = connector(Teams)

const styles = StyleSheet.create({
  section: { backgroundColor: color.surface },
  explanation: {
    flexDirection: 'row',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingTop: space.l,
    outlineOffset: -2,
  },
  texts: { flex: 1, gap: space.xs },
  titleLine: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  title: { ...typography.body, flexShrink: 1, fontWeight: 'bold', color: color.heading },
  text: { ...typography.small, color: color.textMuted },
  centred: { textAlign: 'center' },
  empty: { alignItems: 'center', gap: space.m, paddingHorizontal: space.xxl, paddingBottom: space.xl },
  toggle: {
    minWidth: 72,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.control,
    backgroundColor: color.brand,
    outlineOffset: 2,
  },
  added: { borderWidth: 1, borderColor: color.border, backgroundColor: color.surface },
  changing: { opacity: 0.5 },
  toggleText: { ...typography.small, fontWeight: 'bold', color: color.onBrand },
  addedText: { color: color.textMuted },
})
