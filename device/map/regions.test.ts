import { expect, test } from 'vitest'
import { cameraOn, dragged, isSameView, offsetOf, pointsPerMetre, regionOf } from './regions'

const size = { width: 400, height: 800 }
const around = (latitude: number, longitude: number) => ({
  latitude,
  longitude,
  latitudeDelta: 0.01,
  longitudeDelta: 0.01,
})

test.each([
  [51.5, -0.03],
  [-33.9, 151.2],
  [0, 179.999],
])('a map at %d, %d shows all of its region, and stays put when given back what it reports', (lat, lng) => {
  const camera = cameraOn(around(lat, lng), size)
  const shown = regionOf(camera, size)
  expect(shown.longitudeDelta).toBeCloseTo(0.01, 6)
  expect(shown.latitudeDelta).toBeGreaterThan(0.01)
  expect(isSameView(cameraOn(shown, size), camera)).toBe(true)

  const { x, y } = offsetOf(camera, dragged(camera, -120, 50))
  expect([Math.round(x), Math.round(y)]).toEqual([-120, 50])
})

test('metres are as long to the north as to the east', () => {
  const camera = cameraOn(around(60, 10), size)
  const kilometre = 1000 * pointsPerMetre(camera, camera)
  expect(offsetOf({ latitude: 60.008983, longitude: 10 }, camera).y).toBeCloseTo(-kilometre, 0)
  expect(offsetOf({ latitude: 60, longitude: 10.017966 }, camera).x).toBeCloseTo(kilometre, 0)
})

test('a drag over the date line reports a real longitude', () => {
  expect(regionOf(dragged(cameraOn(around(0, 179.999), size), -400, 0), size).longitude).toBeCloseTo(-179.991)
})
