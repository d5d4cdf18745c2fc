/** The name of every screen. Navigation takes these; the shell's route table maps each to its screen. */
export const PAGE_NAMES = {
  // Tab roots and tab-level pages
  FEED_PAGE: 'FeedPage',
  SEARCH_PRODUCT_PAGE: 'SearchProductPage',
  INBOX_PAGE: 'InboxPage',
  PROFILE_PAGE: 'ProfilePage',
  SETTINGS_PAGE: 'SettingsPage',
  BUILD_TAB_PAGE: 'BuildTabPage',
  GROUP_TAB_PAGE: 'GroupTabPage',

  // Sign-in and account
  LOGIN_PAGE: 'LoginPage',
  EMAIL_LOGIN_PAGE: 'EmailLoginPage',
  SELECT_COUNTRY_PAGE: 'SelectCountryPage',
  VERIFICATION_PAGE: 'VerificationPage',
  CREATE_PROFILE_PAGE: 'CreateProfilePage',
  FORGOT_PASSWORD_PAGE: 'ForgotPasswordPage',
  CHANGE_PASSWORD_PAGE: 'ChangePasswordPage',
  ACCOUNT_SETTINGS_PAGE: 'AccountSettingsPage',

  // Listings, feeds and search
  PRODUCT_DETAILS_PAGE: 'ProductDetailsPage',
  MAP_VIEW_PAGE: 'MapViewPage',
  PRODUCT_VIEW_COUNT_PAGE: 'ProductViewCountPage',
  PRODUCT_INTEREST_PAGE: 'ProductInterestPage',
  CHOOSE_TOPIC_PAGE: 'ChooseTopicPage',
  INPUT_SOLD_AMOUNT_PAGE: 'InputSoldAmountPage',
  FREE_PRODUCT_PAGE: 'FreeProductPage',
  RECENTLY_VIEWED_PRODUCT_PAGE: 'RecentlyViewedProductPage',
  FRIEND_PRODUCT_PAGE: 'FriendProductPage',
  PERSONALIZED_FEED_PAGE: 'PersonalizedFeedPage',
  LIKES_PRODUCT_LIST_PAGE: 'LikesProductListPage',
  SEARCH_PRODUCT_FILTER_PAGE: 'SearchProductFilterPage',
  FEED_SET_LOCATION_PAGE: 'FEED_SET_LOCATION_PAGE',
  SET_LOCATION_PAGE: 'SET_LOCATION_PAGE',
  SEARCH_LOCATION_PAGE: 'SEARCH_LOCATION_PAGE',
  BOOST_PLAN_DETAILS_PAGE: 'BoostPlanDetailsPage',

  // Selling and camera
  SELL_ITEM_PAGE: 'SellItemPage',
  EDIT_PRODUCT_PAGE: 'EditProductPage',
  SELL_ITEM_SUCCESS_PAGE: 'SellItemSuccessPage',
  TAKE_PIC_PAGE: 'TakePicPage',
  TAKE_PRODUCT_PIC_PAGE: 'TakeProductPicPage',
  VIDEO_PREVIEW_PAGE: 'VideoPreviewPage',
  SELECT_CURRENCY_PAGE: 'SelectCurrencyPage',
  SELECT_INVENTORY_PAGE: 'SelectInventoryPage',
  GOOGLE_PLACES_SUGGESTIONS_PAGE: 'GooglePlacesSuggestionsPage',

  // Chats and payment
  ITEM_CHAT_PAGE: 'ITEM_CHAT_PAGE',
  ITEM_CHAT_MEMBERS_PAGE: 'ItemChatMembersPage',
  GROUP_CHAT_PAGE: 'GroupChatPage',
  DIRECT_CHAT_PAGE: 'DirectChatPage',
  ARCHIVED_CHAT_FEED_LIST_PAGE: 'ArchivedChatFeedListPage',
  PAYPAL_WEB_VIEW_PAGE: 'PaypalWebViewPage',
  PAYPAL_ORDER_STATUS_PAGE: 'PaypalOrderStatusPage',

  // Profiles
  EDIT_PROFILE_PAGE: 'EditProfilePage',
  PROFILE_IMAGE_GALLERY_PAGE: 'ProfileImageGalleryPage',
  TRUST_LIST_PAGE: 'TrustListPage',
  FOLLOW_LIST_PAGE: 'FollowListPage',
  PIN_FEEDBACK_PAGE: 'PinFeedbackPage',
  CHOOSE_FEATURED_PRODUCT_PAGE: 'ChooseFeaturedProductPage',
  CUSTOMIZE_MY_SHOP_PAGE: 'CustomizeMyShopPage',

  // Groups
  NEW_GROUP_PAGE: 'NewGroupPage',
  GROUP_SET_LOCATION_PAGE: 'GroupSetLocationPage',
  DISCOVER_GROUPS_PAGE: 'DiscoverGroupsPage',
  SEARCH_GROUP_PAGE: 'SearchGroupPage',
  GROUP_DETAIL_PAGE: 'GroupDetailPage',
  GROUP_INFO_PAGE: 'GroupInfoPage',
  GROUP_INVITE_PAGE: 'GroupInvitePage',
  CHOOSE_TOLVANE_FOLLOWERS_PAGE: 'ChooseTolvaneFollowerPage',
  GROUP_ADD_PEOPLE_PAGE: 'GroupAddPeoplePage',
  GROUP_ADD_ITEMS_PAGE: 'GroupAddItemsPage',
  GROUP_YOUR_SALE_POSTS_PAGE: 'GroupYourSalePostsPage',
  TEAM_LISTING_FEED_PAGE: 'TeamListingFeedPage',

  // Social graph and mutual aid
  NEARBY_USERS_PAGE: 'NearbyUsersPage',
  INVITE_FROM_ADDRESS_BOOK_PAGE: 'InviteFromAddressBookPage',
  CHOOSE_FOLLOWER_PAGE: 'ChooseFollowerPage',
  MUTUAL_AIDS_FEED_PAGE: 'MutualAidsFeedPage',
  MUTUAL_AIDS_SET_LOCATION_PAGE: 'MutualAidsSetLocationPage',
  FEED_EDIT_MUTUAL_AIDS_PAGE: 'FEED_EDIT_MUTUAL_AIDS_PAGE',

  // Settings and help
  SETTINGS_ABOUT_PAGE: 'SettingsAboutPage',
  PUSH_NOTIFICATION_SETTINGS_PAGE: 'PushNotificationSettingsPage',
  DATA_USAGE_SETTINGS_PAGE: 'DataUsageSettingPage',
  PRIVACY_SETTINGS_PAGE: 'PrivacySettingsPage',
  DM_CONTROL_SETTING_PAGE: 'DMControlSettingPage',
  BLOCKED_USERS_PAGE: 'BlockedUsersPage',
  PAYPAL_SETTINGS_PAGE: 'PaypalSettingsPage',
  ITEMS_YOUVE_LIKED_PAGE: 'ItemsYouveLikedPage',
  TELL_US_HOW_TO_IMPROVE_PAGE: 'TellUsHowToImprovePage',
  TRUST_SAFETY_PAGE: 'TrustSafetyPage',
  TIPS_ON_TRUST_SAFETY_PAGE: 'TipsOnTrustSafetyPage',
  TIPS_ON_IN_PERSON_EXCHANGES_PAGE: 'TipsOnInPersonExchangesPage',
  TIPS_ON_PAYMENTS_PAGE: 'TipsOnPaymentsPage',

  // Shared screens
  WEB_VIEW_PAGE: 'WebViewPage',
  IMAGE_GALLERY_PAGE: 'ImageGalleryPage',
  PICKER_VIEW_PAGE: 'PickerViewPage',
  WIDGET_GALLERY_PAGE: 'WidgetGalleryPage',
} as const

export type RouteName = (typeof PAGE_NAMES)[keyof typeof PAGE_NAMES]
