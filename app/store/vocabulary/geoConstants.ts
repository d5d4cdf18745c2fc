/** The oldest cached device position that a request accepts, in milliseconds. */
export const GEOLOCATION_MAX_AGE = 60_000
export const GEOLOCATION_DEFAULT_TIMEOUT = 10_000
export const GEOLOCATION_MAX_RETRY = 3
/** Only a device position will do: no falling back to the position of the IP address. */
export const GEOLOCATION_REQUIRE_LEVEL_DEVICE = 'device'

/** The walkable section around the user. */
export const GEO_RADIUS_TYPE_NEAR = 'near'
export const GEO_RADIUS_TYPE_FAR = 'far'
export type { GeoRadiusType } from '../../../contract/listings/feeds'

/** Where a map opens while no position is known. */
export const FALLBACK_GEOLOCATION = { lat: 51.509865, lng: -0.118092 }

export const DEFAULT_GEO_RADIUS_IN_METER = 100_000
/** The radius of listing queries when neither the feed, the user nor the server sets one. */
export const PRODUCT_QUERY_DEFAULT_DISTANCE_IN_METERS = 5000
