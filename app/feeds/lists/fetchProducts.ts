import { geoPoint, type LatLng } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import * as server from '../../data/functions/feedFunctions'
import { keepLaterLikes } from '../../deal/likes'
import { getRunningPromotion } from '../../promotion/productPromotion'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import type { RootState } from '../../store/currentStore'
import { getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import {
  updateEntities,
  updateProductsLikedByUser,
  updateTeamMemberCount,
} from '../../store/entities/entityActions'
import { getIsProductLikedByMe } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { SORTING_PERSONALIZED } from '../../store/vocabulary/sortOrders'
import { sendProductViewHistoriesToServer } from '../history/historyAction'
import { type CachedListing, type CachePlace, cachePage, loadCachedPage } from './feedCache'
import type { FeedInstance, ListType, PageRequest } from './feedSettings'
import {
  createNewPageInfo,
  DUMMY_FETCH_STATE,
  getEndReachedOfSection,
  type Page,
} from './productListFetchState'
import {
  getFetchState,
  getGeoRadiusType,
  getViewableProductTypelessIdsForUpload,
  isPlaceSet,
} from './productListState'

const QUERIES: Record<ListType, (query: server.ProductPageQuery) => AsyncThunk<server.ProductPage>> = {
  all: server.productQueryNearbyImpl,
  new: server.productQueryNewImpl,
  personalized: server.productQueryPersonalizedImpl,
  profile: server.productQueryUserImpl,
  free: server.productQueryFreeImpl,
  'trending-likes': server.productQueryTrendingLikesImpl,
  'trending-chats': server.productQueryTrendingChatsImpl,
  likes: server.productQueryLikedItemsImpl,
  'my-likes': server.productQueryLikedItemsImpl,
  friend: server.productQueryFriendsImpl,
  group: server.productQueryGroupImpl,
  'group-add-items': server.productQueryAddToGroupProductsImpl,
  'group-my-listings': server.productQueryMyListingsInGroupProductsImpl,
  'recently-viewed': server.productQueryViewedProductsImpl,
  'with-team': server.productQueryWithTeamImpl,
  search: server.productQueryElasticsearchImpl,
  related: server.productQueryElasticsearchImpl,
  vehicles: server.productQueryElasticsearchImpl,
  properties: server.productQueryElasticsearchImpl,
  jobs: server.productQueryElasticsearchImpl,
  'mutual-aids': server.mutualAidsQueryNearby,
}

let nextRequestId = 0

const instanceOf = ({ feedType, instanceKey }: FeedInstance): FeedInstance => ({ feedType, instanceKey })

const glancesUnderWay = new Set<string>()

/** Lets a call report the listings that have been on screen. No other call reports them too, unless this one fails. */
const withGlances =
  <Reply>(instance: FeedInstance, send: (ids: string[]) => Promise<Reply>): AsyncThunk<Reply> =>
  async (dispatch, getState) => {
    const ids = getViewableProductTypelessIdsForUpload(getState(), instance).filter(
      (id) => !glancesUnderWay.has(id),
    )
    for (const id of ids) glancesUnderWay.add(id)
    try {
      const reply = await send(ids)
      const uploaded = { ...instanceOf(instance), viewableProductTypelessIds: ids }
      if (ids.length > 0)
        dispatch(action(ActionTypes.PRODUCTLIST_MARK_VIEWABLE_PRODUCT_IDS_AS_UPLOADED, uploaded))
      return reply
    } finally {
      for (const id of ids) glancesUnderWay.delete(id)
    }
  }

export const uploadViewableProductTypelessIds =
  (instance: FeedInstance): AsyncThunk =>
  (dispatch) =>
    dispatch(
      withGlances(instance, async (ids) => {
        if (ids.length > 0) await dispatch(server.storeProductListView(ids))
      }),
    ).catch(ignore)

/**
 * Where the device keeps the list's first page. Null for a list that is narrowed by categories or a chosen place, since
 * those do not outlast the run.
 */
function cachePlaceOf(state: RootState, request: PageRequest): CachePlace | null {
  const { feedType, cacheKey, sortOrder, categoryKeys } = request
  const [sortBy] = sortOrder
  const isNarrowed = categoryKeys.length > 0 || isPlaceSet(state)
  if (typeof cacheKey !== 'string' || !sortBy || isNarrowed || feedType === 'mutual-aids') return null
  return { feedType, cacheKey, sortBy }
}

function queryOf(state: RootState, request: PageRequest, here: LatLng): server.ProductPageQuery {
  const { refresh, limit, numberOfColumns, sortOrder, categoryKeys } = request
  const { location, radius, ...filter } = request.productInfo ?? {}
  const { customLocation, customRadiusInMeter } = state.productList
  const list = getFetchState(state, request) ?? DUMMY_FETCH_STATE
  const geoRadiusType = getGeoRadiusType(state, request.feedType)
  const firstSection = geoRadiusType === 'far' ? 1 : 0
  return {
    productInfo: {
      ...filter,
      circle: geoPoint(location ?? customLocation ?? here),
      customRadius: radius ?? customRadiusInMeter,
    },
    section: refresh ? firstSection : list.currentSection,
    pageInfo: refresh ? createNewPageInfo() : list.pageInfo,
    limit,
    numberOfColumns,
    sortOrder,
    categoryKeys,
    geoRadiusType,
    includeSold: true,
    enableGlanceViewContribution: true,
    isRefresh: refresh,
    shouldUseGlobalFeed: !isLoggedIn(state) || list.shouldUseGlobalFeed,
  }
}

const showPage =
  (request: PageRequest, page: Omit<Page, 'refreshedAt' | 'lastKnownGeolocation'>): Thunk =>
  (dispatch, getState) => {
    dispatch(updateEntities(page.products))
    dispatch(
      action(ActionTypes.PRODUCTLIST_DID_FETCH_PRODUCTS, {
        ...instanceOf(request),
        ...page,
        refreshedAt: request.refresh ? new Date() : null,
        lastKnownGeolocation: getLastKnownGeolocation(getState()),
      }),
    )
  }

function listingsToCache(
  state: RootState,
  products: Page['products'],
  promoted: readonly number[] = [],
): CachedListing[] {
  const me = getMyTypelessId(state)
  return products.map((product, position) => ({
    product,
    likedBy: getIsProductLikedByMe(state, { productTypedId: product.id, privUserTypelessId: me }) ? me : null,
    isPromoted: promoted.includes(position),
    promotion: getRunningPromotion(state, product.id),
  }))
}

const showCachedPage =
  (request: PageRequest, listings: readonly CachedListing[]): Thunk =>
  (dispatch, getState) => {
    const me = getMyTypelessId(getState())
    const liked = listings.filter(({ likedBy }) => likedBy !== null && likedBy === me)
    dispatch(
      updateProductsLikedByUser(me, Object.fromEntries(liked.map(({ product }) => [product._id, true]))),
    )
    dispatch(updateEntities(listings.flatMap(({ promotion }) => promotion ?? [])))
    const products = listings.map(({ product }) => product)
    const promotedProductsPosition = listings.flatMap(({ isPromoted }, position) =>
      isPromoted ? position : [],
    )
    dispatch(showPage(request, { products, promotedProductsPosition, isFresh: false }))
  }

/** Makes this the one request of its list that counts; the answer tells whether it still is. */
const beginRequest =
  (request: PageRequest): Thunk<() => boolean> =>
  (dispatch, getState) => {
    const requestId = nextRequestId++
    const { refresh, replace, productInfo } = request
    dispatch(
      action(ActionTypes.PRODUCTLIST_WILL_FETCH, {
        ...instanceOf(request),
        refresh,
        replace,
        productInfo,
        requestId,
      }),
    )
    return () => getFetchState(getState(), request)?.requestId === requestId
  }

const askServer =
  (request: PageRequest, here: LatLng, isLatest: () => boolean): AsyncThunk =>
  async (dispatch, getState) => {
    const { feedType, refresh } = request
    const asked = getState()
    const query = queryOf(asked, request, here)
    const withLaterLikes = dispatch(keepLaterLikes())
    const reply = await dispatch(
      withGlances(request, (ids) =>
        dispatch(QUERIES[feedType]({ ...query, viewableProductTypelessIds: ids })),
      ),
    )
    if (!isLatest()) return
    const { products, productLikeMap } = withLaterLikes(reply)
    const { pageInfo, promotedProductsPosition, productTeamMemberCountMap } = reply
    dispatch(updateProductsLikedByUser(getMyTypelessId(asked), productLikeMap))
    if (isLoggedIn(asked)) dispatch(updateEntities(reply.productPromotionRecords))
    if (productTeamMemberCountMap) dispatch(updateTeamMemberCount(productTeamMemberCountMap))

    const isPersonal = request.sortOrder[0] === SORTING_PERSONALIZED && !query.shouldUseGlobalFeed
    if (refresh && isPersonal && !pageInfo.has_next_page) {
      // Too little is known of this person to fill a page, so the feed for everybody is shown instead.
      dispatch(action(ActionTypes.PRODUCTLIST_SET_SHOULD_USE_GLOBAL_FEED, instanceOf(request)))
      return dispatch(askServer(request, here, isLatest))
    }

    dispatch(showPage(request, { products, pageInfo, promotedProductsPosition, isFresh: true }))
    const place = refresh && cachePlaceOf(asked, request)
    inBackground(() =>
      place
        ? cachePage(place, listingsToCache(getState(), products, promotedProductsPosition))
        : LocalDatabase.saveSkygearRecords(products),
    )
    if (refresh && feedType === 'friend' && products.length > 0) {
      dispatch(tagEvent(TRACKING_EVENTS.EVENT_SHOWN_FRIENDS_FEED, { in: 'tolvane friends' }))
    }
  }

const fetchPage =
  (request: PageRequest, here: LatLng): AsyncThunk =>
  async (dispatch) => {
    const isLatest = dispatch(beginRequest(request))
    if (request.refresh && request.feedType === 'recently-viewed') {
      await dispatch(sendProductViewHistoriesToServer()).catch(ignore)
    }
    try {
      await dispatch(askServer(request, here, isLatest))
    } catch {
      if (!isLatest()) return
      const failed = request.refresh ? 'refresh' : 'nextPage'
      dispatch(action(ActionTypes.PRODUCTLIST_DID_FETCH, { ...instanceOf(request), failed }))
    }
  }

/** Shows the page that is kept on the device, then asks the server. */
const openList =
  (request: PageRequest, here: LatLng): AsyncThunk =>
  async (dispatch, getState) => {
    const place = cachePlaceOf(getState(), request)
    if (place) {
      const isLatest = dispatch(beginRequest(request))
      const listings = await loadCachedPage(place, request.limit).catch(() => [])
      if (!isLatest()) return
      if (listings.length > 0) dispatch(showCachedPage(request, listings))
    }
    await dispatch(fetchPage(request, here))
  }

/** Fetches one page of a list, once a place is known. A failure is recorded in the list's state. */
export const fetchProducts =
  (request: PageRequest): AsyncThunk =>
  async (dispatch, getState) => {
    const here = getLastKnownGeolocation(getState()) ?? request.productInfo?.location
    if (!here) return
    const list = getFetchState(getState(), request)
    if (!list) {
      const { numberOfColumns } = request
      dispatch(
        action(ActionTypes.PRODUCTLIST_MAKE_NEW_FETCH_STATE, { ...instanceOf(request), numberOfColumns }),
      )
      return dispatch(openList({ ...request, refresh: true, replace: false }, here))
    }
    if (request.refresh ? list.isRefreshing && !request.refreshNoMatterWhat : list.isFetching) return
    // A new position often asks for a refresh before the page that the device has kept was read. That page still comes
    // first.
    if (request.refresh && !request.replace && !list.refreshedAt) return dispatch(openList(request, here))
    if (!request.refresh && getEndReachedOfSection(list, list.currentSection)) {
      return dispatch(uploadViewableProductTypelessIds(request))
    }
    // A page from the cache has no cursor to go on from.
    await dispatch(fetchPage({ ...request, refresh: request.refresh || !list.isFresh }, here))
  }
