import type { LatLng } from '../values'

/** The answer of `geo/address`. At sea both texts are empty and nothing else is known. */
export interface Address {
  /** What to call the place on a listing; never finer than a neighbourhood. */
  name: string
  formattedAddress: string
  countryCode?: string
  route?: string
  postalCode?: string
  neighborhood?: string
  sublocality?: string
  locality?: string
  city?: string
}

/** `geo/places` answers a list of these, best first. */
export interface PlacePrediction {
  placeID: string
  primaryText: string
  fullText: string
}

/** The answer of `geo/place/<placeID>`. */
export interface Place extends LatLng {
  name: string
}

/** The answer of `json/`: where a network address is thought to be. */
export interface NetworkPosition {
  latitude: number
  longitude: number
  country_code?: string
  city?: string
}
