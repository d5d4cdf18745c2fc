import type { FeedFunctionName, FeedOrder, FeedRequest, SearchRequest } from '../../contract/listings/feeds'
import { CATEGORY_IDS } from '../../contract/listings/listingRecords'
import { reference } from '../../contract/values'
import type { Call, Checked } from '../api/call'
import { allOf, joinSql, type Sql, sql } from '../database/sql'
import { malformed, notAllowed, notFound } from '../refusals'
import { mutualAidPosts } from './mutualAidPosts'
import { chatsUntil, exists, latest, likesUntil, type Order, type Reading, viewsBy } from './orders'
import { hasWords, haveWords, isOfInterest, mayHaveWords } from './words'

/** What an app asks a feed for, once checked. */
export type Asked = Checked<FeedRequest>

/** What sets one feed apart. Conditions speak of the row `listing`. */
export interface Feed<Request = Asked> {
  needsAccount?: true
  /** Rows that stand in for the listings. */
  source?: Sql
  /** Whether the radius does not apply. */
  anywhere?: true
  /** How long sold listings stay, for an app that asks for them. Without it some days, behind all that is on sale. */
  sold?: 'never' | 'for good' | 'for good behind'
  hasBoosts?: true
  /** The order when the request names none. Without it the newest come first. */
  order?: FeedOrder
  /** Orders that mean something else here. */
  orders?(request: Request, reading: Reading): Partial<Record<FeedOrder, Order>>
  where?(request: Request, reading: Reading): Sql | undefined
  /** A cheap condition on `product` that rules out most of what `where` would, and nothing else. */
  mayBelong?(request: Request): Sql | undefined
  /** Listings that come before all others, wherever they are. */
  first?(reading: Reading): Sql
  /** Refuses those who may not read the feed. */
  admit?(call: Call, request: Request): Promise<'whole' | 'first page'>
}

const personOf = (request: Asked, { readerId }: Reading) => request.tolvane_user_typed_id ?? readerId

function groupOf({ group_typed_id }: Asked): string {
  if (!group_typed_id) throw malformed('group_typed_id: Expected an id')
  return group_typed_id
}

const placesInGroup = (request: Asked) =>
  sql`group_product where group_id = ${groupOf(request)} and product_id = listing._id`

const likesOfPerson = (request: Asked, reading: Reading) =>
  sql`${likesUntil(reading.asOf)} and liked.tolvane_user = ${personOf(request, reading)}`

const isOwn = ({ readerId }: Reading) => sql`listing.owner = ${readerId}`

export const FEEDS: Record<FeedFunctionName, Feed> = {
  'tolvane:queryProductsNearby': { hasBoosts: true },
  'tolvane:queryNewProducts': { hasBoosts: true },
  'tolvane:queryPersonalizedProducts': {
    where: (request, reading) => (request.should_use_global_feed ? undefined : isOfInterest(reading)),
  },
  'tolvane:queryProductsOfUser': {
    anywhere: true,
    sold: 'for good behind',
    where: (request, reading) => sql`listing.owner = ${personOf(request, reading)}`,
  },
  'tolvane:queryProductsFree': {
    hasBoosts: true,
    where: () => sql`price = 0 and category <> ${CATEGORY_IDS.jobs}`,
  },
  'tolvane:queryProductsWithLikes': { order: 'most-liked', where: (_, { asOf }) => exists(likesUntil(asOf)) },
  'tolvane:queryProductsWithChats': {
    order: 'most-chatted',
    where: (_, { asOf }) => exists(chatsUntil(asOf)),
  },
  'tolvane:queryProductsLiked': {
    anywhere: true,
    sold: 'for good',
    order: 'recently-liked',
    orders: (request, reading) => ({
      'recently-liked': latest(sql`liked._created_at`, likesOfPerson(request, reading)),
    }),
    where: (request, reading) => exists(likesOfPerson(request, reading)),
  },
  'tolvane:queryProductsFollowing': {
    needsAccount: true,
    anywhere: true,
    where: (_, { readerId }) => sql`listing.owner in (
      select followed_id from follow join priv_user on _id = followed_id
      where follower_id = ${readerId} and fields->'hide_items_from_friends' is distinct from 'true')`,
  },
  'tolvane:queryProductsOfGroup_v2': {
    anywhere: true,
    where: (request) => allOf([exists(placesInGroup(request)), hasWords(request.keyword ?? '')]),
    async admit({ records, caller }, request) {
      const group = await records.require('group', groupOf(request))
      if (group.disabled) throw notFound()
      const membership = await records.findOne('group_tolvane_user', {
        group: reference('group', group._id),
        tolvane_user: reference('tolvane_user', caller.id),
      })
      if (!membership && !group.is_public) throw notAllowed()
      return membership ? 'whole' : 'first page'
    },
  },
  'tolvane:queryAddToGroupProducts': {
    needsAccount: true,
    anywhere: true,
    sold: 'never',
    where: (request, reading) => sql`${isOwn(reading)} and not ${exists(placesInGroup(request))}`,
  },
  'tolvane:queryMyListingsInGroup': {
    needsAccount: true,
    anywhere: true,
    sold: 'for good',
    orders: (request) => ({ 'recently-added': latest(sql`added_at`, placesInGroup(request)) }),
    where: (request, reading) => sql`${isOwn(reading)} and ${exists(placesInGroup(request))}`,
  },
  'tolvane:queryViewedProducts': {
    anywhere: true,
    sold: 'for good',
    order: 'recently-viewed',
    where: (_, reading) => exists(viewsBy(reading)),
  },
  'tolvane:queryProductsWithTeam': {
    where: () => exists(sql`product_team where product = listing._id`),
    first: ({ readerId }) =>
      exists(sql`product_team join group_tolvane_user using ("group")
        where product = listing._id and tolvane_user = ${readerId}`),
  },
  'tolvane:mutual_aid:query_nearby_mutual_aids': { source: mutualAidPosts, order: 'nearest', first: isOwn },
}

/** By how many of its answers a listing is ranked: each is looked up for every listing that is found. */
const MOST_POINTS = 10

/** The ways in which a listing can answer a search; one is enough. */
const matchesOf = ({ keywords, optional_category_ids: optional }: Checked<SearchRequest>) => [
  ...haveWords(keywords),
  ...(optional.length > 0 ? [sql`category = any(${optional})`] : []),
]

export const SEARCH: Feed<Checked<SearchRequest>> = {
  sold: 'never',
  hasBoosts: true,
  mayBelong: ({ keywords: [only, ...more], optional_category_ids: optional }) =>
    only && more.length + optional.length === 0 ? mayHaveWords(only) : undefined,
  orders(request) {
    const points = matchesOf(request)
      .slice(0, MOST_POINTS)
      .map((match) => sql`(${match})::integer`)
    return { relevance: { key: sql`(${joinSql([sql`0`, ...points], ' + ')})::float8` } }
  },
  where(request) {
    const { category_ids, excluded_product_ids, start_price, end_price } = request
    const matches = matchesOf(request)
    return allOf([
      matches.length > 0 && joinSql(matches, ' or '),
      category_ids.length > 0 && sql`category = any(${category_ids})`,
      excluded_product_ids.length > 0 && sql`listing._id <> all(${excluded_product_ids})`,
      start_price !== null && sql`price >= ${start_price}`,
      end_price !== null && sql`price <= ${end_price}`,
    ])
  },
}
