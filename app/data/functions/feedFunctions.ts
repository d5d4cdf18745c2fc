import type {
  FeedFunctionName,
  FeedOrder,
  FeedReply,
  GeoRadiusType,
  PageInfo,
} from '../../../contract/listings/feeds'
import type { RecordOf } from '../../../contract/records'
import { type LatLng, type TypedId, toLatLng } from '../../../contract/values'
import type { Paging } from '../../../contract/wire/arguments'
import { isSameLocation } from '../../../device/places/geo'
import type { AsyncThunk } from '../../store/action'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { fetchDetailedLocation } from '../appLevel/geolocationAction'
import { numberOrNull } from '../records/coercion'
import { quietly } from './functionWrappers'

type Category = RecordOf<'category'>

/** What a feed shows. */
export interface ProductInfo {
  /** The centre. */
  circle: { latitude: number; longitude: number }
  /** Metres. */
  customRadius?: number | null
  ownerTypedId?: TypedId<'tolvane_user'> | null
  groupTypedId?: TypedId<'group'> | null
  searchKeyword?: string | null

  // Read by the search alone.
  searchKeywords?: readonly string[] | null
  categories?: readonly Category[] | null
  category?: Category | null
  optionalCatgories?: readonly Category[] | null
  optionalCatgory?: Category | null
  excludedProductTypelessIds?: readonly string[] | null
  currency?: string
  startPrice?: number | null
  endPrice?: number | null
}

export interface ProductPageQuery {
  productInfo: ProductInfo
  limit: number
  section?: number
  sortOrder?: readonly FeedOrder[]
  pageInfo?: PageInfo
  geoRadiusType?: GeoRadiusType
  viewableProductTypelessIds?: readonly string[]
  /** Read by the search alone, which ignores the members below. */
  offset?: number
  includeSold?: boolean
  numberOfColumns?: number
  enableGlanceViewContribution?: boolean
  isRefresh?: boolean
  shouldUseGlobalFeed?: boolean
  categoryKeys?: readonly string[]
}

export type ProductPage = ReturnType<typeof parseProductQueryResponse>

const parseProductQueryResponse = (reply: FeedReply) => ({
  products: reply.records,
  pageInfo: reply.page_info,
  promotedProductsPosition: reply.extra_records_position,
  productLikeMap: reply.product_like_map ?? {},
  productPromotionRecords: reply.product_promotion_records ?? [],
  boostPreviewProduct: reply.boost_preview_product ?? null,
  productTeamMemberCountMap: reply.product_team_member_count_map,
})

const findCountry =
  (centre: LatLng): AsyncThunk<string | undefined> =>
  async (dispatch, getState) => {
    const { countryCodeByGPS } = getState().app
    const here = getLastKnownGeolocation(getState())
    if (countryCodeByGPS && here && isSameLocation(centre, here)) return countryCodeByGPS
    return (await dispatch(fetchDetailedLocation(centre))).countryCode || undefined
  }

/** The part of a request that the feeds and the search have in common. */
const pageRequest = (query: ProductPageQuery, countryCode?: string) => ({
  geo_location: toLatLng(query.productInfo.circle),
  custom_radius: query.productInfo.customRadius || undefined,
  geo_radius_type: query.geoRadiusType,
  country_code: countryCode,
  section: query.section,
  limit: query.limit,
  sort_order: query.sortOrder,
  page_info: query.pageInfo,
  productlist_view_product_ids: query.viewableProductTypelessIds,
})

const fetchingPage =
  (ask: (query: ProductPageQuery, request: ReturnType<typeof pageRequest>) => AsyncThunk<FeedReply>) =>
  (query: ProductPageQuery): AsyncThunk<ProductPage> =>
  async (dispatch) => {
    const countryCode = await dispatch(findCountry(toLatLng(query.productInfo.circle)))
    return parseProductQueryResponse(await dispatch(ask(query, pageRequest(query, countryCode))))
  }

const queryProductsLambda = (name: FeedFunctionName) =>
  fetchingPage(({ productInfo, ...query }, request) =>
    quietly(name)({
      ...request,
      tolvane_user_typed_id: productInfo.ownerTypedId || undefined,
      group_typed_id: productInfo.groupTypedId || undefined,
      keyword: productInfo.searchKeyword || undefined,
      include_sold: query.includeSold,
      number_of_columns: query.numberOfColumns,
      enable_glance_view_contribution: query.enableGlanceViewContribution,
      is_refresh: query.isRefresh,
      should_use_global_feed: query.shouldUseGlobalFeed,
      category_keys: query.categoryKeys,
    }),
  )

export const productQueryNewImpl = queryProductsLambda('tolvane:queryNewProducts')
export const productQueryNearbyImpl = queryProductsLambda('tolvane:queryProductsNearby')
export const productQueryPersonalizedImpl = queryProductsLambda('tolvane:queryPersonalizedProducts')
export const productQueryUserImpl = queryProductsLambda('tolvane:queryProductsOfUser')
export const productQueryFreeImpl = queryProductsLambda('tolvane:queryProductsFree')
export const productQueryTrendingLikesImpl = queryProductsLambda('tolvane:queryProductsWithLikes')
export const productQueryTrendingChatsImpl = queryProductsLambda('tolvane:queryProductsWithChats')
export const productQueryLikedItemsImpl = queryProductsLambda('tolvane:queryProductsLiked')
export const productQueryFriendsImpl = queryProductsLambda('tolvane:queryProductsFollowing')
export const productQueryGroupImpl = queryProductsLambda('tolvane:queryProductsOfGroup_v2')
export const productQueryAddToGroupProductsImpl = queryProductsLambda('tolvane:queryAddToGroupProducts')
export const productQueryMyListingsInGroupProductsImpl = queryProductsLambda('tolvane:queryMyListingsInGroup')
export const productQueryViewedProductsImpl = queryProductsLambda('tolvane:queryViewedProducts')
export const productQueryWithTeamImpl = queryProductsLambda('tolvane:queryProductsWithTeam')
export const mutualAidsQueryNearby = queryProductsLambda('tolvane:mutual_aid:query_nearby_mutual_aids')

const categoryIds = (several?: readonly Category[] | null, one?: Category | null) =>
  [...(several ?? []), ...(one ? [one] : [])].map((category) => category._id)

export const productQueryElasticsearchImpl = fetchingPage(({ productInfo, offset }, request) =>
  quietly('tolvane:searchProducts')({
    ...request,
    offset,
    keywords: productInfo.searchKeywords ?? [],
    category_ids: categoryIds(productInfo.categories, productInfo.category),
    optional_category_ids: categoryIds(productInfo.optionalCatgories, productInfo.optionalCatgory),
    excluded_product_ids: productInfo.excludedProductTypelessIds ?? [],
    currency: productInfo.currency,
    start_price: numberOrNull(productInfo.startPrice),
    end_price: numberOrNull(productInfo.endPrice),
  }),
)

export const storeProductListView = (productIds: readonly string[]) =>
  quietly('tolvane:storeProductListView')({ productlist_view_product_ids: productIds })

const trendingSearches =
  (name: 'tolvane:esAuthGetTrendingSearchesPaginated' | 'tolvane:esGetTrendingSearchesPaginated') =>
  ({ geo, limit, offset }: Paging & { geo: LatLng }) =>
    quietly(name)(geo, limit, offset)

export const esAuthGetTrendingSearchesPaginated = trendingSearches(
  'tolvane:esAuthGetTrendingSearchesPaginated',
)
export const esGetTrendingSearchesPaginated = trendingSearches('tolvane:esGetTrendingSearchesPaginated')
