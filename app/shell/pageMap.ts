import { type ComponentType, lazy } from 'react'
import { ChangePasswordPage } from '../account/password/ChangePasswordPage'
import { ForgotPasswordPage } from '../account/password/ForgotPasswordPage'
import { LoginPage } from '../account/phone/LoginPage'
import { SelectCountryPage } from '../account/phone/SelectCountryPage'
import { VerificationPage } from '../account/phone/VerificationPage'
import { CreateProfilePage } from '../account/signIn/CreateProfilePage'
import { EmailLoginPage } from '../account/signIn/EmailLoginPage'
import { PaypalOrderStatusPage } from '../deal/payPal/PaypalOrderStatusPage'
import { PaypalWebViewPage } from '../deal/payPal/PaypalWebViewPage'
import { GroupAddPeoplePage } from '../groups/addPeople/GroupAddPeoplePage'
import { GroupInvitePage } from '../groups/create/GroupInvitePage'
import { GroupSetLocationPage } from '../groups/create/GroupSetLocationPage'
import { NewGroupPage } from '../groups/create/NewGroupPage'
import { GroupDetailPage } from '../groups/detail/GroupDetailPage'
import { DiscoverGroupsPage } from '../groups/discover/DiscoverGroupsPage'
import { SearchGroupPage } from '../groups/discover/SearchGroupPage'
import { GroupInfoPage } from '../groups/info/GroupInfoPage'
import { GroupTabPage } from '../groups/landing/GroupTabPage'
import { GroupAddItemsPage } from '../groups/listings/GroupAddItemsPage'
import { GroupYourSalePostsPage } from '../groups/listings/GroupYourSalePostsPage'
import { FeedPage } from '../home/FeedPage'
import {
  FreeProductPage,
  FriendProductPage,
  PersonalizedFeedPage,
  RecentlyViewedProductPage,
  TeamListingFeedPage,
} from '../home/specialFeeds'
import { DirectChatPage } from '../messaging/directChat/DirectChatPage'
import { GroupChatPage } from '../messaging/groupChat/GroupChatPage'
import { ArchivedChatFeedListPage } from '../messaging/inbox/ArchivedChatFeedListPage'
import { InboxPage } from '../messaging/inbox/InboxPage'
import { ItemChatPage } from '../messaging/itemChat/ItemChatPage'
import { ItemChatMembersPage } from '../messaging/members/ItemChatMembersPage'
import type { ScreenProps } from '../navigation/screenProps'
import { ProductInterestPage } from '../product/interest/ProductInterestPage'
import { MapViewPage } from '../product/map/MapViewPage'
import { ProductDetailsPage } from '../product/ProductDetailsPage'
import { ChooseTopicPage } from '../product/soldTo/ChooseTopicPage'
import { InputSoldAmountPage } from '../product/soldTo/InputSoldAmountPage'
import { ProductViewCountPage } from '../product/viewCounts/ProductViewCountPage'
import { ChooseFeaturedProductPage } from '../profile/editing/ChooseFeaturedProductPage'
import { EditProfilePage } from '../profile/editing/EditProfilePage'
import { LikesProductListPage } from '../profile/LikesProductListPage'
import { ProfileImageGalleryPage } from '../profile/ProfileImageGalleryPage'
import { ProfilePage } from '../profile/ProfilePage'
import { CustomizeMyShopPage } from '../profile/theme/CustomizeMyShopPage'
import { PinFeedbackPage } from '../profile/trust/PinFeedbackPage'
import { TrustListPage } from '../profile/trust/TrustListPage'
import { BoostPlanDetailsPage } from '../promotion/BoostPlanDetailsPage'
import { FeedSetLocationPage } from '../search/places/FeedSetLocationPage'
import { GooglePlacesSuggestionsPage } from '../search/places/GooglePlacesSuggestionsPage'
import { SearchLocationPage } from '../search/places/SearchLocationPage'
import { SetLocationPage } from '../search/places/SetLocationPage'
import { SearchProductFilterPage } from '../search/results/SearchProductFilterPage'
import { SearchProductPage } from '../search/SearchProductPage'
import { TakePicPage } from '../sell/camera/TakePicPage'
import { TakeProductPicPage } from '../sell/camera/TakeProductPicPage'
import { VideoPreviewPage } from '../sell/camera/VideoPreviewPage'
import { SelectCurrencyPage } from '../sell/form/SelectCurrencyPage'
import { SelectInventoryPage } from '../sell/form/SelectInventoryPage'
import { SellItemPage } from '../sell/form/SellItemPage'
import { SellItemSuccessPage } from '../sell/SellItemSuccessPage'
import { AccountSettingsPage } from '../settings/AccountSettingsPage'
import { BlockedUsersPage } from '../settings/BlockedUsersPage'
import { DataUsageSettingPage } from '../settings/DataUsageSettingPage'
import { ItemsYouveLikedPage } from '../settings/ItemsYouveLikedPage'
import { PaypalSettingsPage } from '../settings/PaypalSettingsPage'
import { PushNotificationSettingsPage } from '../settings/PushNotificationSettingsPage'
import { DMControlSettingPage, PrivacySettingsPage } from '../settings/privacyPages'
import { SettingsAboutPage } from '../settings/SettingsAboutPage'
import { SettingsPage } from '../settings/SettingsPage'
import {
  TipsOnInPersonExchangesPage,
  TipsOnPaymentsPage,
  TipsOnTrustSafetyPage,
  TrustSafetyPage,
} from '../settings/safetyPages'
import { TellUsHowToImprovePage } from '../settings/TellUsHowToImprovePage'
import { BuildTabPage } from '../social/BuildTabPage'
import { FollowListPage } from '../social/FollowListPage'
import { InviteFromAddressBookPage } from '../social/InviteFromAddressBookPage'
import { EditMutualAidPage } from '../social/mutualAid/EditMutualAidPage'
import { MutualAidsFeedPage } from '../social/mutualAid/MutualAidsFeedPage'
import { MutualAidsSetLocationPage } from '../social/mutualAid/MutualAidsSetLocationPage'
import { NearbyUsersPage } from '../social/NearbyUsersPage'
import { ChooseFollowerPage } from '../social/pickers/ChooseFollowerPage'
import { ChooseTolvaneFollowerPage } from '../social/pickers/ChooseTolvaneFollowerPage'
import { PAGE_NAMES, type RouteName } from '../store/vocabulary/routeNames'
import { PickerViewPage } from '../ui/pages/PickerViewPage'
import { WebViewPage } from '../ui/pages/WebViewPage'
import { ImageGalleryPage } from '../ui/pictures/ImageGalleryPage'

/** The screen of every route. Only `laterPages.ts` may import this, or they all weigh on the start. */
export const PAGE_MAP: { [Name in RouteName]: ComponentType<ScreenProps<Name>> } = {
  // Feeds
  [PAGE_NAMES.FEED_PAGE]: FeedPage,
  [PAGE_NAMES.FREE_PRODUCT_PAGE]: FreeProductPage,
  [PAGE_NAMES.RECENTLY_VIEWED_PRODUCT_PAGE]: RecentlyViewedProductPage,
  [PAGE_NAMES.FRIEND_PRODUCT_PAGE]: FriendProductPage,
  [PAGE_NAMES.PERSONALIZED_FEED_PAGE]: PersonalizedFeedPage,
  [PAGE_NAMES.TEAM_LISTING_FEED_PAGE]: TeamListingFeedPage,

  // Chats and deals
  [PAGE_NAMES.INBOX_PAGE]: InboxPage,
  [PAGE_NAMES.GROUP_CHAT_PAGE]: GroupChatPage,
  [PAGE_NAMES.ARCHIVED_CHAT_FEED_LIST_PAGE]: ArchivedChatFeedListPage,
  [PAGE_NAMES.DIRECT_CHAT_PAGE]: DirectChatPage,
  [PAGE_NAMES.ITEM_CHAT_PAGE]: ItemChatPage,
  [PAGE_NAMES.ITEM_CHAT_MEMBERS_PAGE]: ItemChatMembersPage,
  [PAGE_NAMES.PAYPAL_WEB_VIEW_PAGE]: PaypalWebViewPage,
  [PAGE_NAMES.PAYPAL_ORDER_STATUS_PAGE]: PaypalOrderStatusPage,

  // Selling
  [PAGE_NAMES.SELL_ITEM_PAGE]: SellItemPage,
  [PAGE_NAMES.TAKE_PIC_PAGE]: TakePicPage,
  [PAGE_NAMES.TAKE_PRODUCT_PIC_PAGE]: TakeProductPicPage,
  [PAGE_NAMES.SELL_ITEM_SUCCESS_PAGE]: SellItemSuccessPage,
  [PAGE_NAMES.EDIT_PRODUCT_PAGE]: SellItemPage,
  [PAGE_NAMES.VIDEO_PREVIEW_PAGE]: VideoPreviewPage,
  [PAGE_NAMES.SELECT_CURRENCY_PAGE]: SelectCurrencyPage,
  [PAGE_NAMES.SELECT_INVENTORY_PAGE]: SelectInventoryPage,

  // Accounts
  [PAGE_NAMES.LOGIN_PAGE]: LoginPage,
  [PAGE_NAMES.EMAIL_LOGIN_PAGE]: EmailLoginPage,
  [PAGE_NAMES.SELECT_COUNTRY_PAGE]: SelectCountryPage,
  [PAGE_NAMES.VERIFICATION_PAGE]: VerificationPage,
  [PAGE_NAMES.CREATE_PROFILE_PAGE]: CreateProfilePage,
  [PAGE_NAMES.FORGOT_PASSWORD_PAGE]: ForgotPasswordPage,
  [PAGE_NAMES.ACCOUNT_SETTINGS_PAGE]: AccountSettingsPage,
  [PAGE_NAMES.CHANGE_PASSWORD_PAGE]: ChangePasswordPage,

  // Listings
  [PAGE_NAMES.PRODUCT_DETAILS_PAGE]: ProductDetailsPage,
  [PAGE_NAMES.MAP_VIEW_PAGE]: MapViewPage,
  [PAGE_NAMES.CHOOSE_TOPIC_PAGE]: ChooseTopicPage,
  [PAGE_NAMES.INPUT_SOLD_AMOUNT_PAGE]: InputSoldAmountPage,
  [PAGE_NAMES.BOOST_PLAN_DETAILS_PAGE]: BoostPlanDetailsPage,
  [PAGE_NAMES.PRODUCT_VIEW_COUNT_PAGE]: ProductViewCountPage,
  [PAGE_NAMES.PRODUCT_INTEREST_PAGE]: ProductInterestPage,

  // Settings and help
  [PAGE_NAMES.SETTINGS_PAGE]: SettingsPage,
  [PAGE_NAMES.SETTINGS_ABOUT_PAGE]: SettingsAboutPage,
  [PAGE_NAMES.DATA_USAGE_SETTINGS_PAGE]: DataUsageSettingPage,
  [PAGE_NAMES.PUSH_NOTIFICATION_SETTINGS_PAGE]: PushNotificationSettingsPage,
  [PAGE_NAMES.PAYPAL_SETTINGS_PAGE]: PaypalSettingsPage,
  [PAGE_NAMES.TELL_US_HOW_TO_IMPROVE_PAGE]: TellUsHowToImprovePage,
  [PAGE_NAMES.ITEMS_YOUVE_LIKED_PAGE]: ItemsYouveLikedPage,
  [PAGE_NAMES.PRIVACY_SETTINGS_PAGE]: PrivacySettingsPage,
  [PAGE_NAMES.BLOCKED_USERS_PAGE]: BlockedUsersPage,
  [PAGE_NAMES.DM_CONTROL_SETTING_PAGE]: DMControlSettingPage,
  [PAGE_NAMES.TRUST_SAFETY_PAGE]: TrustSafetyPage,
  [PAGE_NAMES.TIPS_ON_TRUST_SAFETY_PAGE]: TipsOnTrustSafetyPage,
  [PAGE_NAMES.TIPS_ON_IN_PERSON_EXCHANGES_PAGE]: TipsOnInPersonExchangesPage,
  [PAGE_NAMES.TIPS_ON_PAYMENTS_PAGE]: TipsOnPaymentsPage,

  // Profiles
  [PAGE_NAMES.PROFILE_PAGE]: ProfilePage,
  [PAGE_NAMES.EDIT_PROFILE_PAGE]: EditProfilePage,
  [PAGE_NAMES.PROFILE_IMAGE_GALLERY_PAGE]: ProfileImageGalleryPage,
  [PAGE_NAMES.PIN_FEEDBACK_PAGE]: PinFeedbackPage,
  [PAGE_NAMES.CHOOSE_FEATURED_PRODUCT_PAGE]: ChooseFeaturedProductPage,
  [PAGE_NAMES.CUSTOMIZE_MY_SHOP_PAGE]: CustomizeMyShopPage,
  [PAGE_NAMES.TRUST_LIST_PAGE]: TrustListPage,
  [PAGE_NAMES.LIKES_PRODUCT_LIST_PAGE]: LikesProductListPage,

  // Search and location
  [PAGE_NAMES.SEARCH_PRODUCT_PAGE]: SearchProductPage,
  [PAGE_NAMES.SEARCH_PRODUCT_FILTER_PAGE]: SearchProductFilterPage,
  [PAGE_NAMES.GOOGLE_PLACES_SUGGESTIONS_PAGE]: GooglePlacesSuggestionsPage,
  [PAGE_NAMES.SET_LOCATION_PAGE]: SetLocationPage,
  [PAGE_NAMES.FEED_SET_LOCATION_PAGE]: FeedSetLocationPage,
  [PAGE_NAMES.SEARCH_LOCATION_PAGE]: SearchLocationPage,

  // Groups
  [PAGE_NAMES.GROUP_ADD_PEOPLE_PAGE]: GroupAddPeoplePage,
  [PAGE_NAMES.GROUP_DETAIL_PAGE]: GroupDetailPage,
  [PAGE_NAMES.GROUP_ADD_ITEMS_PAGE]: GroupAddItemsPage,
  [PAGE_NAMES.GROUP_YOUR_SALE_POSTS_PAGE]: GroupYourSalePostsPage,
  [PAGE_NAMES.GROUP_INFO_PAGE]: GroupInfoPage,
  [PAGE_NAMES.GROUP_TAB_PAGE]: GroupTabPage,
  [PAGE_NAMES.NEW_GROUP_PAGE]: NewGroupPage,
  [PAGE_NAMES.GROUP_SET_LOCATION_PAGE]: GroupSetLocationPage,
  [PAGE_NAMES.DISCOVER_GROUPS_PAGE]: DiscoverGroupsPage,
  [PAGE_NAMES.SEARCH_GROUP_PAGE]: SearchGroupPage,
  [PAGE_NAMES.GROUP_INVITE_PAGE]: GroupInvitePage,

  // Shared screens
  [PAGE_NAMES.IMAGE_GALLERY_PAGE]: ImageGalleryPage,
  [PAGE_NAMES.WEB_VIEW_PAGE]: WebViewPage,
  [PAGE_NAMES.PICKER_VIEW_PAGE]: PickerViewPage,
  // The bundler drops the dead branch, and with it the gallery, from a production build, where nothing opens it.
  [PAGE_NAMES.WIDGET_GALLERY_PAGE]: __DEV__ ? lazy(() => import('./WidgetGalleryPage')) : () => null,

  // Friends and mutual aid
  [PAGE_NAMES.CHOOSE_FOLLOWER_PAGE]: ChooseFollowerPage,
  [PAGE_NAMES.NEARBY_USERS_PAGE]: NearbyUsersPage,
  [PAGE_NAMES.INVITE_FROM_ADDRESS_BOOK_PAGE]: InviteFromAddressBookPage,
  [PAGE_NAMES.FOLLOW_LIST_PAGE]: FollowListPage,
  [PAGE_NAMES.FEED_EDIT_MUTUAL_AIDS_PAGE]: EditMutualAidPage,
  [PAGE_NAMES.MUTUAL_AIDS_FEED_PAGE]: MutualAidsFeedPage,
  [PAGE_NAMES.MUTUAL_AIDS_SET_LOCATION_PAGE]: MutualAidsSetLocationPage,
  [PAGE_NAMES.BUILD_TAB_PAGE]: BuildTabPage,
  [PAGE_NAMES.CHOOSE_TOLVANE_FOLLOWERS_PAGE]: ChooseTolvaneFollowerPage,
}
