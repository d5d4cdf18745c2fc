import type { LatLng } from '../../../contract/values'
import type { ProductInfo } from '../../data/functions/feedFunctions'
import type { FEED_TYPE_CATEGORY, FeedType } from '../../store/vocabulary/feedTypes'
import type { GeoRadiusType } from '../../store/vocabulary/geoConstants'
import {
  SORTING_HIGHEST_PRICE,
  SORTING_LOWEST_PRICE,
  SORTING_MOST_CHATTED,
  SORTING_MOST_LIKED,
  SORTING_NEAREST,
  SORTING_PERSONALIZED,
  SORTING_RECENTLY_ADDED,
  SORTING_RECENTLY_CHATTED,
  SORTING_RECENTLY_LIKED,
  SORTING_RECENTLY_VIEWED,
  SORTING_RELEVANCE,
  type SortOrder,
} from '../../store/vocabulary/sortOrders'

/** "category" names a tab only: it has no list. */
export type ListType = Exclude<FeedType, typeof FEED_TYPE_CATEGORY>

/** One list of listings. The key is "default" for a home feed, else the typed id of what the list is about. */
export interface FeedInstance {
  feedType: ListType
  instanceKey: string
}

export const DEFAULT_INSTANCE = 'default'

/** What narrows a list. A place or radius (in metres) given here wins over where the person browses. */
export type ListFilter = Omit<ProductInfo, 'circle' | 'customRadius'> & {
  location?: LatLng | null
  radius?: number | null
}

export interface PageRequest extends FeedInstance {
  /** Tells the lists of one feed type apart on the device; without it nothing is kept there. */
  cacheKey?: string | null
  productInfo?: ListFilter
  limit: number
  numberOfColumns: number
  /** The first page again, not the next. */
  refresh: boolean
  /** Drops the listings in the store as the refresh begins. They do not come back should it fail. */
  replace?: boolean
  /** Overtakes a refresh that is under way. */
  refreshNoMatterWhat?: boolean
  sortOrder: readonly SortOrder[]
  categoryKeys: readonly string[]
}

export interface FeedTypeSettings {
  /** A near feed pages through walking distance (section 0), then beyond; a far feed is all in section 0. */
  geoRadiusType: GeoRadiusType
  /** The first is the one selected. */
  sortOrder: readonly SortOrder[]
  supportCustomLocation: boolean
  supportCategory: boolean
  categoryKeys: readonly string[]
  numberOfSections: 1 | 2
}

function settings(
  numberOfSections: 1 | 2,
  sortOrder: readonly SortOrder[],
  ...traits: ('location' | 'category' | 'near')[]
): FeedTypeSettings {
  return {
    geoRadiusType: traits.includes('near') ? 'near' : 'far',
    sortOrder,
    supportCustomLocation: traits.includes('location'),
    supportCategory: traits.includes('category'),
    categoryKeys: [],
    numberOfSections,
  }
}

const BY_PRICE = [SORTING_LOWEST_PRICE, SORTING_HIGHEST_PRICE] as const
const USUAL = [SORTING_RECENTLY_ADDED, SORTING_NEAREST, ...BY_PRICE] as const
const LIKED = [SORTING_RECENTLY_LIKED, SORTING_NEAREST, SORTING_RECENTLY_ADDED, ...BY_PRICE] as const
const RELATED = [SORTING_RECENTLY_ADDED, SORTING_NEAREST, SORTING_RELEVANCE, SORTING_MOST_LIKED] as const
const MOST_LIKED = [SORTING_MOST_LIKED, SORTING_RECENTLY_LIKED, SORTING_NEAREST, ...BY_PRICE] as const
const MOST_CHATTED = [SORTING_MOST_CHATTED, SORTING_RECENTLY_CHATTED, SORTING_NEAREST, ...BY_PRICE] as const

export const FEED_SETTINGS: Readonly<Record<ListType, FeedTypeSettings>> = {
  'mutual-aids': settings(1, [SORTING_NEAREST], 'near'),
  all: settings(2, USUAL, 'location', 'category'),
  new: settings(2, USUAL, 'location', 'category'),
  personalized: settings(2, [SORTING_PERSONALIZED], 'category'),
  profile: settings(1, USUAL),
  group: settings(2, USUAL, 'category'),
  'group-add-items': settings(1, [SORTING_RECENTLY_ADDED], 'category'),
  'group-my-listings': settings(1, [SORTING_RECENTLY_ADDED], 'category'),
  search: settings(2, USUAL),
  vehicles: settings(2, USUAL, 'location', 'category'),
  properties: settings(2, USUAL, 'location', 'category'),
  jobs: settings(2, USUAL, 'location', 'category'),
  related: settings(2, RELATED, 'category'),
  likes: settings(1, LIKED, 'category'),
  'my-likes': settings(1, LIKED, 'category'),
  friend: settings(2, USUAL, 'category'),
  free: settings(2, [SORTING_RECENTLY_ADDED, SORTING_NEAREST], 'location', 'category'),
  'trending-likes': settings(2, MOST_LIKED, 'location', 'category'),
  'trending-chats': settings(2, MOST_CHATTED, 'location', 'category'),
  'recently-viewed': settings(1, [SORTING_RECENTLY_VIEWED, ...USUAL], 'category'),
  'with-team': settings(2, [SORTING_RECENTLY_ADDED], 'category'),
}
