import { expect, test } from 'vitest'
import { metresBetween } from '../backend/places/geometry'
import { blurred, LISTING_BLUR_METRES, PERSON_BLUR_METRES, SHARED_POINT_METRES } from './blur'
import { geoPoint, toLatLng } from './values'

/** Spread evenly over a few cells around a town. */
const homes = Array.from({ length: 60 * 60 }, (_, index) => ({
  lat: 51.5 + Math.floor(index / 60) / 1500,
  lng: -0.1 + (index % 60) / 900,
}))

test.each([
  [LISTING_BLUR_METRES, SHARED_POINT_METRES],
  [PERSON_BLUR_METRES, 1500],
])('what is shown lies some %i metres from home on average, and never more than %i', (metres, most) => {
  const distances = homes.map((home) => metresBetween(home, toLatLng(blurred(geoPoint(home), metres))))
  const mean = distances.reduce((sum, distance) => sum + distance, 0) / distances.length
  expect(mean / metres).toBeGreaterThan(0.95)
  expect(mean / metres).toBeLessThan(1.25)
  expect(Math.max(...distances)).toBeLessThan(most)
})
