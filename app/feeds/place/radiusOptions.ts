import type { LatLng } from '../../../contract/values'
import type { Region } from '../../../device/map/MapView'
import { METRES_PER_MILE } from '../../i18n/messageRuntime'
import type { DistanceUnit } from '../../store/appLevel/deviceSettings'
import { PRODUCT_QUERY_DEFAULT_DISTANCE_IN_METERS } from '../../store/vocabulary/geoConstants'

/** In the person's unit. The first, null, is the whole country. */
export type RadiusOptions = readonly (number | null)[]

const METRES_PER_DEGREE = 111_000
/** How many radii the map is wide. */
const SPAN = 2.5

export const metresIn = (unit: DistanceUnit) => (unit === 'km' ? 1000 : METRES_PER_MILE)

export const unitNameOf = (unit: DistanceUnit) => (unit === 'km' ? 'km' : 'miles')

/** A radius that is none of the options counts as the whole country. */
export function optionOfRadius(options: RadiusOptions, unit: DistanceUnit, metres?: number | null): number {
  const fits = (value: number | null) => value && metres && Math.abs(value * metresIn(unit) - metres) < 1
  return Math.max(options.findIndex(fits), 0)
}

/** Shows all of the circle, also far from the equator, where a degree of longitude is short. */
export function regionAround({ lat, lng }: LatLng, radiusInMeter: number): Region {
  const degrees = (SPAN * (radiusInMeter || PRODUCT_QUERY_DEFAULT_DISTANCE_IN_METERS)) / METRES_PER_DEGREE
  return {
    latitude: lat,
    longitude: lng,
    latitudeDelta: degrees,
    longitudeDelta: degrees / Math.cos((lat * Math.PI) / 180),
  }
}
