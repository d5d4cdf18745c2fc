import { afterEach, expect, test, vi } from 'vitest'
import { atlas } from '../../../device/places/system/atlas'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { getNetworkQueue } from '../../store/networkQueue'
import {
  fetchCachedLocation,
  fetchDetailedLocation,
  initializeDetailedLocationCache,
  updateLastKnownGeolocation,
} from './geolocationAction'

const PARIS = { lat: 48.8566, lng: 2.3522 }
const ATLANTIC = { lat: 30, lng: -40 }

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a fresh position sets country and currency, and comes back as a cached one at the next start', async () => {
  installTestDevice()
  const store = createAppStore()
  await store.dispatch(updateLastKnownGeolocation(PARIS, { source: 'geoip' }))
  getNetworkQueue().drain()
  await expect
    .poll(() => store.getState().app)
    .toMatchObject({
      countryCodeByGPS: 'FR',
      currencyCode: 'EUR',
      fetchedGeoByGPS: true,
    })
  await store.dispatch(fetchCachedLocation())
  expect(store.getState().geolocation.type).toBe('fresh')

  const next = createAppStore()
  await next.dispatch(fetchCachedLocation())
  expect(next.getState().geolocation).toMatchObject({
    lastKnownGeolocation: PARIS,
    source: 'geoip',
    type: 'cache',
  })
  expect(next.getState().app).toMatchObject({
    countryCodeByGPS: 'FR',
    currencyCode: 'EUR',
    fetchedGeoByGPS: false,
  })
})

test('a position at sea is kept and changes no country', async () => {
  installTestDevice()
  const store = createAppStore()
  await store.dispatch(updateLastKnownGeolocation(ATLANTIC, { source: 'device' }))
  expect(store.getState().geolocation.lastKnownGeolocation).toEqual(ATLANTIC)
  expect(store.getState().app).toMatchObject({ currencyCode: 'GBP', fetchedGeoByGPS: false })
})

test('an address is looked up once: for two requests at a time, for next door and for the next start', async () => {
  installTestDevice({ location: { address: { city: 'Paris' } } })
  const lookUp = vi.spyOn(atlas, 'ask')
  const { dispatch } = createAppStore()
  const answers = await Promise.all([
    dispatch(fetchDetailedLocation(PARIS)),
    dispatch(fetchDetailedLocation(PARIS)),
  ])

  const next = createAppStore()
  await next.dispatch(initializeDetailedLocationCache())
  answers.push(await next.dispatch(fetchDetailedLocation({ ...PARIS, lat: PARIS.lat + 0.0001 })))

  expect(answers).toEqual(Array(3).fill({ city: 'Paris' }))
  expect(lookUp).toHaveBeenCalledOnce()
})

test('a failed look-up does not block its point for ever', async () => {
  vi.useFakeTimers()
  installTestDevice({ location: { address: { city: 'Paris' } } })
  vi.spyOn(atlas, 'ask').mockRejectedValueOnce(new Error('offline'))
  const { dispatch } = createAppStore()
  await expect(dispatch(fetchDetailedLocation(PARIS))).rejects.toThrow('offline')

  const again = dispatch(fetchDetailedLocation(PARIS))
  await vi.advanceTimersByTimeAsync(3000)
  expect(await again).toEqual({ city: 'Paris' })
})
