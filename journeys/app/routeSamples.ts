import type { Page } from 'playwright-core'
import type { ParamsOf } from '../../app/navigation/routes'
import type { RouteName } from '../../app/store/vocabulary/routeNames'
import { personId, seller } from '../../backend/seed/examplePeople'
import { DEFAULT_HOME_PLACE } from '../../backend/settings'
import type { RecordOf } from '../../contract/records'
import { backstage, records } from '../../testing/backstage'
import { backendOrigin, Person } from '../../testing/people'

/** The gallery of widgets is not in a production build. */
type Samples = { [Name in Exclude<RouteName, 'WidgetGalleryPage'>]: ParamsOf<Name> }

/** Has listings, chats in every stage, groups and ratings. */
export const exampleSeller = async () => new Person(await backstage.openSession(personId(seller)))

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
  const filmed = theOne(
    'filmed listing',
    (await records.find('product')).find((one) => one.first_video_asset),
  )
  const clip = theOne('clip', (await me.query('product', { _id: filmed._id }))[0]?.first_video_asset)
  const boost = theOne('boost', (await records.find('product_promotion'))[0])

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
    ChooseTolvaneFollowerPage: { entityTypedId: group.groupTypedId, onDonePress: async () => {} },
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
    VerificationPage: { username: '7700900001', countryCode: '44' },
    CreateProfilePage: {},
    ForgotPasswordPage: {},
    ChangePasswordPage: {},

    WebViewPage: { url: `${backendOrigin()}/uk/support/terms-of-use` },
    ImageGalleryPage: { images: [{ uri: picture.url }] },
    PickerViewPage: {
      mfKeyTitle: 'page.select_currency.title',
      items: [],
      getMFPropsForItem: () => ({ mfKey: 'verb.cancel' }),
    },
  }
}

const CALLBACK = '(a callback)'

/**
 * Puts a screen in front of the home feed, past the buttons that lead to it, and resolves once it has slid in.
 * The app has no door for this: the store is taken from React's tree.
 */
export function openRoute(page: Page, routeName: string, params: object): Promise<void> {
  const sent = JSON.stringify(params, (_, value) => (typeof value === 'function' ? CALLBACK : value))
  return page.evaluate(
    async ({ routeName, sent, CALLBACK }) => {
      const [, container] =
        Object.entries(document.getElementById('root') ?? {}).find(([key]) =>
          key.startsWith('__reactContainer'),
        ) ?? []
      let fiber = container.stateNode.current
      while (!fiber.memoizedProps?.store) fiber = fiber.child
      const { dispatch, getState } = fiber.memoizedProps.store
      const take = async (type: string, payload: object) => {
        dispatch({ type, payload })
        do await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
        while (getState().navigation.transitionStackCount > 0)
      }

      const params = JSON.parse(sent, (_, value) => {
        if (value === CALLBACK) return () => {}
        return typeof value === 'string' && /^\d{4}-\d\d-\d\dT.*Z$/.test(value) ? new Date(value) : value
      })
      await take('Navigation/CHANGE_TAB', { tab: 'FeedPage' })
      await take('Navigation/PRESENT_MODAL_STACK', {
        modal: { key: `modal-${routeName}`, name: 'MODAL', routes: [{ key: routeName, routeName, params }] },
      })
    },
    { routeName, sent, CALLBACK },
  )
}
