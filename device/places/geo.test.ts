import { expect, test } from 'vitest'
import { GeolocationModule, isSameLocation } from './geo'

test('the country of a point is found offline; the sea has none', async () => {
  expect(await GeolocationModule.getCountryCodeByLatLng(51.5, -0.12)).toEqual({ countryCode: 'GB' })
  expect(await GeolocationModule.getCountryCodeByLatLng(22.3, 114.17)).toEqual({ countryCode: 'HK' })
  await expect(GeolocationModule.getCountryCodeByLatLng(40, -40)).rejects.toThrow()
})

test.each([
  [{ lat: 60, lng: 0.0008 }, true],
  [{ lat: 60.0005, lng: 0 }, false],
  [null, false],
])('%o is the same place as 60° north: %s', (point, expected) => {
  expect(isSameLocation({ lat: 60, lng: 0 }, point)).toBe(expected)
})
