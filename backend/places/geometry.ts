import type { LatLng } from '../../contract/values'

export const EARTH_RADIUS_METRES = 6_371_000
export const RADIAN = Math.PI / 180

export function metresBetween(a: LatLng, b: LatLng): number {
  const haversine = (degrees: number) => Math.sin((degrees * RADIAN) / 2) ** 2
  const chord =
    haversine(b.lat - a.lat) + Math.cos(a.lat * RADIAN) * Math.cos(b.lat * RADIAN) * haversine(b.lng - a.lng)
  return 2 * EARTH_RADIUS_METRES * Math.asin(Math.sqrt(Math.min(1, chord)))
}

/** Where one arrives after `metres` in the direction of `bearing`, in degrees from north. */
export function pointFrom(start: LatLng, metres: number, bearing: number): LatLng {
  const [angle, from, heading] = [metres / EARTH_RADIUS_METRES, start.lat * RADIAN, bearing * RADIAN]
  const lat = Math.asin(
    Math.sin(from) * Math.cos(angle) + Math.cos(from) * Math.sin(angle) * Math.cos(heading),
  )
  const east = Math.atan2(
    Math.sin(heading) * Math.sin(angle) * Math.cos(from),
    Math.cos(angle) - Math.sin(from) * Math.sin(lat),
  )
  return { lat: lat / RADIAN, lng: ((start.lng + east / RADIAN + 540) % 360) - 180 }
}
