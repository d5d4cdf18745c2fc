import type { FeedOrder } from '../../contract/listings/feeds'
import type { LatLng } from '../../contract/values'
import { type Sql, sql } from '../database/sql'
import type { Place } from './cursor'

/** Feeds know a listing by its blurred point alone, so that no order and no radius gives away the true one. */
export const SHOWN_POINT = { lat: sql`display_geo_lat`, lng: sql`display_geo_lng` }

/** Who reads a feed, where, and since when. */
export interface Reading {
  readerId: string
  centre: LatLng
  /** What happened later neither appears nor moves anything. */
  asOf: Date
}

/** The highest `key` comes first, the lowest when `ascending`. Ties go to the newest listing. */
export interface Order {
  key?: Sql
  ascending?: boolean
  /** Whether an index holds the listings in this order. */
  isIndexed?: true
  /** True for the listings whose key is not 0. They are mostly few, and no key is computed for the others. */
  among?: Sql
  /** Set when the key is the distance from this point. */
  centre?: LatLng
}

export const exists = (rows: Sql) => sql`exists (select from ${rows})`

/** The order by the latest `time` among the rows of each listing. */
export const latest = (time: Sql, rows: Sql): Order => ({
  key: sql`(select coalesce(extract(epoch from max(${time})), 0)::float8 from ${rows})`,
  among: exists(rows),
})

const most = (rows: Sql): Order => ({
  key: sql`(select count(*)::float8 from ${rows})`,
  among: exists(rows),
})

export const likesUntil = (asOf: Date) =>
  sql`product_like liked where liked.product = listing._id and liked._created_at <= ${asOf}`

/** The listing's chats in which something was said, each with the time of its last message: one look-up a chat. */
export const chatsUntil = (asOf: Date) =>
  sql`topic chat, lateral (select _created_at from message
      where message.topic = chat._id and _created_at <= ${asOf} order by _created_at desc limit 1) said
    where chat.product = listing._id`

export const viewsBy = ({ readerId, asOf }: Reading) =>
  sql`product_view where person_id = ${readerId} and product_id = listing._id and viewed_at <= ${asOf}`

export const NEWEST: Order = { isIndexed: true }

/** The key is the straight line through the globe, in metres. */
function nearestTo(centre: LatLng): Order {
  const { lat, lng } = SHOWN_POINT
  // As a subquery the centre is computed once, and not for each row.
  return {
    key: sql`globe_point(${lat}, ${lng}) <-> (select globe_point(${centre.lat}, ${centre.lng}))`,
    isIndexed: true,
    ascending: true,
    centre,
  }
}

export const ORDERS: Record<FeedOrder, (reading: Reading) => Order> = {
  'recently-added': () => NEWEST,
  nearest: ({ centre }) => nearestTo(centre),
  // Negated, so that price and age run the same way and one index serves both.
  'lowest-price': () => ({ key: sql`-price`, isIndexed: true }),
  'highest-price': () => ({ key: sql`price`, isIndexed: true }),
  'recently-liked': ({ asOf }) => latest(sql`liked._created_at`, likesUntil(asOf)),
  'most-liked': ({ asOf }) => most(likesUntil(asOf)),
  'recently-chatted': ({ asOf }) => latest(sql`said._created_at`, chatsUntil(asOf)),
  'most-chatted': ({ asOf }) => most(chatsUntil(asOf)),
  'recently-viewed': (reading) => latest(sql`viewed_at`, viewsBy(reading)),
  personalized: () => NEWEST,
  // Only a search has something to be relevant to.
  relevance: () => NEWEST,
}

export const FEED_ORDERS = Object.keys(ORDERS) as FeedOrder[]

export function orderBy({ key, ascending }: Order): Sql {
  const newest = sql`listing._created_at desc, listing._id desc`
  if (!key) return newest
  return ascending ? sql`sort_key, ${newest}` : sql`sort_key desc, ${newest}`
}

/** With `isBlind` the planner does not see the place, and so has no reason to plan each page anew. */
export function comesAfter({ key, ascending }: Order, place: Place | undefined, isBlind = false): Sql {
  if (!place) return sql`true`
  const isBelow = (own: Sql, limit: Sql) => sql`(${own}) < (${isBlind ? sql`select ${limit}` : limit})`
  const age = sql`listing._created_at, listing._id`
  const placeAge = sql`${new Date(place.createdAt)}::timestamptz, ${place.id}::text`
  if (!key) return isBelow(age, placeAge)
  if (!ascending) return isBelow(sql`${key}, ${age}`, sql`${place.key}::float8, ${placeAge}`)
  return isBelow(sql`-(${key}), ${age}`, sql`-${place.key}::float8, ${placeAge}`)
}

/**
 * The end of a query for the first listings, and for others as near as the last of them: before PostgreSQL 17 an index
 * of distances serves no order in which anything follows the distance.
 */
export const firstInOrder = (order: Order, count: Sql) =>
  order.centre
    ? sql`order by sort_key fetch first ${count} rows with ties`
    : sql`order by ${orderBy(order)} limit ${count}`

export const withSortKey = (source: Sql, { key }: Order) =>
  sql`select *, ${key ?? sql`null::float8`} as sort_key from ${source} listing`
