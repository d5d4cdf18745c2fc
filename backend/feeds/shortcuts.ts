import type { LatLng } from '../../contract/values'
import { rawSql, type Sql, sql } from '../database/sql'
import { boxesOnRing, isOnRing } from '../places/areas'
import { EARTH_RADIUS_METRES } from '../places/geometry'
import { CHORD_GLOBE_METRES } from '../places/globe'
import type { Cursor, Place } from './cursor'
import { comesAfter, firstInOrder, type Order, orderBy, SHOWN_POINT, withSortKey } from './orders'

/** No shortcut takes in more listings, so one that fails has cost little. */
const MOST_LISTINGS = rawSql('160')

/** The areas of the rings to try, as multiples of the area that the last page took. */
const RING_AREAS = [1.6, 4]

/** Two ways to compute a distance differ by less than this. */
const ROUNDING_METRES = 1

const metresOf = (chord: number) =>
  2 * EARTH_RADIUS_METRES * Math.asin(Math.min(1, Math.abs(chord) / (2 * CHORD_GLOBE_METRES)))

/**
 * The listings up to the key `farthest`, without a walk past all the nearer ones. A ring that holds too many
 * returns none.
 */
function ringAfter(order: Order, centre: LatLng, place: Place, farthest: number): Sql {
  const [inner, outer] = [metresOf(place.key ?? 0) - ROUNDING_METRES, metresOf(farthest) + ROUNDING_METRES]
  const ring = { centre, inner, outer }
  const boxes = boxesOnRing(ring).map(({ west, south, east, north }) => `${west},${south},${east},${north}`)
  // The index alone answers the ring. Each `offset 0` keeps a step apart, so that whole rows are read last,
  // and only until the page is full. `distinct`: a point on the edge between two boxes is found twice.
  return sql`
    select * from (
      with ring as (
        select found.* from unnest(${boxes}::text[]) area, lateral (
          select _id, _created_at, ${order.key} as sort_key from product
          where point(display_geo_lng, display_geo_lat) <@ area::box and ${isOnRing(SHOWN_POINT, ring)}
          offset 0) found
        limit ${MOST_LISTINGS})
      select distinct * from ring listing
      where (select count(*) from ring) < ${MOST_LISTINGS} and sort_key <= ${farthest}
        and ${comesAfter({ key: sql`sort_key`, ascending: true }, place)}
      order by ${orderBy(order)}) near
    join lateral (select * from product where _id = near._id offset 0) whole using (_id, _created_at)`
}

/**
 * To plan the query of a page takes longer than to run it. A shortcut has one plan for good: it answers the very next
 * listings of an order, without a gap, whether or not the reader may see them. Where the reader may see most of them,
 * they fill the page.
 */
export function* shortcuts(order: Order, { after, earlierKey }: Cursor): Generator<Sql> {
  if (order.centre && after) {
    const [reached, earlier] = [after.key ?? 0, earlierKey ?? 0]
    const lastArea = Math.abs(reached ** 2 - earlier ** 2)
    for (const times of RING_AREAS)
      yield ringAfter(order, order.centre, after, Math.sqrt(reached ** 2 + times * lastArea))
  } else if (order.isIndexed) {
    yield sql`${withSortKey(sql`product`, order)} where ${comesAfter(order, after, true)} ${firstInOrder(order, MOST_LISTINGS)}`
  }
}
