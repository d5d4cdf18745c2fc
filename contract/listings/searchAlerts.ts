import type { RecordOf } from '../records'
import type { AnyPoint, LatLng, NoReply } from '../values'
import type { SearchAlert } from './listingRecords'

export type SearchAlertInput = Omit<SearchAlert, 'owner' | 'a_owner' | 'geo_location' | 'geo_distance'> & {
  geo_location: AnyPoint
}

export interface SearchAlertFunctions {
  /**
   * If the caller has the same alert already, that one is answered. Otherwise the alert that `moves` names is changed
   * into this one. A reply without `ok` is a failure.
   */
  'tolvane:registerSearchAlert': (
    alert: SearchAlertInput,
    options: { country_code?: string; moves?: string },
  ) => {
    search_alert_count: number
    ok?: { search_alert_id: string; geo_radius_type: string; is_new: boolean }
  }
  'tolvane:unregisterSearchAlert': (alertId: string) => NoReply
  /** A radius of 0 is the whole country. */
  'tolvane:updateSearchAlertGeoAndRadius': (
    request: LatLng & { search_alert_id: string; geo_text: string; radius_in_meter: number },
  ) => { search_alert: RecordOf<'search_alert'> }
}
