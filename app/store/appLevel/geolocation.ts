import type { DeviceSettingsReport } from '../../../contract/app'
import type { LatLng } from '../../../contract/values'
import { type DetailedLocation, isSameAddress } from '../../../device/places/geo'
import { fulfilled, pending } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'
import type { RootState } from '../currentStore'

export type GeolocationSource = NonNullable<DeviceSettingsReport['geo_source']>

export interface LocatedAddress {
  geo: LatLng
  detailedLocation: DetailedLocation
}

/** Stands for an address that is being looked up. */
export const PENDING = 'PENDING' as const

// Error codes of the position service
export const ERROR_PERMISSION_DENIED = 1
export const ERROR_POSITION_UNAVAILABLE = 2
export const ERROR_TIMEOUT = 3
export const ERROR_PLAY_SERVICE_NOT_AVAILABLE = 4
export const ERROR_SETTINGS_NOT_SATISFIED = 5

export interface GeolocationState {
  lastKnownGeolocation: LatLng | null
  source: GeolocationSource | null
  /** Reported in this run, or restored from storage. */
  type: 'fresh' | 'cache' | null
  getLocationErrors: { error: unknown; time: number }[]
  /** Oldest first. */
  detailedLocationList: LocatedAddress[]
  detailedLocationMap: Record<string, DetailedLocation | typeof PENDING>
}

declare module '../action' {
  interface Actions {
    [ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION]: {
      payload: { location: LatLng; source: GeolocationSource; type: 'fresh' | 'cache' }
    }
    [ActionTypes.ADD_GET_LOCATION_ERROR]: { payload: { error: unknown; time: number } }
    [ActionTypes.INITIALIZE_DETAILED_LOCATION_CACHE]: { payload: { detailedLocationList: LocatedAddress[] } }
    // Dispatched without `asyncAction`, because each phase names its point.
    FETCH_DETAILED_LOCATION_PENDING: { payload: { geo: LatLng } }
    FETCH_DETAILED_LOCATION_FULFILLED: { payload: LocatedAddress }
  }
}

const initialState: GeolocationState = {
  lastKnownGeolocation: null,
  source: null,
  type: null,
  getLocationErrors: [],
  detailedLocationList: [],
  detailedLocationMap: {},
}

const pointKey = ({ lat, lng }: LatLng) => `${lat},${lng}`

export const geolocation = createSlice(
  initialState,
  {
    [ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION]: (state, { location, source, type }) => ({
      ...state,
      lastKnownGeolocation: { ...location },
      source,
      type,
    }),
    [ActionTypes.ADD_GET_LOCATION_ERROR]: (state, failure) => ({
      ...state,
      getLocationErrors: [...state.getLocationErrors, failure],
    }),
    [pending(ActionTypes.FETCH_DETAILED_LOCATION)]: (state, { geo }) => ({
      ...state,
      detailedLocationMap: { ...state.detailedLocationMap, [pointKey(geo)]: PENDING },
    }),
    [fulfilled(ActionTypes.FETCH_DETAILED_LOCATION)]: (state, found) => ({
      ...state,
      detailedLocationList: [...state.detailedLocationList, found],
      detailedLocationMap: { ...state.detailedLocationMap, [pointKey(found.geo)]: found.detailedLocation },
    }),
    [ActionTypes.INITIALIZE_DETAILED_LOCATION_CACHE]: (state, { detailedLocationList }) => ({
      ...state,
      detailedLocationList,
      detailedLocationMap: Object.fromEntries(
        detailedLocationList.map(({ geo, detailedLocation }) => [pointKey(geo), detailedLocation]),
      ),
    }),
  },
  { resets: true },
)

export const getLastKnownGeolocation = (state: RootState): LatLng | null =>
  state.geolocation.lastKnownGeolocation

/** Where the person is. Nothing if only their network is known: that can be in another town. */
export const getDevicePosition = ({ geolocation }: RootState): LatLng | null =>
  geolocation.source === 'device' ? geolocation.lastKnownGeolocation : null

export const getDetailedLocationList = (state: RootState): LocatedAddress[] =>
  state.geolocation.detailedLocationList

export function getDetailedLocationByGeo(
  state: RootState,
  point: LatLng,
): DetailedLocation | typeof PENDING | undefined {
  const known = getDetailedLocationList(state).find(({ geo }) => isSameAddress(geo, point))
  return known?.detailedLocation ?? state.geolocation.detailedLocationMap[pointKey(point)]
}
