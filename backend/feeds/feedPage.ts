import type { FeedReply } from '../../contract/listings/feeds'
import { BOOST_FAR_AWAY, BOOST_NEARBY } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import type { Call } from '../api/call'
import { allOf, type Sql, sql } from '../database/sql'
import { noteGlances } from '../listings/views'
import { isWithin } from '../places/areas'
import { PACKED_ROW, type PackedRow, unpack } from '../records/rows'
import { bringExamplesNear } from '../seed/examplesNearby'
import { type Cursor, MOST_BOOSTS_IN_A_FEED, readCursor, writeCursor } from './cursor'
import { feedReply } from './feedReply'
import type { Asked, Feed } from './feeds'
import { comesAfter, firstInOrder, NEWEST, orderBy, type Reading, SHOWN_POINT, withSortKey } from './orders'
import { shortcuts } from './shortcuts'
import { IS_ON_SALE, RADIUS_METRES, type Stretch, stretchesOf } from './stretches'

const FIRST_BOOST_PLACE = 3
const PLACES_PER_BOOST = 8

type Listing = RecordOf<'product'>

type Row = { packed: PackedRow; sort_key: number | null }

/** A listing with what a cursor needs to go on behind it. */
type Entry = { listing: Listing; key: number | null; stretch: number }

function startOf(name: string, feed: Pick<Feed, 'order'>, request: Asked): Cursor {
  // The app asks a far feed for section 1 and then for section 0, and means the same list.
  const section = request.geo_radius_type !== 'far' && request.section === 1 ? 1 : 0
  const given = request.page_info?.cursor ? readCursor(request.page_info.cursor, name) : undefined
  if (given?.section === section) return given
  return {
    feed: name,
    section,
    asOf: Date.now(),
    centre: request.geo_location,
    order: request.sort_order?.[0] ?? feed.order ?? 'recently-added',
    stretch: 0,
    served: 0,
    boosted: [],
  }
}

/** The next `count` listings of a stretch, or all that are left. */
async function readRows({ query }: Call, source: Sql, stretch: Stretch, cursor: Cursor, count: number) {
  const { where, order, isBroad } = stretch
  const inOrder = sql`order by ${orderBy(order)} limit ${count}`
  const shown = (listings: Sql) =>
    sql`select * from (${listings}) listing where ${where} and listing._id <> all(${cursor.boosted})`
  // The limit stands inside, so that only the rows of the page are packed.
  const packed = (listings: Sql) => sql`
    select ${PACKED_ROW} as packed, sort_key from (${listings} ${inOrder}) listing order by ${orderBy(order)}`
  for (const listings of isBroad ? shortcuts(order, cursor) : []) {
    const rows = await query<Row>(packed(shown(listings)).prepared())
    if (rows.length === count) return rows
  }
  const rest = shown(sql`${withSortKey(source, order)} where ${comesAfter(order, cursor.after)}`)
  return query<Row>(packed(sql`select * from (${rest} ${firstInOrder(order, sql`${count}`)}) listing`))
}

/** The listings with a key come first, in its order. Those without one have the key 0 and follow, the newest first. */
async function readStretch(call: Call, source: Sql, stretch: Stretch, cursor: Cursor, count: number) {
  const { among, ...order } = stretch.order
  if (!among) return readRows(call, source, stretch, cursor, count)
  const isPast = cursor.after?.key === 0
  const withKey = { where: allOf([stretch.where, among]), order }
  const rows = isPast ? [] : await readRows(call, source, withKey, cursor, count)
  if (rows.length === count) return rows
  const rest = { ...stretch, where: allOf([stretch.where, sql`not ${among}`]), order: NEWEST }
  const from = isPast ? cursor : { ...cursor, after: undefined }
  const others = await readRows(call, source, rest, from, count - rows.length)
  return [...rows, ...others.map((row) => ({ ...row, sort_key: 0 }))]
}

async function nextListings(call: Call, source: Sql, stretches: Stretch[], cursor: Cursor, count: number) {
  const entries: Entry[] = []
  for (const [index, stretch] of stretches.entries()) {
    if (index < cursor.stretch || entries.length === count) continue
    const from = index === cursor.stretch ? cursor : { ...cursor, after: undefined }
    for (const { packed, sort_key } of await readStretch(call, source, stretch, from, count - entries.length))
      entries.push({ listing: unpack('product', packed), key: sort_key, stretch: index })
  }
  return entries
}

/** A boost brings forward a listing that the reader would reach later. Each reading shuffles them anew. */
async function boostedListings(
  call: Call,
  stretch: Stretch,
  cursor: Cursor,
  count: number,
  mayBelong = sql`true`,
) {
  const reaches = (type: number, metres: number) =>
    sql`boost.type & ${type} <> 0 and ${isWithin(SHOWN_POINT, cursor.centre, metres)}`
  // `offset 0` leaves the planner one way only: from the few boosts, in the order of their lots, to their listings.
  const found = await call.query<Pick<Row, 'packed'>>(
    sql`
    select ${PACKED_ROW} as packed from (
      select distinct on (lot) listing.*
      from (
        select product, type, hashtextextended(product, ${cursor.asOf}) as lot from product_promotion
        where ends_at > ${new Date().toISOString()} order by lot offset 0) boost,
        lateral (select * from product where _id = boost.product and ${IS_ON_SALE} and ${mayBelong} offset 0) listing
      where boost.product <> all(${cursor.boosted}) and ${stretch.where} and ${comesAfter(stretch.order, cursor.after)}
        and (${reaches(BOOST_NEARBY, RADIUS_METRES.near)} or ${reaches(BOOST_FAR_AWAY, RADIUS_METRES.far)})
      order by lot limit ${count}) listing`.prepared(),
  )
  return found.map(({ packed }) => unpack('product', packed))
}

/** The indexes in this page that a boost may take. Places count through the whole feed. */
const boostPlaces = ({ served, boosted }: Cursor, limit: number) =>
  Array.from({ length: limit }, (_, index) => index)
    .filter((index) => (served + index) % PLACES_PER_BOOST === FIRST_BOOST_PLACE)
    .slice(0, MOST_BOOSTS_IN_A_FEED - boosted.length)

function fillPage(cursor: Cursor, limit: number, entries: Entry[], boosts: Listing[], places: number[]) {
  const page = new Map<string, Listing>()
  const isLeft = ({ _id }: Listing) => !page.has(_id)
  const nextEntry = () => entries.find(({ listing }) => isLeft(listing))
  const next = {
    ...cursor,
    boosted: [...cursor.boosted],
    earlierKey: cursor.after?.key,
    served: cursor.served + limit,
  }
  const boostIndexes: number[] = []
  for (let entry = nextEntry(); entry && page.size < limit; entry = nextEntry()) {
    const boost = places.includes(page.size) ? boosts.find(isLeft) : undefined
    const listing = boost ?? entry.listing
    if (boost) {
      boostIndexes.push(page.size)
      next.boosted.push(boost._id)
    } else {
      next.stretch = entry.stretch
      next.after = { key: entry.key, createdAt: listing.createdAt.getTime(), id: listing._id }
    }
    page.set(listing._id, listing)
  }
  return { rows: [...page.values()], boostIndexes, next: nextEntry() && next }
}

/** One page of any feed. `offset` skips listings at the start. */
export async function feedPage<Request extends Asked & { offset?: number }>(
  call: Call,
  name: string,
  feed: Feed<Request>,
  request: Request,
): Promise<FeedReply> {
  const { limit, offset = 0, geo_location } = request
  const isFirstPage = !request.page_info?.cursor
  const endsAfterFirstPage = (await feed.admit?.(call, request)) === 'first page'
  if (isFirstPage && !feed.anywhere) await bringExamplesNear(call, geo_location)
  noteGlances(call, request.productlist_view_product_ids ?? [])

  const cursor = startOf(name, feed, request)
  const reading: Reading = { readerId: call.caller.id, centre: cursor.centre, asOf: new Date(cursor.asOf) }
  const stretches =
    endsAfterFirstPage && !isFirstPage
      ? []
      : stretchesOf(feed, request, reading, cursor.order, cursor.section)
  const skipped = isFirstPage ? offset : 0
  // One more than fits tells whether there is a next page.
  const found = await nextListings(call, feed.source ?? sql`product`, stretches, cursor, skipped + limit + 1)
  const places =
    feed.hasBoosts && cursor.stretch === 0 ? boostPlaces(cursor, Math.min(limit, found.length)) : []
  const boosts =
    stretches[0] && places.length > 0
      ? await boostedListings(call, stretches[0], cursor, places.length, feed.mayBelong?.(request))
      : []

  const { rows, boostIndexes, next } = fillPage(cursor, limit, found.slice(skipped), boosts, places)
  const nextCursor = next && !endsAfterFirstPage ? writeCursor(next) : null
  return {
    ...(await feedReply(call, rows, geo_location)),
    page_info: { has_next_page: nextCursor !== null, cursor: nextCursor },
    extra_records_position: boostIndexes,
  }
}
