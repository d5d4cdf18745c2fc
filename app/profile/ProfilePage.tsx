import { Component, createRef } from 'react'
import { type LayoutChangeEvent, StyleSheet } from 'react-native'
import { NO_ID, type TypedId, typeless } from '../../contract/values'
import type { Subscription } from '../../device/core/emitter'
import { deviceInfo } from '../../device/phone/platform'
import { requireAuth } from '../account/gates/authGate'
import { blockUser, unblockUser } from '../account/me/blocking'
import type { ScrollEvent } from '../feeds/grid/TLNProductList'
import { hasNoItems } from '../feeds/lists/productListFetchState'
import { getFetchState } from '../feeds/lists/productListState'
import { ProductList, type ProductListHandle, type SectionFacts } from '../feeds/ProductList'
import { MFText } from '../i18n/MFText'
import iconCustomize from '../img/generated/ic_profile_customize.png'
import iconSettings from '../img/generated/icon_navbar_settings.png'
import iconShare from '../img/generated/icon_navbar_share.png'
import blockedPicture from '../img/generated/img_blocked.png'
import emptyShopPicture from '../img/generated/img_empty_shop.png'
import { selectProductTypedIds } from '../messaging/myProducts'
import type { ScreenProps } from '../navigation/screenProps'
import { unfollowTolvaneUser } from '../people/following/following'
import { amIFollowing, canIFollow, getAddressBookName } from '../people/friends'
import { shopNameOf } from '../people/names'
import { ProfileBottomBar } from '../people/ProfileBottomBar'
import { profileAction } from '../people/profileAction'
import { searchAction } from '../search/searchAction'
import { shareShop } from '../sharing/shareShop'
import { alertAction } from '../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId, isLoggedIn, selectUserTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { eventBus } from '../store/eventBus'
import { ACTION_TAB_PROFILE_PRESS } from '../store/eventNames'
import { inBackground } from '../store/inBackground'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { FEED_TYPE_PROFILE } from '../store/vocabulary/feedTypes'
import { PROFILE_PAGE_TAB_LIKES, PROFILE_PAGE_TAB_TRUST } from '../store/vocabulary/profileTabs'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Button } from '../ui/buttons/Button'
import { IconButton } from '../ui/buttons/IconButton'
import { type MenuAction, TolvaneActionSheet } from '../ui/dialogs/TolvaneActionSheet'
import { TrustSafetyNavBarButton } from '../ui/pages/NavBarButton'
import { OverBar } from '../ui/pages/OverBar'
import { EmptyState } from '../ui/states/EmptyState'
import { FailedState } from '../ui/states/FailedState'
import { SkeletonRows } from '../ui/states/Skeleton'
import { color, shadow, space, typography } from '../ui/theme'
import { FeaturedProductCell } from './shop/FeaturedProductCell'
import { ProfileHeader } from './shop/ProfileHeader'
import { type ProfileTab, ProfileTabBar, TAB_BAR_HEIGHT } from './shop/ProfileTabBar'
import { ShopPage } from './shop/ShopPage'
import { shopColorsOf } from './shop/shopColors'

declare module '../navigation/routes' {
  interface RouteParams {
    /** Without an id the page shows my own profile. */
    ProfilePage: { userTypedId?: TypedId<'tolvane_user'>; showShareViewInitially?: boolean; src?: string }
  }
}

type OwnProps = ScreenProps<'ProfilePage'>

const connector = connectTo(
  (state, ownProps: OwnProps) => {
    const shownId = selectUserTypedId(state, ownProps) ?? NO_ID
    const isMyProfile = shownId === getMyTypedId(state)
    const user = getEntity(state, 'tolvane_user', shownId)
    const list = getFetchState(state, { feedType: FEED_TYPE_PROFILE, instanceKey: shownId })
    return {
      shownId,
      user,
      isMyProfile,
      // The tab stays mounted after a logout, and an anonymous person has no shop.
      hasShop: shownId !== NO_ID && (!isMyProfile || isLoggedIn(state)),
      isRemoved: Boolean(user?.disabled || user?.is_shutdown),
      userBlocked: state.privUser.blockedUsers.includes(typeless(shownId)),
      isFollowing: amIFollowing(state, shownId),
      canFollow: canIFollow(state, shownId),
      nameKnownToMe: getAddressBookName(state, shownId) || shopNameOf(user),
      // `product_sold_count` is the number of listings ever posted. A person who never posted any has not sold out.
      isSoldOut: Boolean(user?.product_sold_count && list?.fetchedBySection[0] && hasNoItems(list)),
      myProductIds: isMyProfile ? selectProductTypedIds(state) : null,
      uploadedContactToServer: state.friends.uploadedContactToServer,
      isConnected: state.app.connectivityType !== 'none',
    }
  },
  {
    alertAction,
    profileAction,
    searchAction,
    trackEventAction,
    sharing: { shareShop },
    account: { requireAuth, blockUser, unblockUser },
    friendsAction: { unfollowTolvaneUser },
  },
)

type Props = OwnProps & ConnectedProps<typeof connector>

class Profile extends Component<Props> {
  override state = { isFetching: true, shouldRenderMiddleTabBarOverlay: false }
  private headerHeight: number | null = null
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
    const { shownId, hasShop, isMyProfile } = this.props
    if (before.shownId !== shownId || before.hasShop !== hasShop) this.enter()
    else if (hasShop && isMyProfile) this.keepUpWithMyself(before)
    this.tellOfRemoval()
  }

  override componentWillUnmount() {
    this.tabPress?.remove()
  }

  private enter() {
    const { hasShop, user, isMyProfile } = this.props
    if (!hasShop) return
    this.setState({ shouldRenderMiddleTabBarOverlay: false })
    this.load()
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_ENTER_USER_PROFILE, {
      name: user?.display_full_name,
      is_my_profile: isMyProfile,
    })
  }

  private load = () => {
    const settle = () => this.setState({ isFetching: false })
    this.setState({ isFetching: true })
    const { shownId, profileAction } = this.props
    profileAction.fetchTolvaneUser(shownId).then(settle, settle)
    inBackground(() => profileAction.fetchTolvaneUserFeaturedProduct(shownId))
    this.reloadFollowLists()
  }

  private reloadFollowLists() {
    const { shownId, profileAction } = this.props
    void profileAction.reloadFollowingsList(shownId)
    void profileAction.reloadFollowersList(shownId)
  }

  private keepUpWithMyself(before: Props) {
    const { shownId, uploadedContactToServer, myProductIds, isScreenActive, isConnected, profileAction } =
      this.props
    if (uploadedContactToServer && !before.uploadedContactToServer) this.reloadFollowLists()
    if (myProductIds !== before.myProductIds) this.list.current?.reload({ refreshNoMatterWhat: true })
    // My tab stays mounted while I sell and save elsewhere, so its numbers may be old.
    if (isScreenActive && !before.isScreenActive && isConnected)
      inBackground(() => profileAction.fetchTolvaneUser(shownId))
  }

  /**
   * Tells that this person's account is gone. The alert's OK closes the screen in front, so that must be this page. The
   * shell tells people of their own account.
   */
  private tellOfRemoval() {
    const { isRemoved, isMyProfile, isScreenActive, nameKnownToMe, navigationAction } = this.props
    if (!isRemoved || isMyProfile || !isScreenActive || this.hasToldOfRemoval) return
    // The record in the store may be from before the account was opened again.
    if (this.state.isFetching) return
    this.hasToldOfRemoval = true
    this.props.alertAction.ok({
      mfKeyTitle: 'page.profile.alert.title.user_removed',
      mfKeyContent: 'page.profile.alert.content.user_removed',
      mfArgsContent: { NAME: nameKnownToMe },
      callback: () => navigationAction.pop(),
    })
  }

  private showShareView = () => this.props.sharing.shareShop(this.props.shownId)

  private onBlockPress = () =>
    this.props.account.requireAuth({ via: 'profilepage:block' }, () => {
      // The login on the way may have been to this very shop.
      if (!this.props.isMyProfile) this.props.account.blockUser(typeless(this.props.shownId))
    })

  private onUnblockPress = () => this.props.account.unblockUser(typeless(this.props.shownId))

  private onUnfollowPress = () => {
    const { shownId, nameKnownToMe, alertAction, friendsAction, trackEventAction } = this.props
    trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_PRESSED_REMOVE_FRIEND_BUTTON, { via: 'profile' })
    alertAction.two({
      mfKeyContent: 'page.profile.alert.content.unfollow_user',
      mfArgsContent: { NAME: nameKnownToMe },
      negative: { mfKey: 'verb.cancel' },
      positive: {
        mfKey: 'verb.unfollow',
        callback: () => friendsAction.unfollowTolvaneUser(shownId, 'profile'),
      },
    })
  }

  private editCoverPic = () => {
    const { navigationAction, profileAction, trackEventAction } = this.props
    const tagEdit = () => trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_EDITED_MY_PROFILE)
    navigationAction.push(PAGE_NAMES.TAKE_PIC_PAGE, {
      mfKeyHintText: 'page.camera.label.hint_profile_cover',
      backCamera: true,
      etVia: 'my_shop_cover',
      nextPressedCallback: (picture) => profileAction.updateCoverPic(picture).then(tagEdit),
    })
  }

  private onSearchAlertPress = () => this.props.searchAction.clear({ changeTab: true })

  private onFeaturedPress = (productTypedId: TypedId<'product'>) =>
    this.props.navigationAction.push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId })

  private selectTab = (tab: ProfileTab) => {
    const { shownId: tolvaneUserTypedId, navigationAction } = this.props
    if (tab === PROFILE_PAGE_TAB_TRUST)
      navigationAction.push(PAGE_NAMES.TRUST_LIST_PAGE, { tolvaneUserTypedId })
    if (tab === PROFILE_PAGE_TAB_LIKES)
      navigationAction.push(PAGE_NAMES.LIKES_PRODUCT_LIST_PAGE, { tolvaneUserTypedId })
  }

  private onHeaderLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    this.headerHeight = nativeEvent.layout.height
  }

  private onScroll = ({ nativeEvent }: ScrollEvent) => {
    const isPastTabs =
      !!this.headerHeight && nativeEvent.contentOffset.y >= this.headerHeight - TAB_BAR_HEIGHT
    if (isPastTabs !== this.state.shouldRenderMiddleTabBarOverlay)
      this.setState({ shouldRenderMiddleTabBarOverlay: isPastTabs })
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

  private renderMyButtons(tintColor: string) {
    const { push } = this.props.navigationAction
    return (
      <>
        <IconButton
          source={iconCustomize}
          mfKeyLabel="page.customize_my_shop.title"
          tintColor={tintColor}
          onPress={() => push(PAGE_NAMES.CUSTOMIZE_MY_SHOP_PAGE)}
        />
        {deviceInfo.isAndroid ? (
          this.renderShareButton(tintColor)
        ) : (
          <IconButton
            source={iconSettings}
            mfKeyLabel="noun.settings"
            tintColor={tintColor}
            onPress={() => push(PAGE_NAMES.SETTINGS_PAGE)}
          />
        )}
      </>
    )
  }

  private renderVisitorsButtons(tintColor: string) {
    const { user, userBlocked, isFollowing, isRemoved, navigationAction } = this.props
    if (!user || isRemoved) return null
    const actions: MenuAction[] = [
      {
        mfKey: 'page.settings.label.trust_safety',
        callback: () => navigationAction.push(PAGE_NAMES.TRUST_SAFETY_PAGE),
      },
      { mfKey: 'verb.share', callback: this.showShareView },
      userBlocked
        ? { mfKey: 'page.product_details.label.unblock_this_user', callback: this.onUnblockPress }
        : { mfKey: 'page.product_details.label.block_this_user', callback: this.onBlockPress },
    ]
    if (isFollowing)
      actions.push({
        mfKey: 'page.profile.label.unfollow_user',
        mfArgs: { NAME: shopNameOf(user) },
        callback: this.onUnfollowPress,
      })
    return (
      <>
        <TrustSafetyNavBarButton tintColor={tintColor} />
        <TolvaneActionSheet actions={actions} tintColor={tintColor} />
      </>
    )
  }

  private renderNoListings() {
    const { user, userBlocked, canFollow } = this.props
    const mfArgs = { NAME: shopNameOf(user) }
    if (!userBlocked)
      return (
        <EmptyState
          picture={emptyShopPicture}
          mfKeyText={canFollow ? 'page.profile.label.someone_is_not_selling' : 'interface.shop.no_listings'}
          mfArgs={mfArgs}
          style={styles.noListings}
        />
      )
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
    const { user, isMyProfile, userBlocked, navigationAction } = this.props
    if (section !== 0 || !user) return null
    return (
      <>
        <ProfileHeader
          user={user}
          isMyProfile={isMyProfile}
          navigationAction={navigationAction}
          onLayout={this.onHeaderLayout}
          onSelectTab={this.selectTab}
          onCameraButtonPress={this.editCoverPic}
          onSearchAlertButtonPress={this.onSearchAlertPress}
          onShareButtonPress={this.showShareView}
        />
        {!userBlocked && <FeaturedProductCell tolvaneUserTypedId={user.id} onPress={this.onFeaturedPress} />}
        {empty && !isMyProfile && this.renderNoListings()}
      </>
    )
  }

  private renderBody() {
    const { shownId, user, hasShop, isRemoved, isMyProfile, isScreenActive, isSoldOut, userBlocked } =
      this.props
    if (!hasShop || isRemoved) return null
    if (!user) return this.state.isFetching ? <SkeletonRows count={1} /> : <FailedState onRetry={this.load} />
    return (
      <OverBar bar={<ProfileBottomBar tolvaneUserTypedId={shownId} />}>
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
          stickyHeaderHeight={TAB_BAR_HEIGHT}
          renderSectionHeader={this.renderSectionHeader}
          onScroll={this.onScroll}
        />
        {this.state.shouldRenderMiddleTabBarOverlay && (
          <ProfileTabBar
            user={user}
            colors={shopColorsOf(user.theme)}
            style={styles.stickyTabs}
            onSelectTab={this.selectTab}
          />
        )}
        {isSoldOut && !isMyProfile && !userBlocked && (
          <MFText
            mfKey="page.profile.label.someone_items_are_all_sold"
            mfArgs={{ NAME: shopNameOf(user) }}
            style={styles.allSold}
          />
        )}
      </OverBar>
    )
  }

  override render() {
    const { hasShop, isMyProfile, isAppRootTab, isScreenActive } = this.props
    const user = hasShop ? this.props.user : null
    const colors = shopColorsOf(user?.theme)
    const tone = colors.navigation_bar_text
    return (
      <ShopPage
        user={user}
        isMe={isMyProfile}
        colors={colors}
        isScreenActive={isScreenActive}
        leansLeft
        left={isAppRootTab && deviceInfo.isIOS ? this.renderShareButton(tone) : undefined}
        right={isMyProfile ? this.renderMyButtons(tone) : this.renderVisitorsButtons(tone)}
      >
        {this.renderBody()}
      </ShopPage>
    )
  }
}

/** A person's shop: who they are, and what they sell. */
export const ProfilePage = connector(Profile)

const styles = StyleSheet.create({
  stickyTabs: { position: 'absolute', top: 0, left: 0, right: 0, ...shadow },
  noListings: { paddingVertical: space.xl },
  allSold: {
    ...typography.small,
    padding: space.m,
    textAlign: 'center',
    color: color.textMuted,
    backgroundColor: color.surface,
  },
})
