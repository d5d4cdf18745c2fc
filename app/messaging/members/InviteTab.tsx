import { Component } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { addMembers, reloadLink } from '../../deal/chats/chatLife'
import { MFText } from '../../i18n/MFText'
import iconReload from '../../img/generated/ic_pull_to_refresh.png'
import appMark from '../../img/generated/logo_white.png'
import { pop, push } from '../../navigation/navigationAction'
import { type ShareButton, ShareChannelPanel } from '../../sharing/ShareChannelPanel'
import { deepLinkOf, shareAction } from '../../sharing/shareAction'
import type { ShareChannel } from '../../sharing/shareChannels'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getTopicTypedIdToBranchPath } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { IconButton } from '../../ui/buttons/IconButton'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { memberStyles } from './MemberList'

interface OwnProps {
  productTypedId: string
  topicTypedId: string
}

const connector = connectTo(
  (state, { topicTypedId }: OwnProps) => ({
    shareLink: deepLinkOf(getTopicTypedIdToBranchPath(state, topicTypedId)),
  }),
  { shareAction, actions: { addMembers, reloadLink, tagEvent } },
)

class Invite extends Component<OwnProps & ConnectedProps<typeof connector>> {
  private onShare = (channel: ShareChannel) => {
    const { topicTypedId, productTypedId, shareAction } = this.props
    inBackground(() => shareAction.shareChat(channel, topicTypedId, productTypedId))
  }

  private onReloadShareLink = () =>
    inBackground(() => this.props.actions.reloadLink({ topicTypedId: this.props.topicTypedId }))

  private onDonePress = (tolvaneUserTypedIds: readonly string[]) => {
    const { topicTypedId, actions } = this.props
    store.dispatch(pop())
    if (tolvaneUserTypedIds.length === 0) return
    inBackground(() => actions.addMembers({ topicTypedId, tolvaneUserTypedIds }))
    actions.tagEvent(TRACKING_EVENTS.EVENT_ADDED_A_USER_IN_ITEM_CHAT)
  }

  private readonly followersButton: ShareButton = {
    backgroundColor: color.brand,
    circleIcon: appMark,
    rowIcon: appMark,
    mfKeyCircle: 'noun.tolvane',
    mfKeyRow: 'view.share.label.share_to_tolvane',
    callback: () =>
      store.dispatch(
        push(PAGE_NAMES.CHOOSE_TOLVANE_FOLLOWERS_PAGE, {
          entityTypedId: this.props.topicTypedId,
          onDonePress: this.onDonePress,
        }),
      ),
  }

  override render() {
    const { shareLink } = this.props
    return (
      <ScrollView>
        <MFText role="heading" mfKey="page.item_chat_members.invite.header" style={styles.header} />
        <View style={styles.linkRow}>
          <Touchable
            mfKeyLabel="view.share.label.copy_link"
            disabled={!shareLink}
            style={styles.link}
            onPress={() => this.onShare('copy_link')}
          >
            <MFText preformatted={shareLink} numberOfLines={1} style={typography.small} />
          </Touchable>
          <IconButton
            source={iconReload}
            mfKeyLabel="interface.chat.renew_link"
            onPress={this.onReloadShareLink}
          />
        </View>
        <MFText
          role="heading"
          mfKey="page.item_chat_members.invite.section.share_panel"
          style={memberStyles.heading}
        />
        <ShareChannelPanel
          hideTopSeparator
          mode="circle"
          customButtons={[this.followersButton]}
          excludeShareChannels={['instagram', 'direct_chat']}
          onShare={this.onShare}
        />
      </ScrollView>
    )
  }
}

/** The chat's invitation link, and the ways to hand it on. */
export const InviteTab = connector(Invite)

const styles = StyleSheet.create({
  header: {
    ...typography.body,
    fontWeight: 'bold',
    color: color.heading,
    paddingHorizontal: space.l,
    paddingTop: space.l,
  },
  linkRow: {
    flexDirection: 'row',
    gap: space.xs,
    padding: space.l,
    paddingTop: space.m,
    paddingRight: space.s,
  },
  link: {
    flex: 1,
    height: TOUCH_TARGET,
    justifyContent: 'center',
    paddingHorizontal: space.m,
    borderRadius: radius.control,
    backgroundColor: color.placeholder,
  },
})
