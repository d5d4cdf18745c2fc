import { Component } from 'react'
import { TolvaneApplication } from '../../device/phone/application'
import { PermissionModule } from '../../device/phone/permissions'
import { deviceInfo } from '../../device/phone/platform'
import { confirmLogout } from '../account/session/confirmLogout'
import { logout } from '../account/session/logout'
import { onSelectDistanceUnit } from '../data/appLevel/appAction'
import iconLogout from '../img/generated/ic_logout.png'
import iconPaypal from '../img/generated/ic_setting_paypal.png'
import iconAccount from '../img/generated/ic-settings-account-settings.png'
import iconDistance from '../img/generated/ic-settings-distance-unit.png'
import iconTerms from '../img/generated/ic-settings-terms-and-privacy.png'
import iconContact from '../img/generated/icon_contact_us.png'
import iconLogin from '../img/generated/icon_login.png'
import iconShop from '../img/generated/icon_myshop.png'
import iconRate from '../img/generated/icon_rate.png'
import iconAlerts from '../img/generated/icon_search_alert.png'
import iconBlocked from '../img/generated/icon_settings_blocked_users.png'
import iconChat from '../img/generated/icon_settings_chat.png'
import iconGroup from '../img/generated/icon_settings_create_group.png'
import iconData from '../img/generated/icon_settings_data_usage.png'
import iconEdit from '../img/generated/icon_settings_edit_profile.png'
import iconGrow from '../img/generated/icon_settings_help_grow_tolvane.png'
import iconImprove from '../img/generated/icon_settings_improve.png'
import iconInvite from '../img/generated/icon_settings_invite_friends.png'
import iconLocation from '../img/generated/icon_settings_location.png'
import iconNotifications from '../img/generated/icon_settings_push_notification.png'
import iconShare from '../img/generated/icon_settings_share_profile.png'
import iconSafety from '../img/generated/icon_settings_trust_safety.png'
import iconLiked from '../img/generated/icon-liked.png'
import type { ScreenProps } from '../navigation/screenProps'
import { searchAction } from '../search/searchAction'
import { showSharePanel } from '../sharing/SharePanel'
import { shareAction } from '../sharing/shareAction'
import { shareShop } from '../sharing/shareShop'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMe, getMyTypedId, isLoggedIn } from '../store/currentUser'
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
import { settingsAction } from './settingsAction'
import { openSocialPage, SOCIAL_PAGES } from './socialPages'

const connector = connectTo(
  (state) => {
    const me = isLoggedIn(state) ? getMe(state) : null
    return {
      loggedIn: isLoggedIn(state),
      myTypedId: getMyTypedId(state),
      mayRate: TolvaneApplication.isInStore() && (me?.product_sold_count ?? 0) > 0,
      // Without an e-mail address, a seller who has logged out would not hear of buyers.
      wouldMissBuyers: !state.privUser.email && (me?.selling_count ?? 0) > 0,
      isLocationGranted: state.permission.location === PermissionModule.PERMISSION_GRANTED,
      distanceUnit: state.app.distanceUnit,
      payPalOffered: state.options.payPalOffered ?? false,
    }
  },
  {
    searchAction,
    settingsAction,
    shareAction,
    trackEventAction,
    actions: { confirmLogout, logout, onSelectDistanceUnit, openSocialPage, shareShop },
  },
)

class Settings extends Component<ConnectedProps<typeof connector> & ScreenProps<'SettingsPage'>> {
  override componentDidMount() {
    this.props.trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_SETTING_PAGE)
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

  private onConfirmLogout = () =>
    this.props.wouldMissBuyers ? LogoutAskEmailDialog.show() : this.props.actions.logout()

  private renderMine() {
    const { loggedIn, myTypedId, navigationAction, searchAction, actions } = this.props
    const { push } = navigationAction
    const invite = {
      mfKey: 'page.inbox.label.invite_friends',
      icon: iconInvite,
      onPress: this.onInvitePress,
    } as const
    return (
      <>
        <SettingsGroup
          rows={[
            !loggedIn && {
              mfKey: 'page.settings.label.log_in',
              icon: iconLogin,
              needAuthentication: true,
              onPress: this.onLoggedIn,
            },
            loggedIn && {
              mfKey: 'page.settings.label.see_my_tolvane_shop',
              icon: iconShop,
              onPress: this.onShopPress,
            },
            loggedIn && {
              mfKey: 'page.settings.label.share_my_tolvane_shop',
              icon: iconShare,
              onPress: () => myTypedId && actions.shareShop(myTypedId),
            },
            loggedIn && invite,
            loggedIn && {
              mfKey: 'page.inbox.label.create_group',
              icon: iconGroup,
              onPress: () => navigationAction.presentModal(PAGE_NAMES.NEW_GROUP_PAGE),
            },
          ]}
        />
        <SettingsGroup
          rows={[
            !loggedIn && invite,
            {
              mfKey: 'page.settings.label.my_alerts',
              icon: iconAlerts,
              onPress: () => searchAction.clear({ changeTab: { doNotDismissKeyboard: true } }),
            },
            {
              mfKey: 'page.settings.label.items_i_have_liked',
              icon: iconLiked,
              needAuthentication: true,
              onPress: () => push(PAGE_NAMES.ITEMS_YOUVE_LIKED_PAGE),
            },
            loggedIn && {
              mfKey: 'page.settings.label.edit_my_shop',
              icon: iconEdit,
              onPress: () => push(PAGE_NAMES.EDIT_PROFILE_PAGE),
            },
          ]}
        />
      </>
    )
  }

  private renderHelp() {
    const { loggedIn, mayRate, navigationAction, settingsAction } = this.props
    return (
      <SettingsGroup
        rows={[
          {
            mfKey: 'page.settings.label.trust_safety',
            icon: iconSafety,
            onPress: () => navigationAction.push(PAGE_NAMES.TRUST_SAFETY_PAGE),
          },
          {
            mfKey: 'page.settings.label.contact_us',
            icon: iconContact,
            onPress: settingsAction.contactSupport,
          },
          {
            mfKey: 'page.tell_us_how_to_improve.title',
            icon: iconImprove,
            onPress: settingsAction.gotoTellUsHowToImprovePage,
          },
          loggedIn && {
            mfKey: 'page.settings.label.help_grow_tolvane',
            icon: iconGrow,
            onPress: settingsAction.askHowToHelp,
          },
          mayRate && {
            mfKey: 'page.settings.label.rate_tolvane',
            icon: iconRate,
            accessory: <RateThanks />,
            onPress: TolvaneApplication.goToAppReview,
          },
        ]}
      />
    )
  }

  private renderChoices() {
    const { loggedIn, payPalOffered } = this.props
    const { push } = this.props.navigationAction
    return (
      <SettingsGroup
        rows={[
          {
            mfKey: 'page.settings.label.push_notifications',
            icon: iconNotifications,
            onPress: () => push(PAGE_NAMES.PUSH_NOTIFICATION_SETTINGS_PAGE),
          },
          loggedIn &&
            payPalOffered && {
              mfKey: 'page.settings.label.paypal',
              icon: iconPaypal,
              onPress: () => push(PAGE_NAMES.PAYPAL_SETTINGS_PAGE),
            },
          {
            mfKey: 'page.data_usage_settings.title',
            icon: iconData,
            onPress: () => push(PAGE_NAMES.DATA_USAGE_SETTINGS_PAGE),
          },
          loggedIn && {
            mfKey: 'page.settings.label.chat_settings',
            icon: iconChat,
            onPress: () => push(PAGE_NAMES.PRIVACY_SETTINGS_PAGE),
          },
          loggedIn && {
            mfKey: 'page.blocked_users.title',
            icon: iconBlocked,
            onPress: () => push(PAGE_NAMES.BLOCKED_USERS_PAGE),
          },
          {
            mfKey: 'page.settings.label.distance_unit',
            icon: iconDistance,
            onPress: this.onDistanceUnitPress,
          },
          {
            mfKey: 'page.account_settings.title',
            icon: iconAccount,
            onPress: () => push(PAGE_NAMES.ACCOUNT_SETTINGS_PAGE),
          },
          {
            mfKey: 'page.settings.terms_and_privacy',
            icon: iconTerms,
            onPress: () => push(PAGE_NAMES.SETTINGS_ABOUT_PAGE),
          },
        ]}
      />
    )
  }

  override render() {
    const { loggedIn, isLocationGranted, actions } = this.props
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
          {this.renderMine()}
          {this.renderHelp()}
          <SettingsGroup
            rows={SOCIAL_PAGES.map((page) => ({
              mfKey: page.mfKey,
              icon: page.icon,
              onPress: () => actions.openSocialPage(page),
            }))}
          />
          {this.renderChoices()}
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
