import { z } from 'zod'
import { type FeedFunctionName, type FeedFunctions, GEO_RADIUS_TYPES } from '../../contract/listings/feeds'
import type { LatLng } from '../../contract/values'
import type { Call } from '../api/call'
import type { Queries } from '../database/database'
import { feedPage } from '../feeds/feedPage'
import { type Asked, FEEDS, type Feed, SEARCH } from '../feeds/feeds'
import { FEED_ORDERS } from '../feeds/orders'
import { countSearch, trendingSearches } from '../feeds/trendingSearches'
import { noteGlances } from '../listings/views'
import { id, lastOf, offset, point, text } from './checks'
import type { Family } from './family'

const limit = z.preprocess((asked) => Math.min(Number(asked), 100), z.int().min(1))
const seenIds = lastOf(id, 300)
const someIds = z.array(id).max(1000)

const pageRequest = z.object({
  geo_location: point,
  custom_radius: z.number().min(0).optional(),
  geo_radius_type: z.enum(GEO_RADIUS_TYPES).optional(),
  country_code: text(10).optional(),
  section: z.int().min(0).max(1).optional(),
  limit,
  sort_order: z.array(z.enum(FEED_ORDERS)).max(FEED_ORDERS.length).optional(),
  page_info: z.object({ has_next_page: z.boolean(), cursor: text(20_000).nullable() }).optional(),
  productlist_view_product_ids: seenIds.optional(),
})

const feedRequest = pageRequest.extend({
  tolvane_user_typed_id: id.optional(),
  group_typed_id: id.optional(),
  keyword: text(500).optional(),
  include_sold: z.boolean().optional(),
  number_of_columns: z.number().optional(),
  enable_glance_view_contribution: z.boolean().optional(),
  is_refresh: z.boolean().optional(),
  should_use_global_feed: z.boolean().optional(),
  category_keys: z.array(text(100)).max(100).optional(),
})

const searchRequest = pageRequest.extend({
  offset: offset.max(1000).optional(),
  keywords: z.array(text(500)).max(50),
  category_ids: someIds,
  optional_category_ids: someIds,
  excluded_product_ids: someIds,
  currency: text(10).optional(),
  start_price: z.number().nullable(),
  end_price: z.number().nullable(),
})

const feedFunction = (name: string, feed: Feed): Family<FeedFunctions>[FeedFunctionName] => ({
  access: feed.needsAccount ? 'account' : 'token',
  repeatable: true,
  args: [feedRequest],
  run: (call: Call, request: Asked) => feedPage(call, name, feed, request),
})

const listingFeeds = Object.fromEntries(
  Object.entries(FEEDS).map(([name, feed]) => [name, feedFunction(name, feed)]),
) as Pick<Family<FeedFunctions>, FeedFunctionName>

const trending = (
  access: 'open' | 'token',
): Family<FeedFunctions>['tolvane:esGetTrendingSearchesPaginated'] => ({
  access,
  args: [point, limit, offset],
  run: async (call: Queries, ...page: [LatLng, number, number]) => ({
    ok: await trendingSearches(call, ...page),
  }),
})

export const feedFunctions: Family<FeedFunctions> = {
  ...listingFeeds,

  'tolvane:searchProducts': {
    access: 'token',
    repeatable: true,
    args: [searchRequest],
    run(call, request) {
      countSearch(call, request)
      return feedPage(call, 'search', SEARCH, request)
    },
  },

  'tolvane:storeProductListView': {
    access: 'token',
    args: [z.object({ productlist_view_product_ids: seenIds })],
    run: (call, request) => noteGlances(call, request.productlist_view_product_ids),
  },

  'tolvane:esAuthGetTrendingSearchesPaginated': trending('token'),
  'tolvane:esGetTrendingSearchesPaginated': trending('open'),
}
