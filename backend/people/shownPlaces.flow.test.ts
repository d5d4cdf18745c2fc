import { afterAll, expect, test } from 'vitest'
import { blurred, LISTING_BLUR_METRES } from '../../contract/blur'
import { geoPoint, type LatLng, toLatLng } from '../../contract/values'
import { ownStorage } from '../../testing/ownBackend/ownStorage'
import { openDatabase } from '../database/openDatabase'
import { json, sql } from '../database/sql'
import { pointFrom } from '../places/geometry'
import { readSettings } from '../settings'

const storage = await ownStorage()
const settings = { ...readSettings(), ...storage.settings }
afterAll(storage.remove)

async function opened<Result>(work: (database: Awaited<ReturnType<typeof openDatabase>>) => Promise<Result>) {
  const database = await openDatabase(settings)
  try {
    return await work(database)
  } finally {
    await database.close()
  }
}

const shownPoints = () =>
  opened(({ query }) =>
    query<LatLng>(sql`select display_geo_lat as lat, display_geo_lng as lng from product order by _id`),
  )

test('each start moves the points by which a former release has told the street, and leaves the others alone', async () => {
  const cell = toLatLng(blurred(geoPoint({ lat: 51.5, lng: -0.1 }), LISTING_BLUR_METRES))
  const homes = [cell, pointFrom(cell, 600, 90), pointFrom(cell, 5000, 90)]
  await opened(({ query }) =>
    Promise.all(
      homes.map((home, index) =>
        query(sql`
          insert into product (_id, _created_at, _updated_at, _owner_id, _updated_by, _access, fields)
          values (${`listing${index}`}, now() + ${index} * interval '1 hour', now(), '', '', '[]', ${json({
            owner: { $id: 'tolvane_user/ann' },
            geo: { $lat: home.lat, $lng: home.lng },
            display_geo: { $lat: home.lat, $lng: home.lng },
          })})`),
      ),
    ),
  )
  // Only a server lets two processes start at once.
  await Promise.all(settings.databaseUrl ? [shownPoints(), shownPoints()] : [])
  const far = toLatLng(blurred(geoPoint(homes[2] as LatLng), LISTING_BLUR_METRES))
  expect(await shownPoints()).toEqual([cell, cell, far])
})
