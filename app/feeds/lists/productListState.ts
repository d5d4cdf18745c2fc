import { createSelector } from 'reselect'
import type { RecordOf } from '../../../contract/records'
import { type LatLng, type TypedId, typeless } from '../../../contract/values'
import { isSameLocation } from '../../../device/places/geo'
import { isPersonalizedFeedEnabled } from '../../account/me/privUser'
import { appConfig } from '../../config/appConfig'
import { fulfilled, type Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'
import { sameValue } from '../../store/entities/sameValue'
import { GEO_RADIUS_TYPE_NEAR, type GeoRadiusType } from '../../store/vocabulary/geoConstants'
import { SORTING_NEAREST, SORTING_PERSONALIZED, type SortOrder } from '../../store/vocabulary/sortOrders'
import {
  DEFAULT_INSTANCE,
  FEED_SETTINGS,
  type FeedInstance,
  type FeedTypeSettings,
  type ListType,
  type PageRequest,
} from './feedSettings'
import {
  emptied,
  getOverallEndReached,
  hasNoItems,
  type IndexPath,
  mergePage,
  newFetchState,
  type Page,
  type ProductListFetchState,
  REQUEST_ENDED,
  withViewable,
} from './productListFetchState'

type Instances = Readonly<Record<string, ProductListFetchState>>

export interface ProductListState {
  sortOrderByFeedType: Readonly<Record<ListType, FeedTypeSettings>>
  /** By instance key. */
  fetchStateByFeedType: Readonly<Record<ListType, Instances>>
  userDidChangeNewFeedSortOrder: boolean
  lastKnownGeolocation: LatLng | null
  /** Where the person chose to browse instead. */
  customLocation: LatLng | null
  /** Null, and option 0, mean the default radius. */
  customRadiusInMeter: number | null
  selectedCustomRadiusOption: number
  radiusOptionsInKm: readonly (number | null)[]
  radiusOptionsInMile: readonly (number | null)[]
  teamPlaceHolderIsDismiss: boolean
}

interface BrowsingPlace {
  location: LatLng | null
  radiusInMeter: number | null
  selectedRadiusOption: number
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.PRODUCTLIST_SELECT_SORT_ORDER]: { payload: { feedType: ListType; name: SortOrder } }
    [ActionTypes.PRODUCTLIST_RESET_SORT_ORDER]: { payload: { feedType: ListType } }
    [ActionTypes.PRODUCTLIST_SELECT_CATEGORY_KEYS]: {
      payload: { feedType: ListType; categoryKeys: readonly string[] }
    }
    [ActionTypes.PRODUCTLIST_MAKE_NEW_FETCH_STATE]: { payload: FeedInstance & { numberOfColumns: number } }
    [ActionTypes.PRODUCTLIST_SET_SHOULD_USE_GLOBAL_FEED]: { payload: FeedInstance }
    [ActionTypes.PRODUCTLIST_WILL_FETCH]: {
      payload: FeedInstance & Pick<PageRequest, 'refresh' | 'replace' | 'productInfo'> & { requestId: number }
    }
    /** A request ended without a page. */
    [ActionTypes.PRODUCTLIST_DID_FETCH]: { payload: FeedInstance & Pick<ProductListFetchState, 'failed'> }
    [ActionTypes.PRODUCTLIST_DID_FETCH_PRODUCTS]: { payload: FeedInstance & Page }
    [ActionTypes.PRODUCTLIST_SAVE_SCROLL_OFFSET_Y]: { payload: FeedInstance & { scrollOffsetY: number } }
    [ActionTypes.PRODUCTLIST_MARK_STALE]: { payload: { instances: readonly FeedInstance[] } }
    [ActionTypes.PRODUCTLIST_MAKR_ALL_AS_STALE]: Signal
    [ActionTypes.PRODUCTLIST_STORE_VIEWABLE_INDEX_PATHS]: {
      payload: FeedInstance & { indexPaths: readonly IndexPath[] }
    }
    [ActionTypes.PRODUCTLIST_MARK_VIEWABLE_PRODUCT_IDS_AS_UPLOADED]: {
      payload: FeedInstance & { viewableProductTypelessIds: readonly string[] }
    }
    [ActionTypes.PRODUCTLIST_SET_TEAM_PLACEHOLDER_IS_DISMISS]: { result: boolean }
    [ActionTypes.PRODUCTLIST_APPLY_CUSTOM_LOCATION]: { payload: BrowsingPlace }
  }
}

function mapValues<Key extends string, From, To>(table: Record<Key, From>, change: (value: From) => To) {
  const entries = Object.entries<From>(table).map(([key, value]) => [key, change(value)])
  return Object.fromEntries(entries) as Record<Key, To>
}

const initialState: ProductListState = {
  sortOrderByFeedType: FEED_SETTINGS,
  fetchStateByFeedType: mapValues(FEED_SETTINGS, () => ({})),
  userDidChangeNewFeedSortOrder: false,
  lastKnownGeolocation: null,
  customLocation: null,
  customRadiusInMeter: null,
  selectedCustomRadiusOption: 0,
  radiusOptionsInKm: [null, 0.5, 1, 2, 3, 4, 5, 10, 25, 50, 100],
  radiusOptionsInMile: [null, 0.5, 1, 2, 3, 4, 5, 10, 20, 40, 80],
  teamPlaceHolderIsDismiss: false,
}

/** Changes what the lists of a feed type share, such as their order, and empties them all. */
function withSettings(
  state: ProductListState,
  feedType: ListType,
  changes: Partial<FeedTypeSettings>,
): ProductListState {
  const { sortOrderByFeedType, fetchStateByFeedType } = state
  const settings = { ...sortOrderByFeedType[feedType], ...changes }
  if (sameValue(settings, sortOrderByFeedType[feedType])) return state
  return {
    ...state,
    sortOrderByFeedType: { ...sortOrderByFeedType, [feedType]: settings },
    fetchStateByFeedType: {
      ...fetchStateByFeedType,
      [feedType]: mapValues(fetchStateByFeedType[feedType], emptied),
    },
  }
}

const withList = (
  state: ProductListState,
  { feedType, instanceKey }: FeedInstance,
  list: ProductListFetchState,
): ProductListState => ({
  ...state,
  fetchStateByFeedType: {
    ...state.fetchStateByFeedType,
    [feedType]: { ...state.fetchStateByFeedType[feedType], [instanceKey]: list },
  },
})

/** An instance that does not exist is left alone. */
function changeList(
  state: ProductListState,
  instance: FeedInstance,
  change: (list: ProductListFetchState) => ProductListFetchState,
): ProductListState {
  const list = state.fetchStateByFeedType[instance.feedType][instance.instanceKey]
  const changed = list && change(list)
  return changed && changed !== list ? withList(state, instance, changed) : state
}

const setInList = (
  state: ProductListState,
  instance: FeedInstance,
  changes: Partial<ProductListFetchState>,
) => changeList(state, instance, (list) => ({ ...list, ...changes }))

const markStale = (state: ProductListState, instance: FeedInstance) =>
  setInList(state, instance, { isStale: true })

const FEED_OF_CATEGORY: Partial<Record<string, ListType>> = {
  [appConfig.categoryCarTypelessID]: 'vehicles',
  [appConfig.categoryPropertyTypelessID]: 'properties',
  [appConfig.categoryJobTypelessID]: 'jobs',
}

export function listsShowing(state: ProductListState, product: RecordOf<'product'> | null): FeedInstance[] {
  const instances: FeedInstance[] = []
  const add = (feedType: ListType | undefined, instanceKey = DEFAULT_INSTANCE) =>
    feedType && instances.push({ feedType, instanceKey })
  add('all')
  for (const group of Object.keys(state.fetchStateByFeedType.group)) add('group', group)
  if (product) {
    if ((product.price ?? 0) <= 0) add('free')
    add('profile', product.owner.id)
    add(FEED_OF_CATEGORY[typeless(product.category.id)])
  }
  return instances
}

const markStaleForItem = (state: ProductListState, { product }: { product: RecordOf<'product'> }) =>
  listsShowing(state, product).reduce(markStale, state)

const changeAll = (
  state: ProductListState,
  change: (list: ProductListFetchState) => ProductListFetchState,
): ProductListState => ({
  ...state,
  fetchStateByFeedType: mapValues(state.fetchStateByFeedType, (instances) => mapValues(instances, change)),
})

/** Empties all lists, where what they show must not stay until the new listings come. */
const emptyAll = (state: ProductListState) => changeAll(state, emptied)

const markGroupStale = (
  state: ProductListState,
  _: unknown,
  { groupTypedId }: { groupTypedId: TypedId<'group'> },
) => markStale(state, { feedType: 'group', instanceKey: groupTypedId })

function browseAt(state: ProductListState, place: BrowsingPlace): ProductListState {
  const { location, radiusInMeter, selectedRadiusOption } = place
  // Whoever has only limited the distance takes that limit along.
  const customLocation = isSameLocation(location, state.lastKnownGeolocation) ? null : location
  const isSamePlace = customLocation
    ? isSameLocation(customLocation, state.customLocation)
    : !state.customLocation
  if (isSamePlace && selectedRadiusOption === state.selectedCustomRadiusOption) return state
  return {
    ...emptyAll(state),
    customLocation,
    customRadiusInMeter: radiusInMeter,
    selectedCustomRadiusOption: selectedRadiusOption,
  }
}

/** Every list of listings: what its feed type is set to, and how far it has been paged. */
export const productList = createSlice(
  initialState,
  {
    [fulfilled(ActionTypes.LOAD_APP_OPTIONS_SETTINGS)]: (state, { userDidChangeNewFeedSortOrder }) => ({
      ...state,
      userDidChangeNewFeedSortOrder,
    }),
    [ActionTypes.PRODUCTLIST_SELECT_SORT_ORDER]: (state, { feedType, name }) => {
      const { sortOrder } = state.sortOrderByFeedType[feedType]
      if (!sortOrder.includes(name)) return state
      return {
        ...withSettings(state, feedType, {
          sortOrder: [name, ...sortOrder.filter((other) => other !== name)],
        }),
        userDidChangeNewFeedSortOrder: state.userDidChangeNewFeedSortOrder || feedType === 'new',
      }
    },
    [ActionTypes.PRODUCTLIST_RESET_SORT_ORDER]: (state, { feedType }) =>
      withSettings(state, feedType, { sortOrder: FEED_SETTINGS[feedType].sortOrder }),
    [ActionTypes.PRODUCTLIST_SELECT_CATEGORY_KEYS]: (state, { feedType, categoryKeys }) =>
      withSettings(state, feedType, { categoryKeys }),
    [ActionTypes.PRODUCTLIST_MAKE_NEW_FETCH_STATE]: (state, { numberOfColumns, ...instance }) =>
      withList(
        state,
        instance,
        newFetchState(FEED_SETTINGS[instance.feedType].numberOfSections, numberOfColumns),
      ),
    [ActionTypes.PRODUCTLIST_SET_SHOULD_USE_GLOBAL_FEED]: (state, instance) =>
      setInList(state, instance, { shouldUseGlobalFeed: true }),
    [ActionTypes.PRODUCTLIST_WILL_FETCH]: (
      state,
      { refresh, replace, productInfo, requestId, ...instance },
    ) =>
      changeList(state, instance, (list) => ({
        ...(replace ? emptied(list) : list),
        productInfo,
        requestId,
        isFetching: true,
        isRefreshing: refresh,
        isStale: list.isStale && !refresh,
        failed: null,
      })),
    [ActionTypes.PRODUCTLIST_DID_FETCH]: (state, { failed, ...instance }) =>
      setInList(state, instance, { ...REQUEST_ENDED, failed }),
    [ActionTypes.PRODUCTLIST_DID_FETCH_PRODUCTS]: (state, page) =>
      changeList(state, page, (list) =>
        mergePage(list, page, state.sortOrderByFeedType[page.feedType].geoRadiusType),
      ),
    [ActionTypes.PRODUCTLIST_SAVE_SCROLL_OFFSET_Y]: (state, { scrollOffsetY, ...instance }) =>
      setInList(state, instance, { scrollOffsetY }),
    [ActionTypes.PRODUCTLIST_MARK_STALE]: (state, { instances }) => instances.reduce(markStale, state),
    [ActionTypes.PRODUCTLIST_MAKR_ALL_AS_STALE]: (state) =>
      changeAll(state, (list) => ({ ...list, isStale: true })),
    [ActionTypes.PRODUCTLIST_STORE_VIEWABLE_INDEX_PATHS]: (state, { indexPaths, ...instance }) =>
      changeList(state, instance, (list) => withViewable(list, indexPaths)),
    [ActionTypes.PRODUCTLIST_MARK_VIEWABLE_PRODUCT_IDS_AS_UPLOADED]: (state, uploaded) =>
      changeList(state, uploaded, (list) => ({
        ...list,
        viewableProductTypelessIdSetUploaded: new Set([
          ...list.viewableProductTypelessIdSetUploaded,
          ...uploaded.viewableProductTypelessIds,
        ]),
      })),
    [fulfilled(ActionTypes.PRODUCTLIST_SET_TEAM_PLACEHOLDER_IS_DISMISS)]: (
      state,
      teamPlaceHolderIsDismiss,
    ) => ({
      ...state,
      teamPlaceHolderIsDismiss,
    }),
    [ActionTypes.PRODUCTLIST_APPLY_CUSTOM_LOCATION]: browseAt,
    [ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION]: (state, { location, source, type }) => {
      // The position of an IP address is too rough to say what is within walking distance.
      const startsRough = !state.lastKnownGeolocation && source === 'geoip' && type === 'fresh'
      return {
        ...state,
        lastKnownGeolocation: { ...location },
        sortOrderByFeedType: startsRough
          ? mapValues(state.sortOrderByFeedType, (settings) => ({
              ...settings,
              geoRadiusType: 'far' as const,
            }))
          : state.sortOrderByFeedType,
      }
    },
    [ActionTypes.DID_LOGIN]: emptyAll,
    [ActionTypes.BLOCK_USER]: emptyAll,
    [ActionTypes.UNBLOCK_USER]: emptyAll,
    [ActionTypes.BLOCKED_BY]: emptyAll,
    [ActionTypes.UNBLOCKED_BY]: emptyAll,
    [fulfilled(ActionTypes.LOGOUT)]: (state) => ({
      ...state,
      fetchStateByFeedType: initialState.fetchStateByFeedType,
    }),
    [ActionTypes.SELLITEM_DID_POST_NEW_ITEM]: markStaleForItem,
    [ActionTypes.DID_REMOVE_ITEM]: markStaleForItem,
    [ActionTypes.DID_RELIST_ITEM]: markStaleForItem,
    [ActionTypes.DID_JOIN_GROUP]: markGroupStale,
    [ActionTypes.DID_LEAVE_GROUP]: markGroupStale,
    [ActionTypes.DID_ADD_ITEMS_TO_GROUP]: markGroupStale,
    [ActionTypes.DID_ADD_ITEM_TO_GROUPS]: (state, { groupTypedIds }) =>
      groupTypedIds.reduce((marked, groupTypedId) => markGroupStale(marked, null, { groupTypedId }), state),
    [ActionTypes.DID_REMOVE_ITEMS_FROM_GROUP]: markGroupStale,
    [ActionTypes.DID_BLOCK_USER_FROM_GROUP]: markGroupStale,
    [ActionTypes.DID_REMOVE_USER_FROM_GROUP]: markGroupStale,
  },
  { resets: true },
)

/** Whether the person browses elsewhere than around them, or not as far as usual. */
export const isPlaceSet = ({ productList }: RootState): boolean =>
  productList.customLocation !== null || productList.selectedCustomRadiusOption !== 0

/** Where the person chose to browse, else where they are. */
export const getBrowsingLocation = (state: RootState): LatLng | null =>
  state.productList.customLocation ?? state.geolocation.lastKnownGeolocation

export const getFeedTypeSettings = (state: RootState, feedType: ListType): FeedTypeSettings =>
  state.productList.sortOrderByFeedType[feedType]

export const getFetchState = (
  state: RootState,
  { feedType, instanceKey }: FeedInstance,
): ProductListFetchState | undefined => state.productList.fetchStateByFeedType[feedType][instanceKey]

export function getOverallEmpty(state: RootState, feedType: ListType, instanceKey: string): boolean {
  const list = getFetchState(state, { feedType, instanceKey })
  return list !== undefined && getOverallEndReached(list) && hasNoItems(list)
}

export const getGeoRadiusType = (state: RootState, feedType: ListType): GeoRadiusType =>
  getFeedTypeSettings(state, feedType).geoRadiusType

export const getSelectedCategoryKeysForFeed = (state: RootState, feedType: ListType): readonly string[] =>
  getFeedTypeSettings(state, feedType).categoryKeys

export const getSortOrderForFeed: (state: RootState, feedType: ListType) => readonly SortOrder[] =
  createSelector(
    (state: RootState, feedType: ListType) => getFeedTypeSettings(state, feedType).sortOrder,
    (state: RootState) => isPersonalizedFeedEnabled(state),
    (sortOrder, isEnabled) => sortOrder.filter((name) => isEnabled || name !== SORTING_PERSONALIZED),
  )

/** A feed that is sorted by distance is shown as a near one, whatever its setting. */
export const getShownGeoRadiusType = (state: RootState, feedType: ListType): GeoRadiusType =>
  getSortOrderForFeed(state, feedType)[0] === SORTING_NEAREST
    ? GEO_RADIUS_TYPE_NEAR
    : getGeoRadiusType(state, feedType)

/** In the order first seen. */
export function getViewableProductTypelessIdsForUpload(state: RootState, instance: FeedInstance): string[] {
  const list = getFetchState(state, instance)
  if (!list) return []
  return [...list.viewableProductTypelessIdSetOverall].filter(
    (id) => !list.viewableProductTypelessIdSetUploaded.has(id),
  )
}
