import type { LatLng } from '../../contract/values'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { SHOWN_POINT } from '../feeds/orders'
import { isWithin } from '../places/areas'
import { exampleListings } from './exampleListings'
import { moveOffersTo } from './exampleOffers'
import { isFilled } from './firstData'
import { moveGroupsTo } from './insertGroups'
import { listingId, placeOf } from './insertListings'

const NEARBY_METRES = 100_000

/** In development no tester, wherever they are, finds an empty neighbourhood: the examples come to them. */
export async function bringExamplesNear(context: Context, position: LatLng): Promise<void> {
  const { settings, query, records } = context
  if (!settings.examplesTravel) return
  const nearby = await query(
    sql`select from product where ${isWithin(SHOWN_POINT, position, NEARBY_METRES)} limit 1`,
  )
  if (nearby.length > 0 || !(await isFilled(context, 'examples'))) return

  // Moved, not copied: every shop and every search would show the copies side by side.
  for (const listing of exampleListings) {
    const product = await records.get('product', listingId(listing))
    if (product) await records.update(product, placeOf(listing, position))
  }
  await moveGroupsTo(context, position)
  await moveOffersTo(context, position)
}
