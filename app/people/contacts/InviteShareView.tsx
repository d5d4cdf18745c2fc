import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import backdrop from '../../img/generated/bg_invite_header.png'
import iconReload from '../../img/generated/ic_pull_to_refresh.png'
import circleIcon from '../../img/generated/ic-share-circle-tolvane.png'
import rowIcon from '../../img/generated/icon_tolvane.png'
import pictureAddressBook from '../../img/generated/img_address_book.png'
import { type ShareButton, ShareChannelPanel } from '../../sharing/ShareChannelPanel'
import type { ShareChannel } from '../../sharing/shareChannels'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { pressed } from '../../store/pressed'
import { Button } from '../../ui/buttons/Button'
import { IconButton } from '../../ui/buttons/IconButton'
import { EmptyState } from '../../ui/states/EmptyState'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { Banner } from '../building/Banner'
import { ListSectionHeader } from '../rows/ListSectionHeader'
import { ContactList } from './ContactList'
import { showContactPermissionDialog } from './ContactPermissionDialog'
import { fetchBuildTabInviteList, mayReadContacts } from './contactsAction'
import { makeSelectPropSections } from './inviteSections'

export const KEY_SECTION_SHARE_PANEL = 'share-panel'

/** An invitation is a link, which these channels do not carry. */
export const EXCLUDE_SHARE_CHANNELS: readonly ShareChannel[] = ['direct_chat', 'instagram']

const EXCLUDE_FROM_PRIVATE: readonly ShareChannel[] = [...EXCLUDE_SHARE_CHANNELS, 'facebook', 'twitter']

/** The way to invite people who follow me, before the share channels. */
export const followersButton = (callback: () => void): ShareButton => ({
  backgroundColor: color.brand,
  circleIcon,
  rowIcon,
  mfKeyCircle: 'noun.tolvane',
  mfKeyRow: 'view.share.label.share_to_tolvane',
  callback,
})

interface OwnProps {
  mfKeyTitle: MessageKey
  shareLink: string
  hideReload?: boolean
  mfKeyNoContactPermission: MessageKey
  mfKeySectionHeaderOverriedes?: { [KEY_SECTION_SHARE_PANEL]?: MessageKey }
  onLinkPress?(): void
  onReloadShareLink?(): void
  onShare?(channel: ShareChannel): void
  customButtons?: readonly ShareButton[]
  /** Without it the link is not offered to channels that everybody reads. */
  isPublic?: boolean
}

const selectSections = makeSelectPropSections(false)

const connector = connectTo(
  (state) => ({
    isGranted: mayReadContacts(state),
    isMatching: state.friends.uploadingContactToServer,
    section: selectSections(state).sections[0],
  }),
  { actions: { fetchBuildTabInviteList } },
)

type Props = OwnProps & ConnectedProps<typeof connector>

class Invitation extends Component<Props> {
  override componentDidUpdate(before: Props) {
    if (this.props.isGranted && !before.isGranted) pressed(this.props.actions.fetchBuildTabInviteList())
  }

  private renderLink() {
    const { shareLink, hideReload, onLinkPress, onReloadShareLink } = this.props
    return (
      <View style={styles.linkBox}>
        <Touchable
          mfKeyLabel="view.share.label.copy_link"
          feedback="none"
          disabled={!shareLink}
          style={styles.link}
          onPress={() => onLinkPress?.()}
        >
          <MFText preformatted={shareLink} numberOfLines={1} style={styles.linkText} />
        </Touchable>
        {!hideReload && (
          <IconButton
            source={iconReload}
            mfKeyLabel="interface.chat.renew_link"
            onPress={() => onReloadShareLink?.()}
          />
        )}
      </View>
    )
  }

  private renderWithoutContacts() {
    const { isGranted, isMatching, section, mfKeyNoContactPermission } = this.props
    if (isGranted) return isMatching && !section ? <SkeletonRows count={2} /> : undefined
    return (
      <>
        <ListSectionHeader mfKey="page.item_feed.build.label.invite_friends" />
        <EmptyState picture={pictureAddressBook} mfKeyText={mfKeyNoContactPermission}>
          <Button mfKey="page.invite.invite_button" onPress={showContactPermissionDialog} />
        </EmptyState>
      </>
    )
  }

  override render() {
    const { mfKeyTitle, mfKeySectionHeaderOverriedes, isGranted, section, customButtons, isPublic, onShare } =
      this.props
    return (
      <ContactList
        section={isGranted ? section : undefined}
        etAttrVia="build_tab_bottom_list"
        footer={this.renderWithoutContacts()}
      >
        <Banner picture={backdrop} mfKeyTitle={mfKeyTitle} style={styles.banner}>
          {this.renderLink()}
        </Banner>
        <ListSectionHeader
          mfKey={
            mfKeySectionHeaderOverriedes?.[KEY_SECTION_SHARE_PANEL] ??
            'page.invite.section.header.share_panel'
          }
        />
        <ShareChannelPanel
          hideTopSeparator
          mode="circle"
          customButtons={customButtons}
          excludeShareChannels={isPublic ? EXCLUDE_SHARE_CHANNELS : EXCLUDE_FROM_PRIVATE}
          style={styles.panel}
          onShare={onShare}
        />
      </ContactList>
    )
  }
}

/** The ways to bring people into something: its link, the share channels, and my contacts. */
export const InviteShareView = connector(Invitation)

const styles = StyleSheet.create({
  banner: { minHeight: 193 },
  linkBox: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    borderRadius: radius.card,
    backgroundColor: `${color.surface}D9`,
  },
  link: { flex: 1, height: TOUCH_TARGET, justifyContent: 'center', paddingHorizontal: space.m },
  linkText: { ...typography.small, textAlign: 'center' },
  panel: { paddingTop: space.xl },
})
