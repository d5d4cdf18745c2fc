import { STATUS_ACTIVE } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import type { LatLng } from '../../contract/values'
import { isSameLocation } from '../../device/places/geo'
import { getBrowsingLocation } from '../feeds/lists/productListState'
import { NavigationTypes, type Place } from '../navigation/navigation'
import { fulfilled, type Signal } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { getLastKnownGeolocation } from '../store/appLevel/geolocation'
import { createSlice } from '../store/createSlice'
import type { RootState } from '../store/currentStore'
import { EMPTY_ARRAY } from '../store/entities/empties'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'

export interface SearchCriteria {
  /** At most one. */
  searchKeywords: readonly string[]
  categories?: readonly RecordOf<'category'>[]
  startPrice?: number | null
  endPrice?: number | null
  /** Without a location or a radius those of the feed apply. */
  location?: LatLng
  /** Metres. 0 lifts that of the feed. */
  radius?: number
  currency?: string
  product_status: number
  /** The words stood in a link, and may be anybody's. */
  isFromLink?: boolean
}

export interface SearchState {
  productInfo: SearchCriteria
  /** Where going back leads, and what was being searched for there. Null when the tab itself was chosen. */
  openedFrom: { place: Place; search: SearchState } | null
}

/** What is not given stays as it is. */
export interface SearchChange
  extends Pick<SearchCriteria, 'categories' | 'startPrice' | 'endPrice' | 'location' | 'isFromLink'> {
  /** The empty text removes the keyword. */
  searchKeyword?: string | null
  radius?: number | null
}

declare module '../store/action' {
  interface Actions {
    [ActionTypes.SEARCH]: { payload: SearchChange }
    [ActionTypes.CLEAR_SEARCH]: Signal
    [ActionTypes.OPEN_SEARCH]: { payload: NonNullable<SearchState['openedFrom']> }
    [ActionTypes.LEAVE_SEARCH]: Signal
    [ActionTypes.CLEAR_PRICES]: Signal
    [ActionTypes.CLEAR_PLACE]: { payload: Pick<SearchCriteria, 'location' | 'radius'> }
    [ActionTypes.DESELECT_CATEGORY]: { payload: { categoryKey: string } }
  }
}

const initialState: SearchState = {
  productInfo: { searchKeywords: EMPTY_ARRAY, product_status: STATUS_ACTIVE },
  openedFrom: null,
}

const changed = (state: SearchState, changes: Partial<SearchCriteria>): SearchState => ({
  ...state,
  productInfo: { ...state.productInfo, ...changes },
})

function merge(state: SearchState, { searchKeyword, radius, ...plain }: SearchChange): SearchState {
  const changes: Partial<SearchCriteria> = Object.fromEntries(
    Object.entries(plain).filter(([, value]) => value !== undefined),
  )
  if (searchKeyword) Object.assign(changes, { searchKeywords: [searchKeyword], isFromLink: plain.isFromLink })
  else if (searchKeyword === '' && state.productInfo.searchKeywords.length > 0)
    changes.searchKeywords = EMPTY_ARRAY
  if (typeof radius === 'number') changes.radius = radius
  return Object.keys(changes).length > 0 ? changed(state, changes) : state
}

/** What is being searched for. */
export const search = createSlice(initialState, {
  [ActionTypes.SEARCH]: merge,
  [ActionTypes.CLEAR_SEARCH]: ({ openedFrom }) => ({ ...initialState, openedFrom }),
  [ActionTypes.OPEN_SEARCH]: (state, openedFrom) => ({ ...state, openedFrom }),
  [ActionTypes.LEAVE_SEARCH]: ({ openedFrom }) => openedFrom?.search ?? initialState,
  [NavigationTypes.CHANGE_TAB]: (state, { tab }) =>
    tab === PAGE_NAMES.SEARCH_PRODUCT_PAGE ? state : { ...state, openedFrom: null },
  [ActionTypes.CLEAR_PRICES]: (state) => changed(state, { startPrice: undefined, endPrice: undefined }),
  [ActionTypes.CLEAR_PLACE]: (state, place) =>
    changed(state, { location: undefined, radius: undefined, ...place }),
  [ActionTypes.DESELECT_CATEGORY]: (state, { categoryKey }) => {
    const categories = state.productInfo.categories?.filter(({ key }) => key !== categoryKey)
    return categories ? changed(state, { categories }) : state
  },
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})

/** Where the search looks, be it the place of the feeds, and whether that leaves out things around the device. */
export function getSearchPlace(state: RootState) {
  const { location = getBrowsingLocation(state), radius = state.productList.customRadiusInMeter } =
    state.search.productInfo
  const isElsewhere = location !== null && !isSameLocation(location, getLastKnownGeolocation(state))
  return { location, radius, isLimited: isElsewhere || Boolean(radius) }
}

export const keywordOf = ({ searchKeywords }: SearchCriteria) => searchKeywords[0] ?? ''

export const hasCategoryFilter = ({ categories = [] }: SearchCriteria) => categories.length > 0

export const hasPriceFilter = ({ startPrice, endPrice }: SearchCriteria) =>
  typeof startPrice === 'number' || typeof endPrice === 'number'

/** Whether a search says what is wanted, and not only where. */
export const hasSubject = (criteria: SearchCriteria) =>
  keywordOf(criteria) !== '' || hasCategoryFilter(criteria) || hasPriceFilter(criteria)

/** Whether there is something to show results for. A radius alone is not enough. */
export const validateCurrentSearch = (criteria: SearchCriteria) =>
  hasSubject(criteria) || Boolean(criteria.location)

/** The same text for searches that ask the same. */
export function searchKeyOf(criteria: SearchCriteria): string {
  const { categories = [], startPrice, endPrice, location, radius } = criteria
  const keys = categories.map(({ key }) => key)
  return JSON.stringify([
    keywordOf(criteria),
    keys,
    startPrice,
    endPrice,
    location?.lat,
    location?.lng,
    radius,
  ])
}
