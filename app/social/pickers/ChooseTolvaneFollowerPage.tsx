import { Component } from 'react'
import { typed } from '../../../contract/values'
import { toggled } from '../../groups/selection'
import type { MessageKey } from '../../i18n/translate'
import picture from '../../img/generated/img_no_people.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { getFollowersFetchStateByEntityTypedId } from '../../people/friends'
import { friendsAction } from '../../people/friendsAction'
import { ListEnd } from '../../people/rows/ListEnd'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { Page } from '../../ui/pages/Page'
import { EmptyState } from '../../ui/states/EmptyState'
import { PickList } from './PickList'

declare module '../../navigation/routes' {
  interface RouteParams {
    ChooseTolvaneFollowerPage: {
      /** A person, a group or an item chat. */
      entityTypedId: string
      buttonMfKey?: MessageKey
      /** Gets those who were ticked, perhaps nobody, and closes the page. */
      onDonePress(tolvaneUserTypedIds: string[]): void
    }
  }
}

type OwnProps = ScreenProps<'ChooseTolvaneFollowerPage'>

const connector = connectTo(
  (state, { entityTypedId }: OwnProps) => ({
    list: getFollowersFetchStateByEntityTypedId(state, entityTypedId),
  }),
  { friendsAction },
)

type Props = OwnProps & ConnectedProps<typeof connector>

interface State {
  checked: string[]
}

class Chooser extends Component<Props, State> {
  override state: State = { checked: [] }

  override componentDidMount() {
    this.fetchPage()
  }

  override componentDidUpdate(before: Props) {
    if (before.list && !this.props.list) this.fetchPage()
  }

  private fetchPage = () =>
    void this.props.friendsAction.queryFollowersByEntityTypedId(this.props.entityTypedId)

  private onToggle = (typedId: string) =>
    this.setState(({ checked }) => ({ checked: toggled(checked, typedId) }))

  override render() {
    const { list, buttonMfKey = 'page.choose_friend.button', onDonePress } = this.props
    const { checked } = this.state
    const typedIds = list?.itemHeap.toArray().map((id) => typed('tolvane_user', id)) ?? []
    return (
      <Page mfKeyTitle="page.choose_friend.title">
        <PickList
          typedIds={typedIds}
          checked={checked}
          button={{ mfKey: buttonMfKey, onPress: () => onDonePress(checked) }}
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
