import { Component, createRef } from 'react'
import { StyleSheet } from 'react-native'
import { typeless } from '../../contract/values'
import type { Subscription } from '../../device/core/emitter'
import { openUrl } from '../../device/outside/openUrl'
import { deviceInfo } from '../../device/phone/platform'
import { requireAuth } from '../account/gates/authGate'
import { blockUser, unblockUser } from '../account/me/blocking'
import { ProductList, type ProductListHandle, type SectionFacts } from '../feeds/ProductList'
import iconSettings from '../img/generated/icon_navbar_settings.png'
import iconShare from '../img/generated/icon_navbar_share.png'
import blockedPicture from '../img/generated/img_blocked.png'
import type { ScreenProps } from '../navigation/screenProps'
import { profileAction } from '../people/profileAction'
import { showSharePanel } from '../sharing/SharePanel'
import { shareAction } from '../sharing/shareAction'
import { alertAction } from '../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId, isLoggedIn, selectUserTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { eventBus } from '../store/eventBus'
import { ACTION_TAB_PROFILE_PRESS } from '../store/eventNames'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { FEED_TYPE_PROFILE } from '../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Button } from '../ui/buttons/Button'
import { IconButton } from '../ui/buttons/IconButton'
import { type MenuAction, TolvaneActionSheet } from '../ui/dialogs/TolvaneActionSheet'
import { Page } from '../ui/pages/Page'
import { EmptyState } from '../ui/states/EmptyState'
import { FailedState } from '../ui/states/FailedState'
import { SkeletonRows } from '../ui/states/Skeleton'
import { color } from '../ui/theme'
import { ProfileHeaderInfo } from './ProfileHeaderInfo'

declare module '../navigation/routes' {
  interface RouteParams {
    /** Without an id, my own. */
    ProfilePage: { userTypedId?: string; showShareViewInitially?: boolean; src?: string }
  }
}

type OwnProps = ScreenProps<'ProfilePage'>

const connector = connectTo(
  (state, ownProps: OwnProps) => {
    const shownId = selectUserTypedId(state, ownProps) ?? ''
    const isMyProfile = shownId === getMyTypedId(state)
    const user = getEntity(state, 'tolvane_user', shownId)
    return {
      shownId,
      user,
      isMyProfile,
      // The tab stays mounted after a logout, and an anonymous person has no shop.
      hasShop: shownId !== '' && (!isMyProfile || isLoggedIn(state)),
      isRemoved: Boolean(user?.disabled || user?.is_shutdown),
      userBlocked: state.privUser.blockedUsers.includes(typeless(shownId)),
    }
  },
  {
    alertAction,
    profileAction,
    shareAction,
    trackEventAction,
    account: { requireAuth, blockUser, unblockUser },
  },
)

type Props = OwnProps & ConnectedProps<typeof connector>

class Profile extends Component<Props> {
  override state = { isFetching: true }
  private readonly list = createRef<ProductListHandle>()
  private tabPress?: Subscription
  private hasToldOfRemoval = false

  override componentDidMount() {
    if (this.props.isAppRootTab)
      this.tabPress = eventBus.addListener(ACTION_TAB_PROFILE_PRESS, () =>
        this.list.current?.scrollTo({ y: 0 }),
      )
    this.enter()
    if (this.props.showShareViewInitially) this.showShareView()
  }

  override componentDidUpdate(before: Props) {
    if (before.shownId !== this.props.shownId || before.hasShop !== this.props.hasShop) this.enter()
    this.tellOfRemoval()
  }

  override componentWillUnmount() {
    this.tabPress?.remove()
  }

  private enter() {
    const { hasShop, user, isMyProfile } = this.props
    if (!hasShop) return
    this.load()
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_ENTER_USER_PROFILE, {
      name: user?.display_full_name,
      is_my_profile: isMyProfile,
    })
  }

  private load = () => {
    const settle = () => this.setState({ isFetching: false })
    this.setState({ isFetching: true })
    this.props.profileAction.fetchTolvaneUser(this.props.shownId).then(settle, settle)
  }

  /** Only in front, since its OK closes whatever screen is. Of my own account the shell tells. */
  private tellOfRemoval() {
    const { isRemoved, isMyProfile, isScreenActive, user, navigationAction } = this.props
    if (!isRemoved || isMyProfile || !isScreenActive || this.hasToldOfRemoval) return
    // What the store holds may be from before the person came back.
    if (this.state.isFetching) return
    this.hasToldOfRemoval = true
    this.props.alertAction.ok({
      mfKeyTitle: 'page.profile.alert.title.user_removed',
      mfKeyContent: 'page.profile.alert.content.user_removed',
      mfArgsContent: { NAME: user?.displayFullName ?? '' },
      callback: () => navigationAction.pop(),
    })
  }

  private showShareView = () =>
    showSharePanel({
      mfKeyTitle: this.props.isMyProfile ? 'view.share.title.profile' : 'view.share.title.profile.others',
      onShare: (channel) => {
        const { user, isMyProfile, shareAction } = this.props
        return user && shareAction.shareUser(channel, user, isMyProfile)
      },
    })

  private onBlockPress = () =>
    this.props.account.requireAuth({ via: 'profilepage:block' }, () => {
      // The login on the way may have been to this very shop.
      if (!this.props.isMyProfile) this.props.account.blockUser(typeless(this.props.shownId))
    })

  private onUnblockPress = () => this.props.account.unblockUser(typeless(this.props.shownId))

  private onProfileImagePress = () =>
    this.props.navigationAction.presentModal(PAGE_NAMES.PROFILE_IMAGE_GALLERY_PAGE, {
      tolvaneUserTypedId: this.props.shownId,
      isModal: true,
      shouldShowPageCount: true,
    })

  private onWebsiteUrlPress = (typedUrl: string) => {
    const url = /^https?:\/\//i.test(typedUrl) ? typedUrl : `https://${typedUrl}`
    if (deviceInfo.isIOS) this.props.navigationAction.push(PAGE_NAMES.WEB_VIEW_PAGE, { url })
    else void openUrl(url)
  }

  private renderShareButton(tintColor?: string) {
    return (
      <IconButton
        source={iconShare}
        mfKeyLabel="verb.share"
        tintColor={tintColor}
        onPress={this.showShareView}
      />
    )
  }

  private renderRightButton(tintColor?: string) {
    const { isMyProfile, userBlocked, user, isRemoved, navigationAction } = this.props
    if (isMyProfile) {
      if (deviceInfo.isAndroid) return this.renderShareButton(tintColor)
      const openSettings = () => navigationAction.push(PAGE_NAMES.SETTINGS_PAGE)
      return (
        <IconButton
          source={iconSettings}
          mfKeyLabel="noun.settings"
          tintColor={tintColor}
          onPress={openSettings}
        />
      )
    }
    const blocking: MenuAction = userBlocked
      ? { mfKey: 'page.product_details.label.unblock_this_user', callback: this.onUnblockPress }
      : { mfKey: 'page.product_details.label.block_this_user', callback: this.onBlockPress }
    const sharing: MenuAction = { mfKey: 'verb.share', callback: this.showShareView }
    return user && !isRemoved && <TolvaneActionSheet actions={[sharing, blocking]} tintColor={tintColor} />
  }

  private renderNoListings() {
    const { user, userBlocked } = this.props
    const mfArgs = { NAME: user?.displayFullName ?? '' }
    if (!userBlocked)
      return <EmptyState mfKeyText="page.profile.label.someone_items_are_all_sold" mfArgs={mfArgs} />
    return (
      <EmptyState picture={blockedPicture} mfKeyText="page.profile.label.blocked_by_me" mfArgs={mfArgs}>
        <Button
          kind="secondary"
          mfKey="page.product_details.label.unblock_this_user"
          onPress={this.onUnblockPress}
        />
      </EmptyState>
    )
  }

  private renderSectionHeader = ({ section, empty }: SectionFacts) => {
    const { user, isMyProfile } = this.props
    if (section !== 0 || !user) return null
    return (
      <>
        <ProfileHeaderInfo
          user={user}
          onProfileImagePress={this.onProfileImagePress}
          onWebsiteUrlPress={this.onWebsiteUrlPress}
        />
        {empty && !isMyProfile && this.renderNoListings()}
      </>
    )
  }

  private renderBody() {
    const { shownId, user, hasShop, isRemoved, isMyProfile, isScreenActive } = this.props
    if (!hasShop || isRemoved) return null
    if (!user) return this.state.isFetching ? <SkeletonRows count={1} /> : <FailedState onRetry={this.load} />
    return (
      <ProductList
        listRef={this.list}
        feedType={FEED_TYPE_PROFILE}
        instanceKey={shownId}
        cacheKey={shownId}
        productInfo={{ ownerTypedId: shownId }}
        navigationIsActive={isScreenActive}
        src={PAGE_NAMES.PROFILE_PAGE}
        etFrom="profile page"
        shouldAppendPlaceHolder={isMyProfile}
        appendPlaceholderEvenEmpty
        refreshingDisabled
        hideControlIfEmpty
        extraData={this.props}
        renderSectionHeader={this.renderSectionHeader}
      />
    )
  }

  override render() {
    const { user, hasShop, isAppRootTab } = this.props
    const { navigation_bar: backgroundColor = color.surface, navigation_bar_text: textColor } =
      user?.theme ?? {}
    return (
      <Page
        preformattedTitle={hasShop ? user?.displayFullName : undefined}
        titleColor={textColor}
        headerStyle={{ backgroundColor }}
        left={isAppRootTab && deviceInfo.isIOS ? this.renderShareButton(textColor) : undefined}
        right={this.renderRightButton(textColor)}
        style={styles.ground}
      >
        {this.renderBody()}
      </Page>
    )
  }
}

/** A person's shop: who they are, and what they sell. */
export const ProfilePage = connector(Profile)

const styles = StyleSheet.create({ ground: { backgroundColor: color.ground } })
