import type { SearchAlertInput } from '../../../contract/listings/searchAlerts'
import { callFunction, passing, quietly } from './functionWrappers'

/** Fails without telling the person, since a search with a keyword registers its alert unasked. */
export const registerSearchAlert = (
  alert: SearchAlertInput,
  { countryCode, moves }: { countryCode?: string; moves?: string },
) => quietly('tolvane:registerSearchAlert')(alert, { country_code: countryCode, moves })

export const unregisterSearchAlert = passing('tolvane:unregisterSearchAlert')

export const updateSearchAlertGeoAndRadius = (
  alertId: string,
  lat: number,
  lng: number,
  placeName: string,
  radiusInMeters: number,
) =>
  callFunction('tolvane:updateSearchAlertGeoAndRadius', {
    search_alert_id: alertId,
    lat,
    lng,
    geo_text: placeName,
    radius_in_meter: radiusInMeters,
  })
