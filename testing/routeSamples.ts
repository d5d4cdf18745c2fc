import type { Page } from 'playwright-core'
import type { ParamsOf } from '../app/navigation/routes'
import type { RouteName } from '../app/store/vocabulary/routeNames'
import { personId, seller } from '../backend/seed/examplePeople'
import { DEFAULT_HOME_PLACE } from '../backend/settings'
import type { RecordOf } from '../contract/records'
import { backstage } from './backstage'
import { backendOrigin, Person } from './people'
import { showRoute, textOfRoute } from './showRoute'

/** The gallery of widgets is not in a production build. */
type Samples = { [Name in Exclude<RouteName, 'WidgetGalleryPage'>]: ParamsOf<Name> }

/** Logs in as the example seller, who has listings, chats in every stage, groups and ratings. */
export async function exampleSeller() {
  const me = new Person(await backstage.openSession(personId(seller)))
  // Takes away the prompt about boosts, which would open over the home feed of the device that asks first.
  await me.call('tolvane:fetch_and_delete_boost_share')
  return me
}

function theOne<Found>(what: string, found: Found | null | undefined): Found {
  if (!found) throw new Error(`The example data has no ${what}`)
  return found
}

const ignore = () => {}

/** How each screen is opened for the example seller. A new route does not compile until it has its line. */
export async function routeSamples(me: Person): Promise<Samples> {
  const { chat_feeds: rows } = await me.call('tolvane:fetch_chat_feeds', {
    is_archived: false,
    limit: 50,
    updated_at_in_ms: null,
  })
  const chatAbout = (name: string): RecordOf<'topic'> =>
    theOne(name, rows.find((row) => row.$transient?.product?.name === name)?.$transient?.topic)
  const chat = chatAbout('Teal commuter bike, 7 gears')
  const paid = chatAbout('Dinner set for four')
  const listing = { productTypedId: chat.product.id }
  const itemChat = { ...listing, topicTypedId: chat.id }
  const group = {
    groupTypedId: theOne('group', rows.find((row) => row.$transient?.group)?.$transient?.group).id,
  }
  const direct = theOne('direct chat', rows.find((row) => row.direct_topic)?.direct_topic)
  const myself = { tolvaneUserTypedId: me.reference.id }
  const picture = theOne('picture', me.login.tolvane_user.profilePic)
  const feed = await me.call('tolvane:queryProductsNearby', { geo_location: DEFAULT_HOME_PLACE, limit: 100 })
  const clip = theOne('clip', feed.records.find((one) => one.first_video_asset)?.first_video_asset)
  const boost = theOne('boost', feed.product_promotion_records?.[0])

  return {
    FeedPage: {},
    FreeProductPage: {},
    RecentlyViewedProductPage: {},
    FriendProductPage: {},
    PersonalizedFeedPage: {},
    TeamListingFeedPage: {},

    InboxPage: {},
    ArchivedChatFeedListPage: {},
    ITEM_CHAT_PAGE: itemChat,
    ItemChatMembersPage: itemChat,
    GroupChatPage: group,
    DirectChatPage: { directTopicTypedId: direct.id },
    PaypalWebViewPage: { url: `${backendOrigin()}/uk/support/terms-of-use` },
    PaypalOrderStatusPage: {
      isMyProduct: true,
      paypalOrderStatus: theOne('payment', paid.paypal_order_status),
      timeline: paid.timeline ?? [],
      buyerTypedId: paid.product_buyer.id,
      ownerTypedId: paid.product_owner.id,
      buyerFirstName: 'Rosie',
      ownerFirstName: 'Maya',
      productCurrencyCode: 'GBP',
    },

    ProductDetailsPage: listing,
    MapViewPage: DEFAULT_HOME_PLACE,
    ProductViewCountPage: listing,
    ProductInterestPage: listing,
    ChooseTopicPage: { ...listing, onTopicSelected: ignore },
    InputSoldAmountPage: { selectedTopicTypedId: chat.id, onTopicSelected: ignore },
    BoostPlanDetailsPage: { productPromotionTypedId: boost.id },

    SellItemPage: {},
    EditProductPage: listing,
    SellItemSuccessPage: listing,
    TakePicPage: {},
    TakeProductPicPage: {},
    VideoPreviewPage: { videoUrl: clip.url },
    SelectCurrencyPage: { selectedCurrency: 'GBP' },
    SelectInventoryPage: {},

    SearchProductPage: {},
    SearchProductFilterPage: { currencyCode: 'GBP', onApply: ignore },
    GooglePlacesSuggestionsPage: { mfKeyTitle: 'page.set_location.title', onSelect: ignore },
    SEARCH_LOCATION_PAGE: { onSelect: ignore },
    SET_LOCATION_PAGE: {},
    FEED_SET_LOCATION_PAGE: {},

    ProfilePage: { userTypedId: me.reference.id },
    EditProfilePage: {},
    ProfileImageGalleryPage: myself,
    TrustListPage: myself,
    LikesProductListPage: myself,
    PinFeedbackPage: {},
    ChooseFeaturedProductPage: {},
    CustomizeMyShopPage: {},

    GroupTabPage: {},
    DiscoverGroupsPage: { tabs: [{ key: 'nearby_school' }, { key: 'nearby_university' }] },
    SearchGroupPage: { type: 'all' },
    NewGroupPage: {},
    GroupSetLocationPage: { onPressSetGroupLocation: ignore },
    GroupDetailPage: group,
    GroupInfoPage: group,
    GroupInvitePage: group,
    GroupAddPeoplePage: group,
    GroupAddItemsPage: group,
    GroupYourSalePostsPage: group,

    BuildTabPage: {},
    NearbyUsersPage: {},
    InviteFromAddressBookPage: {},
    FollowListPage: {
      ...myself,
      isMyProfile: true,
      followType: 'follower',
      etFollowActionAttributeVia: 'profile',
      etFollowAttrVia: 'profile',
    },
    ChooseFollowerPage: { isMyProduct: true, onEntitySelected: ignore },
    ChooseTolvaneFollowerPage: { entityTypedId: group.groupTypedId, onDonePress: async () => 0 },
    MutualAidsFeedPage: {},
    FEED_EDIT_MUTUAL_AIDS_PAGE: { mutualAid: null },
    MutualAidsSetLocationPage: {},

    SettingsPage: {},
    AccountSettingsPage: {},
    SettingsAboutPage: {},
    PushNotificationSettingsPage: {},
    DataUsageSettingPage: {},
    PrivacySettingsPage: {},
    DMControlSettingPage: {},
    BlockedUsersPage: {},
    PaypalSettingsPage: {},
    ItemsYouveLikedPage: {},
    TellUsHowToImprovePage: {},
    TrustSafetyPage: {},
    TipsOnTrustSafetyPage: {},
    TipsOnInPersonExchangesPage: {},
    TipsOnPaymentsPage: {},

    LoginPage: {},
    EmailLoginPage: {},
    SelectCountryPage: { countrySelectedCallback: ignore },
    VerificationPage: { username: '447700900001', countryCode: '44' },
    CreateProfilePage: {},
    ForgotPasswordPage: {},
    ChangePasswordPage: {},

    WebViewPage: { url: `${backendOrigin()}/uk/support/terms-of-use`, mfKeyTitle: 'term.terms_of_use' },
    ImageGalleryPage: { images: [{ uri: picture.url }] },
    PickerViewPage: {
      mfKeyTitle: 'page.select_currency.title',
      items: [],
      getMFPropsForItem: () => ({ mfKey: 'verb.cancel' }),
    },
  }
}

/** Opens a screen in the browser, past the buttons that lead to it. */
export async function openRoute(page: Page, routeName: string, params: object): Promise<void> {
  const from = await page.evaluateHandle(() => {
    const root = Object.entries(document.getElementById('root') ?? {})
    return root.find(([key]) => key.startsWith('__reactContainer'))?.[1].stateNode.current
  })
  await page.evaluate(showRoute, { from, routeName, text: textOfRoute(params) })
}
