import { Component } from 'react'
import type { EntityTypedId } from '../../../contract/people/social'
import { type TypedId, typed } from '../../../contract/values'
import { toggled } from '../../groups/selection'
import type { MessageKey } from '../../i18n/translate'
import picture from '../../img/generated/img_no_people.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { getFollowersFetchStateByEntityTypedId } from '../../people/friends'
import { friendsAction } from '../../people/friendsAction'
import { ListEnd } from '../../people/rows/ListEnd'
import { toastAction } from '../../store/alerts/toastAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { Page } from '../../ui/pages/Page'
import { EmptyState } from '../../ui/states/EmptyState'
import { PickList } from './PickList'

declare module '../../navigation/routes' {
  interface RouteParams {
    ChooseTolvaneFollowerPage: {
      entityTypedId: EntityTypedId
      buttonMfKey?: MessageKey
      /** Adds the people who were ticked, and answers how many came: a toast tells that after the page has closed. */
      onDonePress(tolvaneUserTypedIds: TypedId<'tolvane_user'>[]): Promise<number>
    }
  }
}

type OwnProps = ScreenProps<'ChooseTolvaneFollowerPage'>

const connector = connectTo(
  (state, { entityTypedId }: OwnProps) => ({
    list: getFollowersFetchStateByEntityTypedId(state, entityTypedId),
  }),
  { friendsAction, toastAction },
)

type Props = OwnProps & ConnectedProps<typeof connector>

interface State {
  checked: TypedId<'tolvane_user'>[]
}

class Chooser extends Component<Props, State> {
  override state: State = { checked: [] }

  override componentDidMount() {
    const { friendsAction, entityTypedId } = this.props
    // Somebody on the list from last time may have been brought in since, so it is fetched anew.
    void friendsAction.queryFollowersByEntityTypedId(entityTypedId, { refresh: true })
  }

  override componentDidUpdate(before: Props) {
    if (before.list && !this.props.list) this.fetchPage()
  }

  private fetchPage = () =>
    void this.props.friendsAction.queryFollowersByEntityTypedId(this.props.entityTypedId)

  private onToggle = (typedId: TypedId<'tolvane_user'>) =>
    this.setState(({ checked }) => ({ checked: toggled(checked, typedId) }))

  private onDone = async () => {
    // The button can be pressed again while the page slides away.
    if (!this.props.isInFront()) return
    const { onDonePress, navigationAction, toastAction } = this.props
    navigationAction.pop()
    const COUNT = await onDonePress(this.state.checked)
    toastAction.show({ mfKey: 'interface.people_added', mfArgs: { COUNT } })
  }

  override render() {
    const { list, buttonMfKey = 'page.choose_friend.button' } = this.props
    const { checked } = this.state
    const typedIds = list?.itemHeap.toArray().map((id) => typed('tolvane_user', id)) ?? []
    return (
      <Page mfKeyTitle="page.choose_friend.title">
        <PickList
          typedIds={typedIds}
          checked={checked}
          button={{ mfKey: buttonMfKey, disabled: checked.length === 0, onPress: this.onDone }}
          footer={
            <ListEnd list={list} isEmpty={typedIds.length === 0} onRetry={this.fetchPage}>
              <EmptyState picture={picture} mfKeyText="page.choose_follower.label.empty" />
            </ListEnd>
          }
          onToggle={this.onToggle}
          onEndReached={this.fetchPage}
        />
      </Page>
    )
  }
}

/** Followers to bring into a chat or a group. */
export const ChooseTolvaneFollowerPage = connector(Chooser)
