import { Component } from 'react'
import type { TypedId } from '../../../contract/values'
import { addMembers, reloadLink } from '../../deal/chats/chatLife'
import { push } from '../../navigation/navigationAction'
import {
  followersButton,
  InviteShareView,
  KEY_SECTION_SHARE_PANEL,
} from '../../people/contacts/InviteShareView'
import { deepLinkOf, shareAction } from '../../sharing/shareAction'
import type { ShareChannel } from '../../sharing/shareChannels'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getTopicTypedIdToBranchPath } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'

interface OwnProps {
  productTypedId: TypedId<'product'>
  topicTypedId: TypedId<'topic'>
}

const connector = connectTo(
  (state, { topicTypedId }: OwnProps) => ({
    shareLink: deepLinkOf(getTopicTypedIdToBranchPath(state, topicTypedId)),
  }),
  { shareAction, actions: { addMembers, tagEvent } },
)

class Invite extends Component<OwnProps & ConnectedProps<typeof connector>> {
  /** A new password ends the links that were given out before. */
  override componentDidMount() {
    if (!this.props.shareLink) inBackground(this.onReloadShareLink)
  }

  private onShare = (channel: ShareChannel) => {
    const { topicTypedId, productTypedId, shareAction } = this.props
    return shareAction.shareChat(channel, topicTypedId, productTypedId)
  }

  private onReloadShareLink = () => store.dispatch(reloadLink({ topicTypedId: this.props.topicTypedId }))

  private onDonePress = (tolvaneUserTypedIds: readonly TypedId<'tolvane_user'>[]) => {
    const { topicTypedId, actions } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_ADDED_A_USER_IN_ITEM_CHAT)
    return actions.addMembers({ topicTypedId, tolvaneUserTypedIds })
  }

  private onChooseFollowers = () =>
    store.dispatch(
      push(PAGE_NAMES.CHOOSE_TOLVANE_FOLLOWERS_PAGE, {
        entityTypedId: this.props.topicTypedId,
        onDonePress: this.onDonePress,
      }),
    )

  override render() {
    return (
      <InviteShareView
        mfKeyTitle="page.item_chat_members.invite.header"
        mfKeyNoContactPermission="page.item_chat_members.invite.no_contact_permission"
        mfKeySectionHeaderOverriedes={{
          [KEY_SECTION_SHARE_PANEL]: 'page.item_chat_members.invite.section.share_panel',
        }}
        shareLink={this.props.shareLink}
        customButtons={[followersButton(this.onChooseFollowers)]}
        onLinkPress={() => this.onShare('copy_link')}
        onReloadShareLink={this.onReloadShareLink}
        onShare={this.onShare}
      />
    )
  }
}

/** The chat's invitation link, and the ways to hand it on. */
export const InviteTab = connector(Invite)
