import type { LatLng } from '../../contract/values'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { exampleListings } from './exampleListings'
import { isFilled } from './firstData'
import { moveGroupsTo } from './insertGroups'
import { insertListings, type ListingPictures, listingId } from './insertListings'

const NEARBY_METRES = 100_000

/** In development no tester, wherever they are, finds an empty neighbourhood: the examples come to them. */
export async function bringExamplesNear(context: Context, position: LatLng): Promise<void> {
  const { settings, query, records } = context
  if (!settings.development || !settings.exampleData) return
  const here = sql`ll_to_earth(${position.lat}, ${position.lng})`
  const there = sql`ll_to_earth(display_geo_lat, display_geo_lng)`
  const nearby = await query(sql`
    select from product
    where earth_box(${here}, ${NEARBY_METRES}) @> ${there} and earth_distance(${here}, ${there}) <= ${NEARBY_METRES}
    limit 1`)
  if (nearby.length > 0 || !(await isFilled(context, 'examples'))) return

  const originals = exampleListings.map((listing) => listingId(listing))
  const images = await records.find('productImage', sql`product = any(${originals})`, {
    orderBy: sql`"order"`,
  })
  const pictures: ListingPictures = new Map(
    exampleListings.map(({ name }, index) => [
      name,
      images
        .filter(({ product }) => product.id === `product/${originals[index]}`)
        .map(({ image, video, width, height }) => ({ image, video, width, height })),
    ]),
  )
  await insertListings(context, pictures, position, ` around ${position.lat} ${position.lng}`)
  await moveGroupsTo(context, position)
}
