import { expect, test } from 'vitest'
import { boxesOnRing, type Ring } from './areas'
import { pointFrom } from './geometry'

test.each<Ring>([
  { centre: { lat: 51.5, lng: 0 }, inner: 5000, outer: 5050 },
  { centre: { lat: -33.9, lng: 151.2 }, inner: -1, outer: 300 },
  { centre: { lat: 0, lng: -60 }, inner: 700, outer: 1200 },
  { centre: { lat: 75, lng: 20 }, inner: 1_400_000, outer: 1_410_000 },
])('the boxes cover every point of the ring %o', (ring) => {
  const boxes = boxesOnRing(ring)
  const points = [Math.max(0, ring.inner) + 0.1, ring.outer - 0.1].flatMap((metres) =>
    Array.from({ length: 720 }, (_, step) => pointFrom(ring.centre, metres, step / 2 + 0.01)),
  )
  const missed = points.filter(
    ({ lat, lng }) =>
      !boxes.some((box) => box.south <= lat && lat <= box.north && box.west <= lng && lng <= box.east),
  )
  expect(missed).toEqual([])
})

test.each([
  { lat: 70, lng: 179.99 },
  { lat: -89.99, lng: 10 },
])('a ring across the date line or a pole gets none, rather than a part: %o', (centre) => {
  expect(boxesOnRing({ centre, inner: 2000, outer: 3000 })).toEqual([])
})
