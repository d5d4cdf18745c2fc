import { expect, test } from 'vitest'
import { isTooFarToHelp, placeTextOf, publicPlaceTextOf, withRoute } from './offerPlace'

test.each([
  [{ route: 'High Street', postalCode: 'SW1A 2AA', city: 'London' }, 'High Street, SW1A', 'London'],
  [{ formattedAddress: '12 Mill Lane, Leeds', neighborhood: 'Holbeck' }, '12 Mill Lane', 'Holbeck'],
  [{ route: 'Lindenweg', sublocality: 'Beuel', city: 'Bonn' }, 'Lindenweg', 'Beuel'],
  [{ neighborhood: 'Holbeck', city: 'Leeds' }, 'Holbeck', 'Holbeck'],
  [{ city: 'Leeds' }, 'Leeds', 'Leeds'],
  [{ postalCode: '1015DV', neighborhood: 'Jordaan' }, 'Jordaan, 1015DV', 'Jordaan'],
])('%j reads "%s" on the form and "%s" on the pictures', (found, own, shown) => {
  const place = withRoute(found)
  expect([placeTextOf(place), publicPlaceTextOf(place)]).toEqual([own, shown])
})

test.each([
  [{ lat: 0, lng: 0 }, 4.999, false],
  [{ lat: 0, lng: 0 }, 5.01, true],
  [null, 500, false],
])('from %j, %d km are too far: %s', (here, km, isTooFar) => {
  expect(isTooFarToHelp(here, { lat: km / 111.195, lng: 0 })).toBe(isTooFar)
})
