import type { LatLng } from '../../../contract/values'
import type { DetailedLocation } from '../../../device/places/geo'
import { calculateDistanceInKm } from '../../i18n/distance'

const WALKING_DISTANCE_KM = 5

/** Without a known position nothing is too far. */
export const isTooFarToHelp = (here: LatLng | null | undefined, place: LatLng) =>
  calculateDistanceInKm(here, place) > WALKING_DISTANCE_KM

/** Where a look-up names no street, the next best name stands in. */
export const withRoute = (found: DetailedLocation): DetailedLocation => ({
  ...found,
  route: found.route || found.formattedAddress?.split(',')[0] || found.neighborhood,
})

/** "High Street, SW1A" */
export const placeTextOf = ({ route, city, postalCode }: DetailedLocation) =>
  [route || city, postalCode?.split(' ')[0]].filter(Boolean).join(', ')

/** The pictures are for everybody to see, so they name the district. In many countries a postcode names the street. */
export const publicPlaceTextOf = ({ neighborhood, sublocality, city }: DetailedLocation) =>
  neighborhood || sublocality || city || ''
