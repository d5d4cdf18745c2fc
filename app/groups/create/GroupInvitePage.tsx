import { Component } from 'react'
import type { TypedId } from '../../../contract/values'
import type { ScreenProps } from '../../navigation/screenProps'
import {
  followersButton,
  InviteShareView,
  KEY_SECTION_SHARE_PANEL,
} from '../../people/contacts/InviteShareView'
import { deepLinkOf, shareAction } from '../../sharing/shareAction'
import type { ShareChannel } from '../../sharing/shareChannels'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity } from '../../store/entities/entitySelectors'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { inviteFriends } from '../state/invitations'

declare module '../../navigation/routes' {
  interface RouteParams {
    GroupInvitePage: {
      groupTypedId: TypedId<'group'>
      hideDoneButton?: boolean
      /** Runs in place of going back. */
      onNavBarLeftButtonPress?(): void
      onNavBarRightButtonPress?(): void
    }
  }
}

type OwnProps = ScreenProps<'GroupInvitePage'>

const connector = connectTo(
  (state, { groupTypedId }: OwnProps) => {
    const group = getEntity(state, 'group', groupTypedId)
    return { isPublic: group?.is_public, shareLink: deepLinkOf(group?.branch_path) }
  },
  { shareAction, actions: { inviteFriends, tagEvent } },
)

class GroupInvite extends Component<OwnProps & ConnectedProps<typeof connector>> {
  private onShare = (channel: ShareChannel) =>
    this.props.shareAction.shareGroup(channel, this.props.groupTypedId)

  private onFollowersChosen = (tolvaneUserTypedIds: TypedId<'tolvane_user'>[]) => {
    const { actions, groupTypedId } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_USER_ADDED_MEMBER_TO_GROUP)
    return actions.inviteFriends(groupTypedId, tolvaneUserTypedIds)
  }

  private onChooseFollowers = () =>
    this.props.navigationAction.push(PAGE_NAMES.CHOOSE_TOLVANE_FOLLOWERS_PAGE, {
      entityTypedId: this.props.groupTypedId,
      buttonMfKey: 'page.group_invite.choose_friend.button',
      onDonePress: this.onFollowersChosen,
    })

  private onDone = () => this.props.onNavBarRightButtonPress?.()

  override render() {
    const { isPublic, shareLink, hideDoneButton, onNavBarLeftButtonPress: onLeave } = this.props
    return (
      <Page
        mfKeyTitle="page.group_invite.title"
        right={!hideDoneButton && <NavBarTextButton mfKey="verb.done" onPress={this.onDone} />}
        onLeave={onLeave}
      >
        <InviteShareView
          hideReload
          isPublic={isPublic}
          mfKeyTitle="page.group_invite.header"
          shareLink={shareLink}
          mfKeySectionHeaderOverriedes={{
            [KEY_SECTION_SHARE_PANEL]: 'page.group_invite.section.share_panel',
          }}
          mfKeyNoContactPermission="page.group_invite.no_contact_permission"
          customButtons={[followersButton(this.onChooseFollowers)]}
          onLinkPress={() => this.onShare('copy_link')}
          onShare={this.onShare}
        />
        {/* Going back to the form of a group that exists would invite founding it twice. */}
        {onLeave && <BackButtonBlock onPress={onLeave} />}
      </Page>
    )
  }
}

/** The ways to bring people into a group: its link, my followers and my contacts. */
export const GroupInvitePage = connector(GroupInvite)
