import type { LatLng } from '../../contract/values'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { SHOWN_POINT } from '../feeds/orders'
import { isWithin } from '../places/areas'
import { exampleListings } from './exampleListings'
import { moveOffersTo } from './exampleOffers'
import { examplePeople, personId } from './examplePeople'
import { isFilled } from './firstData'
import { moveGroupsTo } from './insertGroups'
import { listingId, placeOf } from './insertListings'

const NEARBY_METRES = 100_000

/** The place of the first device that has told one. Until then the place for which a feed is asked counts. */
async function placeOfFirstDevice({ query }: Context): Promise<LatLng | undefined> {
  const [first] = await query<LatLng>(sql`
    select lat, lng from person join priv_user on _id = id
    where lat is not null and id <> all(${examplePeople.map(personId)}) order by _created_at limit 1`)
  return first
}

/**
 * In development the examples move to the tester, so that nobody finds an empty neighbourhood. They do not follow a
 * tester who only looks at another town, and stay for good once somebody has posted a listing.
 */
export async function bringExamplesNear(context: Context, askedFor: LatLng): Promise<void> {
  const { settings, query, records } = context
  if (!settings.examplesTravel || !(await isFilled(context, 'examples'))) return
  const position = (await placeOfFirstDevice(context)) ?? askedFor
  const reasonsToStay = await query(sql`
    select from product
    where _id <> all(${exampleListings.map(listingId)}) or ${isWithin(SHOWN_POINT, position, NEARBY_METRES)} limit 1`)
  if (reasonsToStay.length > 0) return

  // Moved, not copied: every shop and every search would show the copies side by side.
  for (const listing of exampleListings) {
    const product = await records.get('product', listingId(listing))
    if (product) await records.update(product, placeOf(listing, position))
  }
  await moveGroupsTo(context, position)
  await moveOffersTo(context, position)
}
