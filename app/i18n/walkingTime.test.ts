/*
 * Checks the two-way sum between metres and minutes on foot, and its wording, with the real
 * distance, number and translation code behind it.
 */
import { expect, test } from 'vitest'
import { calculateDistanceInKm } from './distance'
import { formatDisplayWalkingTime, walkingTimeToDistance } from './walkingTime'

const london = { lat: 51.5074, lng: -0.1278 }
const paris = { latitude: 48.8566, longitude: 2.3522 }

test('measures between points of either form', () => {
  expect(calculateDistanceInKm(london, paris)).toBeCloseTo(343.6, 1)
  // The mixed point carries both spellings, and zero shows that lat and lng win over latitude and
  // longitude.
  expect(calculateDistanceInKm(london, { ...paris, ...london })).toBe(0)
  expect(calculateDistanceInKm(london, null)).toBeNaN()
})

// 83 m take 0.996 minutes and read as 1; 2500 m take exactly 30, and one metre more starts the
// 31st.
test.each<[Parameters<typeof formatDisplayWalkingTime>[0], string | null]>([
  [{ distance: -5 }, '0 mins walk from you'],
  [{ distance: 83 }, '1 min walk from you'],
  [{ distance: 2500, mfKey: 'unit.minute' }, '30 mins'],
  [{ distance: 2501, from: london, to: paris, mfKey: 'unit.minute' }, '31 mins'],
  [{ from: london, to: paris }, '4,123 mins walk from you'],
  [{ from: london }, null],
])('the walk %j reads %s', (walk, text) => {
  expect(formatDisplayWalkingTime(walk)).toBe(text)
})

test('turns minutes back into metres', () => {
  expect([1, 7, 30].map(walkingTimeToDistance)).toEqual([83.33, 583.33, 2500])
})
