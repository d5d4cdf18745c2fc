import { Component } from 'react'
import { TolvaneApplication } from '../../device/phone/application'
import { PermissionModule } from '../../device/phone/permissions'
import { deviceInfo } from '../../device/phone/platform'
import { confirmLogout, logoutOnRequest } from '../account/session/confirmLogout'
import { onSelectDistanceUnit } from '../data/appLevel/appAction'
import iconLogout from '../img/generated/ic_logout.png'
import iconAccount from '../img/generated/ic-settings-account-settings.png'
import iconDistance from '../img/generated/ic-settings-distance-unit.png'
import iconTerms from '../img/generated/ic-settings-terms-and-privacy.png'
import iconLogin from '../img/generated/icon_login.png'
import iconShop from '../img/generated/icon_myshop.png'
import iconRate from '../img/generated/icon_rate.png'
import iconBlocked from '../img/generated/icon_settings_blocked_users.png'
import iconInvite from '../img/generated/icon_settings_invite_friends.png'
import iconLocation from '../img/generated/icon_settings_location.png'
import type { ScreenProps } from '../navigation/screenProps'
import { showSharePanel } from '../sharing/SharePanel'
import { shareAction } from '../sharing/shareAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMe, isLoggedIn } from '../store/currentUser'
import { eventBus } from '../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../store/eventNames'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_SCREENS } from '../store/tracking/trackingEvents'
import { GEOLOCATION_MAX_AGE, GEOLOCATION_REQUIRE_LEVEL_DEVICE } from '../store/vocabulary/geoConstants'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Page } from '../ui/pages/Page'
import { LogoutAskEmailDialog } from './LogoutAskEmailDialog'
import { RateThanks } from './RateThanks'
import { SettingsGroup, SettingsList } from './SettingsItem'
import { openSocialPage, SOCIAL_PAGES } from './socialPages'

const connector = connectTo(
  (state) => {
    const me = isLoggedIn(state) ? getMe(state) : null
    return {
      loggedIn: isLoggedIn(state),
      hasSold: (me?.product_sold_count ?? 0) > 0,
      // Without an address, nobody could tell the seller of a buyer after the logout.
      wouldMissBuyers: !state.privUser.email && (me?.selling_count ?? 0) > 0,
      isLocationGranted: state.permission.location === PermissionModule.PERMISSION_GRANTED,
      distanceUnit: state.app.distanceUnit,
    }
  },
  {
    shareAction,
    trackEventAction,
    actions: { confirmLogout, logoutOnRequest, onSelectDistanceUnit, openSocialPage },
  },
)

class Settings extends Component<ConnectedProps<typeof connector> & ScreenProps<'SettingsPage'>> {
  /** What was typed into the logout sheet, for when it opens again. */
  private emailDraft = ''

  override componentDidMount() {
    this.props.trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_SETTING_PAGE)
  }

  override componentDidUpdate() {
    if (!this.props.loggedIn) this.emailDraft = ''
  }

  private onEnableLocationPress = () =>
    eventBus.emit(
      ACTION_NEW_LOCATION_REQUESTED,
      { maximumAge: GEOLOCATION_MAX_AGE },
      { requireLevel: GEOLOCATION_REQUIRE_LEVEL_DEVICE },
    )

  private onShopPress = () => {
    const { navigationAction } = this.props
    if (deviceInfo.isIOS) navigationAction.push(PAGE_NAMES.PROFILE_PAGE)
    else navigationAction.changeTab(PAGE_NAMES.PROFILE_PAGE)
  }

  private onInvitePress = () =>
    showSharePanel({
      onShare: (channel) => this.props.shareAction.shareTolvaneWithLink(channel, 'settings_page'),
    })

  private onLoggedIn = () => {
    const { navigationAction } = this.props
    navigationAction.changeTab(PAGE_NAMES.FEED_PAGE)
    navigationAction.popTabToTop(PAGE_NAMES.FEED_PAGE)
    if (deviceInfo.isIOS) navigationAction.popTabToTop(PAGE_NAMES.INBOX_PAGE)
  }

  private onDistanceUnitPress = () =>
    this.props.navigationAction.push(PAGE_NAMES.PICKER_VIEW_PAGE, {
      mfKeyTitle: 'page.distance_unit.title',
      items: [{ key: 'mi' }, { key: 'km' }],
      selectedKey: this.props.distanceUnit,
      tickType: 'circle-tick',
      getMFPropsForItem: ({ item }) => ({ mfKey: item.key === 'mi' ? 'unit.Miles' : 'unit.Km' }),
      onItemPress: ({ item }) => this.props.actions.onSelectDistanceUnit(item.key === 'mi' ? 'mi' : 'km'),
    })

  private onLogoutPress = () => this.props.actions.confirmLogout(this.onConfirmLogout)

  private onConfirmLogout = () => {
    if (!this.props.wouldMissBuyers) return this.props.actions.logoutOnRequest()
    LogoutAskEmailDialog.show({
      initialEmail: this.emailDraft,
      onChangeEmail: (email) => {
        this.emailDraft = email
      },
    })
  }

  override render() {
    const { loggedIn, hasSold, isLocationGranted, navigationAction, actions } = this.props
    return (
      <Page mfKeyTitle="page.settings.title">
        <SettingsList>
          <SettingsGroup
            mfKeyFooter="page.settings.label.improves_buying_selling_experience"
            rows={[
              !isLocationGranted && {
                mfKey: 'page.settings.label.enable_location',
                icon: iconLocation,
                onPress: this.onEnableLocationPress,
              },
            ]}
          />
          <SettingsGroup
            rows={[
              loggedIn && {
                mfKey: 'page.settings.label.see_my_tolvane_shop',
                icon: iconShop,
                onPress: this.onShopPress,
              },
              !loggedIn && {
                mfKey: 'page.settings.label.log_in',
                icon: iconLogin,
                needAuthentication: true,
                onPress: this.onLoggedIn,
              },
              { mfKey: 'page.inbox.label.invite_friends', icon: iconInvite, onPress: this.onInvitePress },
            ]}
          />
          <SettingsGroup
            rows={[
              hasSold && {
                mfKey: 'page.settings.label.rate_tolvane',
                icon: iconRate,
                accessory: <RateThanks />,
                onPress: TolvaneApplication.goToAppReview,
              },
            ]}
          />
          <SettingsGroup
            rows={SOCIAL_PAGES.map((page) => ({
              mfKey: page.mfKey,
              icon: page.icon,
              onPress: () => actions.openSocialPage(page),
            }))}
          />
          <SettingsGroup
            rows={[
              loggedIn && {
                mfKey: 'page.blocked_users.title',
                icon: iconBlocked,
                onPress: () => navigationAction.push(PAGE_NAMES.BLOCKED_USERS_PAGE),
              },
              {
                mfKey: 'page.settings.label.distance_unit',
                icon: iconDistance,
                onPress: this.onDistanceUnitPress,
              },
              {
                mfKey: 'page.account_settings.title',
                icon: iconAccount,
                onPress: () => navigationAction.push(PAGE_NAMES.ACCOUNT_SETTINGS_PAGE),
              },
              {
                mfKey: 'page.settings.terms_and_privacy',
                icon: iconTerms,
                onPress: () => navigationAction.push(PAGE_NAMES.SETTINGS_ABOUT_PAGE),
              },
            ]}
          />
          <SettingsGroup
            rows={[
              loggedIn && {
                mfKey: 'verb.logout',
                icon: iconLogout,
                isMuted: true,
                onPress: this.onLogoutPress,
              },
            ]}
          />
        </SettingsList>
      </Page>
    )
  }
}

export const SettingsPage = connector(Settings)
