import type { SearchAlertInput } from '../contract/listings/searchAlerts'
import type { LatLng } from '../contract/values'
import type { Person } from './people'

export const alertInput = (
  geo_location: LatLng,
  terms: Partial<SearchAlertInput> = {},
): SearchAlertInput => ({
  search_keyword: '',
  enabled: true,
  price_enabled: 'min_price' in terms || 'max_price' in terms,
  min_price: null,
  max_price: null,
  currency: 'GBP',
  category_enabled: 'categories' in terms,
  categories: [],
  geo_location,
  geo_text: 'At sea',
  geo_radius_type: 'far',
  custom_radius: null,
  ...terms,
})

/** Returns the alert's typeless id. */
export async function saveAlert(person: Person, place: LatLng, terms: Partial<SearchAlertInput>) {
  const { ok } = await person.call('tolvane:registerSearchAlert', alertInput(place, terms), {})
  return ok?.search_alert_id ?? ''
}
