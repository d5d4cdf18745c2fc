import { type AnyPoint, toLatLng } from '../../contract/values'
import { METRES_PER_MILE } from './messageRuntime'

export const METRES_PER = { km: 1000, mi: METRES_PER_MILE }

const EARTH_RADIUS_KM = 6371

type MaybePoint = AnyPoint | null | undefined

const toRadians = (degrees: number) => (degrees * Math.PI) / 180

function radiansOf(point: MaybePoint): [latitude: number, longitude: number] {
  if (!point) return [Number.NaN, Number.NaN]
  const { lat, lng } = toLatLng(point)
  return [toRadians(lat), toRadians(lng)]
}

/** The great-circle distance; NaN when a point is missing or has no coordinates. */
export function calculateDistanceInKm(from: MaybePoint, to: MaybePoint): number {
  const [fromLatitude, fromLongitude] = radiansOf(from)
  const [toLatitude, toLongitude] = radiansOf(to)
  const haversine =
    Math.sin((toLatitude - fromLatitude) / 2) ** 2 +
    Math.cos(fromLatitude) * Math.cos(toLatitude) * Math.sin((toLongitude - fromLongitude) / 2) ** 2
  // Rounding can carry opposite points of the globe just past 1.
  return EARTH_RADIUS_KM * 2 * Math.asin(Math.sqrt(Math.min(haversine, 1)))
}

export const calculateDistanceInMeter = (from: MaybePoint, to: MaybePoint): number =>
  calculateDistanceInKm(from, to) * 1000
