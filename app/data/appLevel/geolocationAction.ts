import { type LatLng, toLatLng } from '../../../contract/values'
import { PermissionModule } from '../../../device/phone/permissions'
import { platform } from '../../../device/phone/platform'
import { type DetailedLocation, GeolocationModule, getDetailedLocation } from '../../../device/places/geo'
import { Geolocation } from '../../../device/places/location'
import { getCurrencyCodeByCountryCode } from '../../i18n/currencies'
import { type AsyncThunk, action, fulfilled, pending, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { type AlertButton, alertAction } from '../../store/alerts/alertAction'
import {
  type GeolocationSource,
  getDetailedLocationByGeo,
  getDetailedLocationList,
  PENDING,
} from '../../store/appLevel/geolocation'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { store } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { getNetworkQueue } from '../../store/networkQueue'
import { type CachedGeolocation, storage } from '../../store/storage/storage'
import { GEOLOCATION_DEFAULT_TIMEOUT, GEOLOCATION_MAX_AGE } from '../../store/vocabulary/geoConstants'
import { syncCurrentDeviceSettings } from './deviceAction'

/** How long a request waits for a look-up of the same point that is under way. */
const LOOK_UP_WAIT_MS = 3000

const enterCountry =
  (countryCodeByGPS: string): Thunk =>
  (dispatch) => {
    const currencyCode = getCurrencyCodeByCountryCode(countryCodeByGPS)
    dispatch(action(ActionTypes.UPDATE_GPS_COUNTRY_CODE, { countryCodeByGPS }))
    dispatch(action(ActionTypes.UPDATE_CURRENCY, { currencyCode }))
  }

/** Does nothing where the point lies in no country. */
const settleCountry =
  (location: LatLng): AsyncThunk =>
  async (dispatch) => {
    const country = await GeolocationModule.getCountryCodeByLatLng(location.lat, location.lng).catch(
      () => null,
    )
    if (!country) return
    inBackground(() => storage.cacheCountryCodeByGPS(country.countryCode))
    dispatch(enterCountry(country.countryCode))
    dispatch(action(ActionTypes.FETCHED_GPS_COUNTRY_CODE))
  }

/** The country is looked up in a large table, which is not loaded before the first screen is there. */
export const updateLastKnownGeolocation =
  (location: LatLng, { source }: { source: GeolocationSource }): AsyncThunk =>
  async (dispatch) => {
    inBackground(() => storage.cacheLastKnownGeolocation(location, { source }))
    dispatch(action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, { location, source, type: 'fresh' }))
    inBackground(() => dispatch(syncCurrentDeviceSettings()))
    getNetworkQueue().enqueueFirst(() => dispatch(settleCountry(location)))
  }

/** Restores the position of the last run, however old it is. */
export const fetchCachedLocation = (): AsyncThunk<CachedGeolocation | null> => async (dispatch, getState) => {
  const [cached, countryCodeByGPS] = await Promise.all([
    storage.getCachedLastKnownGeolocation(),
    storage.getCachedCountryCodeByGPS(),
  ])
  // A fresh position that arrived meanwhile is the better one.
  if (!cached || getState().geolocation.type === 'fresh') return cached
  if (countryCodeByGPS) dispatch(enterCountry(countryCodeByGPS))
  dispatch(
    action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, {
      location: cached.location,
      source: cached.source,
      type: 'cache',
    }),
  )
  return cached
}

/** Where the device is at this moment. Null when it may not tell, or finds out too late; the person is asked nothing. */
export const findDevice = (): AsyncThunk<LatLng | null> => async (dispatch) => {
  const { location } = await dispatch(permissionAction.checkLocationPermission())
  if (location !== PermissionModule.PERMISSION_GRANTED) return null
  return new Promise((resolve) =>
    Geolocation.getCurrentPosition(
      ({ coords }) => resolve(toLatLng(coords)),
      () => resolve(null),
      { maximumAge: GEOLOCATION_MAX_AGE, timeout: GEOLOCATION_DEFAULT_TIMEOUT },
    ),
  )
}

/** Undefined when nothing is known of the point, or its look-up takes too long. */
function knownDetailedLocation(point: LatLng): Promise<DetailedLocation | undefined> {
  return new Promise((resolve) => {
    const settle = (found?: DetailedLocation) => {
      clearTimeout(timer)
      unsubscribe()
      resolve(found)
    }
    const check = () => {
      const found = getDetailedLocationByGeo(store.getState(), point)
      if (found !== PENDING) settle(found)
    }
    const timer = setTimeout(() => settle(), LOOK_UP_WAIT_MS)
    const unsubscribe = store.subscribe(check)
    check()
  })
}

export const fetchDetailedLocation =
  (
    geo: LatLng,
    options: { bypassCache?: boolean; preferNativeModule?: boolean } = {},
  ): AsyncThunk<DetailedLocation> =>
  async (dispatch, getState) => {
    // For an unknown point nothing is awaited here: it must be marked before a second request can ask for it too.
    if (!options.bypassCache && getDetailedLocationByGeo(getState(), geo)) {
      const known = await knownDetailedLocation(geo)
      if (known) return known
    }
    dispatch(action(pending(ActionTypes.FETCH_DETAILED_LOCATION), { geo }))
    const detailedLocation = await getDetailedLocation(geo, options)
    dispatch(action(fulfilled(ActionTypes.FETCH_DETAILED_LOCATION), { geo, detailedLocation }))
    inBackground(() => storage.setDetailedLocationList(getDetailedLocationList(getState())))
    return detailedLocation
  }

export const initializeDetailedLocationCache = (): AsyncThunk => async (dispatch) => {
  const detailedLocationList = await storage.getDetailedLocationList()
  dispatch(action(ActionTypes.INITIALIZE_DETAILED_LOCATION_CACHE, { detailedLocationList }))
}

export const geolocationAction = {
  updateLastKnownGeolocation,
  fetchCachedLocation,
  fetchDetailedLocation,
  initializeDetailedLocationCache,
  onLocationReceiveError: (error: unknown) =>
    action(ActionTypes.ADD_GET_LOCATION_ERROR, { error, time: Date.now() }),
  unableToFetchLocation: (buttons: { positive: AlertButton; negative: AlertButton }) =>
    alertAction.two({
      mfKeyContent: 'permission.location.failed',
      mfArgsContent: { PLATFORM: platform.OS },
      ...buttons,
    }),
}
