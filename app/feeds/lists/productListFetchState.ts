import type { PageInfo } from '../../../contract/listings/feeds'
import type { RecordOf } from '../../../contract/records'
import { type LatLng, type TypedId, typeless } from '../../../contract/values'
import { calculateDistanceInMeter } from '../../i18n/distance'
import { formatDistanceToHumanWalkingTime } from '../../i18n/walkingTime'
import type { GeoRadiusType } from '../../store/vocabulary/geoConstants'
import type { ListFilter } from './feedSettings'

export interface IndexPath {
  section: number
  item: number
}

/** What a refresh starts over with. */
interface Sections {
  /** The section that the next page fills. */
  currentSection: number
  fetchedBySection: readonly boolean[]
  endReachedBySection: readonly boolean[]
  /** Typed ids. A boosted listing may stand twice: where it was placed and where it belongs. */
  itemIdsBySection: readonly (readonly TypedId<'product'>[])[]
  promotedProductsIndexBySection: readonly (readonly boolean[])[]
  /** Minutes on foot to the first listing of each row. */
  walkingTimeInMinsByRow: readonly number[]
  viewableProductTypelessIdSetOverall: ReadonlySet<string>
  viewableProductTypelessIdSetUploaded: ReadonlySet<string>
}

export interface ProductListFetchState extends Sections {
  numberOfSections: number
  numberOfColumns: number
  /** The listings came from the server, not from the device's cache. */
  isFresh: boolean
  /** The list is refreshed when it next shows. A reply does not end this: it may be older than the reason. */
  isStale: boolean
  /** What narrowed the last request. */
  productInfo?: ListFilter
  refreshedAt: Date | null
  scrollOffsetY: number
  /** Only the reply to this request is applied. */
  requestId: number | null
  isFetching: boolean
  isRefreshing: boolean
  /** What the last request was for, when it failed. */
  failed: 'refresh' | 'nextPage' | null
  pageInfo: PageInfo
  shouldUseGlobalFeed: boolean
}

export interface Page {
  /** Set when the page starts the list over. */
  refreshedAt: Date | null
  products: readonly RecordOf<'product'>[]
  isFresh: boolean
  pageInfo?: PageInfo
  promotedProductsPosition?: readonly number[]
  lastKnownGeolocation: LatLng | null
}

/** Stands for the walking time of a row that starts with a boosted listing, or whose place is unknown. */
export const NO_WALKING_TIME = -1

export const createNewPageInfo = (): PageInfo => ({ has_next_page: true, cursor: null })

/** A far feed never fills its second section, which therefore counts as done from the start. */
function newSections(numberOfSections: number, geoRadiusType?: GeoRadiusType): Sections {
  const done = Array.from(
    { length: numberOfSections },
    (_, section) => section > 0 && geoRadiusType === 'far',
  )
  return {
    currentSection: 0,
    fetchedBySection: done,
    endReachedBySection: done,
    itemIdsBySection: done.map(() => []),
    promotedProductsIndexBySection: done.map(() => []),
    walkingTimeInMinsByRow: [],
    viewableProductTypelessIdSetOverall: new Set(),
    viewableProductTypelessIdSetUploaded: new Set(),
  }
}

export const newFetchState = (numberOfSections: number, numberOfColumns: number): ProductListFetchState => ({
  ...newSections(numberOfSections),
  numberOfSections,
  numberOfColumns,
  isFresh: false,
  isStale: true,
  refreshedAt: null,
  scrollOffsetY: 0,
  requestId: null,
  isFetching: false,
  isRefreshing: false,
  failed: null,
  pageInfo: createNewPageInfo(),
  shouldUseGlobalFeed: false,
})

/** What a screen sees of a list before its first fetch. */
export const DUMMY_FETCH_STATE = newFetchState(1, 2)

/** The list as before its first fetch. It ignores a request under way; what was seen of it is still to be reported. */
export const emptied = (list: ProductListFetchState): ProductListFetchState => ({
  ...newFetchState(list.numberOfSections, list.numberOfColumns),
  shouldUseGlobalFeed: list.shouldUseGlobalFeed,
  viewableProductTypelessIdSetOverall: list.viewableProductTypelessIdSetOverall,
  viewableProductTypelessIdSetUploaded: list.viewableProductTypelessIdSetUploaded,
})

export const REQUEST_ENDED = { isFetching: false, isRefreshing: false } as const

function walkingTimesByRow(page: Page, numberOfColumns: number): number[] {
  return page.products.flatMap((product, position) => {
    if (position % numberOfColumns !== 0) return []
    if (page.promotedProductsPosition?.includes(position)) return NO_WALKING_TIME
    const metres =
      product.$transient?.distance || calculateDistanceInMeter(page.lastKnownGeolocation, product.geo)
    return Number.isNaN(metres) ? NO_WALKING_TIME : formatDistanceToHumanWalkingTime(metres)
  })
}

export function mergePage(
  before: ProductListFetchState,
  page: Page,
  geoRadiusType: GeoRadiusType,
): ProductListFetchState {
  const { refreshedAt, products, isFresh, pageInfo = before.pageInfo, promotedProductsPosition = [] } = page
  const list = refreshedAt
    ? { ...before, ...newSections(before.numberOfSections, geoRadiusType), refreshedAt }
    : before
  const filled = list.currentSection
  const inFilled = <Value>(bySection: readonly Value[], change: (value: Value) => Value) =>
    bySection.map((value, section) => (section === filled ? change(value) : value))
  const hasEnded = !pageInfo.has_next_page
  return {
    ...list,
    ...REQUEST_ENDED,
    isFresh,
    pageInfo,
    currentSection: hasEnded ? Math.min(filled + 1, list.numberOfSections - 1) : filled,
    // An empty cache does not say that the list is empty.
    fetchedBySection: inFilled(list.fetchedBySection, (fetched) => fetched || isFresh || products.length > 0),
    endReachedBySection: inFilled(list.endReachedBySection, () => hasEnded),
    itemIdsBySection: inFilled(list.itemIdsBySection, (ids) => [...ids, ...products.map(({ id }) => id)]),
    promotedProductsIndexBySection: inFilled(list.promotedProductsIndexBySection, (flags) => [
      ...flags,
      ...products.map((_, position) => promotedProductsPosition.includes(position)),
    ]),
    walkingTimeInMinsByRow: [
      ...list.walkingTimeInMinsByRow,
      ...walkingTimesByRow(page, list.numberOfColumns),
    ],
  }
}

/** A boosted listing was put there by the server, so seeing it does not count as a glance. */
export function withViewable(
  list: ProductListFetchState,
  paths: readonly IndexPath[],
): ProductListFetchState {
  const seen = list.viewableProductTypelessIdSetOverall
  const added = paths.flatMap(({ section, item }) => {
    const id = typeless(list.itemIdsBySection[section]?.[item])
    return id && !seen.has(id) && !list.promotedProductsIndexBySection[section]?.[item] ? id : []
  })
  if (added.length === 0) return list
  return { ...list, viewableProductTypelessIdSetOverall: new Set([...seen, ...added]) }
}

export const getEndReachedOfSection = (list: ProductListFetchState, section: number): boolean =>
  list.endReachedBySection[section] ?? false

export const getOverallEndReached = (list: ProductListFetchState | undefined): boolean =>
  list !== undefined &&
  list.currentSection === list.numberOfSections - 1 &&
  getEndReachedOfSection(list, list.currentSection)

export const countItems = (list: ProductListFetchState, section: number): number =>
  list.itemIdsBySection[section]?.length ?? 0

export const hasNoItems = (list: ProductListFetchState): boolean =>
  list.itemIdsBySection.every((ids) => ids.length === 0)
