import { sameIds, type TypedId, typed } from '../../../contract/values'
import type { UriRecord } from '../../../device/outside/links'
import { platform } from '../../../device/phone/platform'
import { showLogin } from '../../account/gates/authGate'
import { presentSellPageWithLocationRequired } from '../../account/gates/presentSellPage'
import { ProductQuery } from '../../data/cache/listingFetchers'
import { selectFeedTypeByName } from '../../home/feedAction'
import { changeTab, presentModal, push, resetTabRouteStack } from '../../navigation/navigationAction'
import type { RouteDescription, TabName } from '../../navigation/routes'
import { NEW_SEARCH, searchAction } from '../../search/searchAction'
import type { Thunk } from '../../store/action'
import { getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { type OpenedUri, storage } from '../../store/storage/storage'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { type Opening, openNothing, openProfile, openTab } from './destinations'

type Host = (link: UriRecord) => Opening

const { FEED_PAGE, INBOX_PAGE, PROFILE_PAGE, SETTINGS_PAGE } = PAGE_NAMES

const FEED: RouteDescription = { routeName: FEED_PAGE }
const SHARING = { showShareViewInitially: true }

interface TabTarget {
  tab: TabName
  /** The tab's new stack; without one the tab keeps its screens. */
  routes?: RouteDescription[]
  afterwards?: Thunk
}

/** Without an account the tab is prepared, but not selected. */
const inTab =
  ({ tab, routes = [], afterwards }: TabTarget): Opening =>
  async (dispatch, getState) => {
    if (isLoggedIn(getState())) dispatch(changeTab(tab))
    dispatch(resetTabRouteStack(tab, routes))
    if (afterwards) dispatch(afterwards)
    return true
  }

/** Keeps the link for after the login, which is asked for over `waitingTab`. */
export const waitForLogin =
  ({ uri, query }: OpenedUri, waitingTab: TabName = FEED_PAGE): Opening =>
  async (dispatch) => {
    await storage.setLastOpenUriBeforeLogin({ uri, query })
    await dispatch(openTab(waitingTab))
    dispatch(showLogin({}, `uri-${uri}`))
    return true
  }

const afterLogin =
  (link: UriRecord, target: TabTarget, waitingTab?: TabName): Opening =>
  (dispatch, getState) =>
    dispatch(isLoggedIn(getState()) ? inTab(target) : waitForLogin(link, waitingTab))

const overFeed = (afterwards: Thunk): TabTarget => ({ tab: FEED_PAGE, routes: [FEED], afterwards })

/** The settings are a tab of their own on Android, and lie over the inbox on iOS. */
function inSettings(...above: RouteDescription[]): TabTarget {
  const routes: RouteDescription[] = [{ routeName: SETTINGS_PAGE }, ...above]
  return platform.OS === 'ios'
    ? { tab: INBOX_PAGE, routes: [{ routeName: INBOX_PAGE }, ...routes] }
    : { tab: SETTINGS_PAGE, routes }
}

const accountSetting =
  (route: RouteDescription): Host =>
  (link) => {
    const target = inSettings(route)
    return afterLogin(link, target, target.tab)
  }

const myShop =
  (routeProps = {}): Host =>
  (link) =>
    afterLogin(link, { tab: PROFILE_PAGE, routes: [{ routeName: PROFILE_PAGE, routeProps }] })

const showMyFeedback: Thunk = (dispatch, getState) =>
  dispatch(push(PAGE_NAMES.TRUST_LIST_PAGE, { tolvaneUserTypedId: getMyTypedId(getState()) }))

const withPathId =
  (open: (id: string) => Opening): Host =>
  ({ pathname }) => {
    const [, id] = /^\/([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})$/.exec(pathname) ?? []
    return id ? open(id) : openNothing
  }

const showFeed: Host =
  ({ query }) =>
  (dispatch) => {
    if (query.name) dispatch(selectFeedTypeByName(query.name))
    return dispatch(openTab(FEED_PAGE))
  }

function priceIn(text = ''): number | undefined {
  const price = Number.parseFloat(text)
  return Number.isFinite(price) && price >= 0 ? price : undefined
}

/** The segment before "/search" names a category. */
const showSearch: Host =
  ({ pathname, query }) =>
  async (dispatch) => {
    dispatch(
      searchAction.search({
        searchKeyword: query.search_keyword,
        startPrice: priceIn(query.search_min_price),
        endPrice: priceIn(query.search_max_price),
        categoryWebNames: pathname
          .replace(/\/search\/?$/, '')
          .split('/')
          .slice(-1),
        isFromLink: true,
        options: NEW_SEARCH,
      }),
    )
    return true
  }

const removeAlert: Host =
  ({ query: { id } }) =>
  async (dispatch) => {
    if (!id) return false
    const searchAlertTypedId = typed('search_alert', id)
    void dispatch(searchAction.unregisterSearchAlert({ searchAlertTypedId, options: { changeTab: true } }))
    return true
  }

/** The pages of a listing draw it from the entity tables, where this puts it. */
const loadProduct = (id: string) => new ProductQuery().fetchProductById(id, { includeIsLikedByMe: false })

const showProduct =
  (id: string): Opening =>
  async (dispatch) => {
    if (!(await loadProduct(id))) return false
    const routeProps = { productTypedId: typed('product', id) }
    return dispatch(openTab(FEED_PAGE, { routeName: PAGE_NAMES.PRODUCT_DETAILS_PAGE, routeProps }))
  }

/** Opens for the listing's owner only. */
const withMyProduct =
  (present: (productTypedId: TypedId<'product'>) => Thunk): Host =>
  (link) =>
  async (dispatch, getState) => {
    const id = link.query.product_id
    if (!id) return false
    const product = await loadProduct(id)
    if (!product || !sameIds(product.owner.id, getMyTypedId(getState()))) return false
    return dispatch(afterLogin(link, overFeed(present(typed('product', id)))))
  }

const HOSTS: Record<string, Host> = {
  feed: showFeed,
  search: showSearch,
  'remove-search-alert': removeAlert,
  inbox: () => openTab(INBOX_PAGE),
  invite_user: () => inTab({ tab: FEED_PAGE, routes: [{ routeName: FEED_PAGE, routeProps: SHARING }] }),
  sell: (link) => afterLogin(link, overFeed(presentSellPageWithLocationRequired({}, 'universal_link'))),
  create_group: (link) => afterLogin(link, overFeed(presentModal(PAGE_NAMES.NEW_GROUP_PAGE))),

  settings: () => inTab(inSettings()),
  settings_data_usage: () => inTab(inSettings({ routeName: PAGE_NAMES.DATA_USAGE_SETTINGS_PAGE })),
  settings_edit_profile: accountSetting({ routeName: PAGE_NAMES.EDIT_PROFILE_PAGE }),
  settings_push_notification: accountSetting({ routeName: PAGE_NAMES.PUSH_NOTIFICATION_SETTINGS_PAGE }),

  profile: withPathId(openProfile),
  profile_item_list: myShop(),
  profile_share: myShop(SHARING),
  profile_feedback: (link) => afterLogin(link, { tab: FEED_PAGE, afterwards: showMyFeedback }),

  product: withPathId(showProduct),
  'edit-product': withMyProduct((productTypedId) =>
    presentModal(PAGE_NAMES.EDIT_PRODUCT_PAGE, { productTypedId }),
  ),
  'remove-product': withMyProduct((productTypedId) =>
    presentModal(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId, initialRemoveProduct: true }),
  ),
}

/** What each host of the app's own scheme opens. */
export const uriOpenMap: ReadonlyMap<string, Host> = new Map(Object.entries(HOSTS))
