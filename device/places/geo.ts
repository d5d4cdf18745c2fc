import { membersOf, textOf } from '../core/answers'
import { deviceState, facility } from '../core/facility'
import { ignore } from '../core/settling'
import { atlas } from './system/atlas'
import { positioning } from './system/positioning'

export interface Point {
  lat: number
  lng: number
}

const ADDRESS_PARTS = [
  'countryCode',
  'route',
  'postalCode',
  'neighborhood',
  'sublocality',
  'locality',
  'city',
  'formattedAddress',
] as const

export type DetailedLocation = Partial<Record<(typeof ADDRESS_PARTS)[number], string>>

export interface GeoIp {
  country_code: string
  city: string
  latitude: number
  longitude: number
}

export const GeolocationModule = facility('GeolocationModule', {
  /** Rejects for a point at sea. */
  async getCountryCodeByLatLng(lat: number, lng: number) {
    const countryCode = await atlas.countryAt({ lat, lng })
    if (!countryCode) throw new Error('The position lies in no country')
    return { countryCode }
  },
})

const systemAddress = async (point: Point, isWanted = false) =>
  isWanted ? positioning.addressAt(point).catch(ignore) : undefined

const backendAddress = async ({ lat, lng }: Point) => membersOf(await atlas.ask('address', { lat, lng }))

export async function getDetailedLocation(
  point: Point,
  options: { preferNativeModule?: boolean } = {},
): Promise<DetailedLocation> {
  const address = (await systemAddress(point, options.preferNativeModule)) ?? (await backendAddress(point))
  return Object.fromEntries(
    ADDRESS_PARTS.flatMap((part) => (textOf(address[part]) ? [[part, textOf(address[part])]] : [])),
  )
}

/** The name of the place, possibly "". */
export async function getLocationAddress(point: Point, preferNativeModule = false) {
  const address = await systemAddress(point, preferNativeModule)
  return address?.sublocality ?? address?.city ?? textOf((await backendAddress(point)).name)
}

/** The country of the last geo-IP answer, which a browser gives in place of a SIM's. */
export const networkCountry = deviceState(() => ({ code: '' }))

/** Where the network address lies; null when that cannot be found out. */
export async function geoip(): Promise<GeoIp | null> {
  const { latitude, longitude, country_code, city } = membersOf(await atlas.geoip().catch(ignore))
  if (typeof latitude !== 'number' || typeof longitude !== 'number') return null
  networkCountry().code = textOf(country_code)
  return { latitude, longitude, country_code: textOf(country_code), city: textOf(city) }
}

const SAME_PLACE_METRES = 50
const METRES_PER_DEGREE = 111_195

export function isSameLocation(
  a: Point | null | undefined,
  b: Point | null | undefined,
  metres = SAME_PLACE_METRES,
) {
  if (!a || !b) return false
  // Over so short a way the earth is flat.
  const degrees = Math.hypot(a.lat - b.lat, (a.lng - b.lng) * Math.cos((a.lat * Math.PI) / 180))
  return degrees * METRES_PER_DEGREE <= metres
}

export const isSameAddress = isSameLocation
