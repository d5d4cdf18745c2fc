import type { FeedOrder } from '../../contract/feeds'
import type { LatLng } from '../../contract/values'
import { type Sql, sql } from '../database/sql'
import { isBeyond } from '../places/areas'
import type { Place } from './cursor'

/** Whoever asks, the true point of a listing decides nothing. */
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
  /** A cheap test that spares most of the listings before a key the work of computing theirs. */
  mayFollow?(key: number): Sql
}

/** The latest `time` among the rows, as a key. */
export const latest = (time: Sql, rows: Sql): Order => ({
  key: sql`(select coalesce(extract(epoch from max(${time})), 0)::float8 from ${rows})`,
})

export const likesUntil = (asOf: Date) =>
  sql`product_like liked where liked.product = listing._id and liked._created_at <= ${asOf}`

export const messagesUntil = (asOf: Date) =>
  sql`topic chat join message on message.topic = chat._id
    where chat.product = listing._id and message._created_at <= ${asOf}`

export const viewsBy = ({ readerId, asOf }: Reading) =>
  sql`product_view where person_id = ${readerId} and product_id = listing._id and viewed_at <= ${asOf}`

export const NEWEST: Order = {}

export const ORDERS: Record<FeedOrder, (reading: Reading) => Order> = {
  'recently-added': () => NEWEST,
  nearest: ({ centre }) => ({
    key: sql`ll_to_earth(display_geo_lat, display_geo_lng) <-> ll_to_earth(${centre.lat}, ${centre.lng})`,
    ascending: true,
    // The key is a chord of a slightly larger globe than ours.
    mayFollow: (key) => isBeyond(SHOWN_POINT, centre, key * 0.998 - 1),
  }),
  // Negated, so that price and age run the same way and one index serves both.
  'lowest-price': () => ({ key: sql`-price` }),
  'highest-price': () => ({ key: sql`price` }),
  'recently-liked': ({ asOf }) => latest(sql`liked._created_at`, likesUntil(asOf)),
  'most-liked': ({ asOf }) => ({ key: sql`(select count(*)::float8 from ${likesUntil(asOf)})` }),
  'recently-chatted': ({ asOf }) => latest(sql`message._created_at`, messagesUntil(asOf)),
  'most-chatted': ({ asOf }) => ({
    key: sql`(select count(distinct chat._id)::float8 from ${messagesUntil(asOf)})`,
  }),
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

export function comesAfter({ key, ascending, mayFollow }: Order, place: Place): Sql {
  const age = sql`listing._created_at, listing._id`
  const placeAge = sql`${new Date(place.createdAt)}::timestamptz, ${place.id}`
  if (!key) return sql`(${age}) < (${placeAge})`
  if (!ascending) return sql`(${key}, ${age}) < (${place.key}::float8, ${placeAge})`
  return sql`case when ${mayFollow?.(place.key ?? 0) ?? sql`true`}
    then (-(${key}), ${age}) < (-${place.key}::float8, ${placeAge}) end`
}
