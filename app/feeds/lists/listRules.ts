import type { LatLng } from '../../../contract/values'
import { deviceInfo } from '../../../device/phone/platform'
import { isSameLocation } from '../../../device/places/geo'
import type { RootState } from '../../store/currentStore'
import { sameValue } from '../../store/entities/sameValue'
import { INITIAL_NUM_OF_PRODUCTS_FETCHING } from '../../store/vocabulary/limits'
import type { SortOrder } from '../../store/vocabulary/sortOrders'
import type { ListFilter, ListType } from './feedSettings'
import type { ProductListFetchState } from './productListFetchState'

export const getColumnCount = ({ device }: RootState) =>
  deviceInfo.isIPad ? (device.isLandscape ? 4 : 3) : 2

/** A page that completes the last row, given how many cells stand before it. */
export const pageSizeAfter = (cells: number, columns: number): number =>
  Math.max(1, INITIAL_NUM_OF_PRODUCTS_FETCHING - ((cells + INITIAL_NUM_OF_PRODUCTS_FETCHING) % columns))

/** How far a reader may have walked before a list follows them: a few minutes on foot. */
const NEIGHBOURHOOD_METRES = 300

export type Reload = 'replace' | 'refresh' | null

/** These change with every search, like or view, so what the store holds of them is not trusted. */
const ALWAYS_FETCHED: readonly ListType[] = ['search', 'likes', 'my-likes', 'recently-viewed']

type Stored = Pick<ProductListFetchState, 'isStale' | 'refreshedAt' | 'productInfo'>

/** Whether the store has listings for this filter, which may be old. An emptied list has none. */
const isAnswered = (productInfo: ListFilter | undefined, list: Stored) =>
  sameValue(productInfo, list.productInfo) && !(list.isStale && !list.refreshedAt)

/** What a list does about the listings that the store holds when it comes on screen; see `reloadFor`. */
export function reloadAtMount(
  { feedType, productInfo }: { feedType: ListType; productInfo?: ListFilter },
  list: ProductListFetchState,
): Reload {
  if (ALWAYS_FETCHED.includes(feedType) || !isAnswered(productInfo, list)) return 'replace'
  return list.isFresh && !list.isStale && list.failed !== 'refresh' ? null : 'refresh'
}

/** What decides whether a list on screen must start over. */
export interface ListCircumstances {
  canFetchProducts?: boolean
  navigationIsActive: boolean
  productInfo?: ListFilter
  sortOrder: readonly SortOrder[]
  categoryKeys: readonly string[]
  geoRadiusType: string
  myId: string | null
  /** Null until they are loaded. */
  blockedUsers: readonly string[] | null
  lastKnownGeolocation: LatLng | null
  isConnected: boolean
  fetchState: Stored & Pick<ProductListFetchState, 'failed'>
}

export const mayFetch = (list: ListCircumstances): boolean =>
  list.navigationIsActive && list.canFetchProducts !== false

/**
 * "replace": the listings on show answer another question, so they go at once. "refresh": they stay until the
 * new ones come. A list does not shift under a walking person, but follows them to another part of the town.
 */
export function reloadFor(before: ListCircumstances, now: ListCircumstances): Reload {
  const differs = (name: keyof ListCircumstances) => !sameValue(before[name], now[name])
  const isDue = (list: ListCircumstances) => mayFetch(list) && list.fetchState.isStale
  const question = ['sortOrder', 'categoryKeys', 'productInfo', 'geoRadiusType', 'myId'] as const
  const turnsStale = isDue(now) && !isDue(before)
  if (question.some(differs) || (turnsStale && !isAnswered(now.productInfo, now.fetchState))) return 'replace'

  const [from, to] = [before.lastKnownGeolocation, now.lastKnownGeolocation]
  const reasons = [
    turnsStale,
    before.canFetchProducts === false && now.canFetchProducts !== false,
    to !== null && (from === null || !isSameLocation(from, to, NEIGHBOURHOOD_METRES)),
    now.blockedUsers !== null && !sameValue(before.blockedUsers ?? [], now.blockedUsers),
    now.isConnected && !before.isConnected && now.fetchState.failed === 'refresh',
  ]
  return reasons.includes(true) ? 'refresh' : null
}
