import { type GeoPoint, sameIds, toLatLng, typeless } from '../../contract/values'
import type { Call } from '../api/call'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { SHOWN_PLACE } from '../people/shownPlaces'
import { isWithin } from '../places/areas'
import { notAllowed } from '../refusals'

// How many people a listing has reached, and could reach.

const NEARBY_METRES = 5000

/** A condition on the table `person`. */
export const livesNear = (place: GeoPoint) => isWithin(SHOWN_PLACE, toLatLng(place), NEARBY_METRES)

export async function requireOwnListing({ records, caller }: Call, productId: string) {
  const listing = await records.require('product', productId)
  if (!sameIds(listing.owner.id, caller.id)) throw notAllowed()
  return listing
}

/** Glances and opened pages together, for every day from the first to the last. */
export const dailyViews = ({ query }: Queries, productId: string, first: string, last: string) =>
  query<{ date: string; count: number }>(sql`
    select to_char(days.day, 'YYYY-MM-DD') as date, coalesce(glance_count + detail_count, 0) as count
    from generate_series(${first}::text::timestamp, ${last}::text::timestamp, interval '1 day') as days (day)
    left join product_view_day counted on product_id = ${productId} and counted.day = days.day::date
    order by days.day`)

export async function countPeopleNearby({ query, records }: Call, productId: string): Promise<number> {
  const { display_geo, owner } = await records.require('product', productId)
  if (!display_geo) return 0
  const [nearby] = await query<{ count: number }>(sql`
    select count(*) from person
    where id <> ${typeless(owner.id)} and ${livesNear(display_geo)}`)
  return nearby?.count ?? 0
}
