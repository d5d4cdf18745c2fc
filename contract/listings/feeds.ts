import type { RecordOf } from '../records'
import type { LatLng, NoReply, TypedId } from '../values'

export type FeedOrder =
  | 'recently-added'
  | 'nearest'
  | 'lowest-price'
  | 'highest-price'
  | 'recently-liked'
  | 'most-liked'
  | 'recently-chatted'
  | 'most-chatted'
  | 'recently-viewed'
  | 'personalized'
  | 'relevance'

export const GEO_RADIUS_TYPES = ['near', 'far'] as const
export type GeoRadiusType = (typeof GEO_RADIUS_TYPES)[number]

/** The cursor is opaque to the app; null asks for the first page. */
export type PageInfo = { has_next_page: boolean; cursor: string | null }

type PageRequest = {
  geo_location: LatLng
  /** Metres; wins over `geo_radius_type`. */
  custom_radius?: number
  geo_radius_type?: GeoRadiusType
  country_code?: string
  section?: number
  /** Kept exactly, boosted listings included: the app sizes its pages to fill rows. */
  limit: number
  /** The first is the one selected. */
  sort_order?: readonly FeedOrder[]
  page_info?: PageInfo
  /** Listings that were on screen since the last report; each counts as a glance. */
  productlist_view_product_ids?: readonly string[]
}

export type FeedRequest = PageRequest & {
  tolvane_user_typed_id?: TypedId<'tolvane_user'>
  group_typed_id?: TypedId<'group'>
  keyword?: string
  include_sold?: boolean
  number_of_columns?: number
  enable_glance_view_contribution?: boolean
  is_refresh?: boolean
  /** Fills a short page from beyond the radius. */
  should_use_global_feed?: boolean
  /** Empty means all. */
  category_keys?: readonly string[]
}

export type SearchRequest = PageRequest & {
  offset?: number
  keywords: readonly string[]
  category_ids: readonly string[]
  /** A listing in one of these is found too, even if it matches no keyword. */
  optional_category_ids: readonly string[]
  excluded_product_ids: readonly string[]
  currency?: string
  start_price: number | null
  end_price: number | null
}

export type FeedReply = {
  /** Each with `owner`, `category` and `distance` included. */
  records: RecordOf<'product'>[]
  page_info: PageInfo
  /** The indexes of the boosted listings placed into this page. */
  extra_records_position: number[]
  /** Whether the caller likes a listing, under its typeless and its typed id. */
  product_like_map?: Record<string, boolean>
  product_promotion_records?: RecordOf<'product_promotion'>[]
  /** One of the caller's listings that could be boosted. */
  boost_preview_product?: RecordOf<'product'>
  /** People in a listing's teams, its owner included, by typed id; no entry without a team. */
  product_team_member_count_map?: Record<string, number>
}

export type FeedFunctionName =
  | 'tolvane:queryProductsNearby'
  | 'tolvane:queryNewProducts'
  | 'tolvane:queryPersonalizedProducts'
  | 'tolvane:queryProductsOfUser'
  | 'tolvane:queryProductsFree'
  | 'tolvane:queryProductsWithLikes'
  | 'tolvane:queryProductsWithChats'
  | 'tolvane:queryProductsLiked'
  | 'tolvane:queryProductsFollowing'
  | 'tolvane:queryProductsOfGroup_v2'
  | 'tolvane:queryAddToGroupProducts'
  | 'tolvane:queryMyListingsInGroup'
  | 'tolvane:queryViewedProducts'
  | 'tolvane:queryProductsWithTeam'
  | 'tolvane:mutual_aid:query_nearby_mutual_aids'

export type TrendingSearch = { raw_search_phrase: string; doc_count: number }

type TrendingSearches = (around: LatLng, limit: number, offset: number) => { ok: TrendingSearch[] }

export interface FeedFunctions extends Record<FeedFunctionName, (request: FeedRequest) => FeedReply> {
  'tolvane:searchProducts': (request: SearchRequest) => FeedReply
  'tolvane:storeProductListView': (request: { productlist_view_product_ids: readonly string[] }) => NoReply
  'tolvane:esAuthGetTrendingSearchesPaginated': TrendingSearches
  /** The same without an account. */
  'tolvane:esGetTrendingSearchesPaginated': TrendingSearches
}
