import { z } from 'zod'
import type { SearchAlertFunctions } from '../../contract/listings/searchAlerts'
import { moveAlert, registerAlert, unregisterAlert } from '../alerts/searchAlerts'
import { id, latitude, longitude, optional, point, price, text } from './checks'
import type { Family } from './family'

/** Nothing on earth is further away than this. */
const metres = z.number().min(0).max(20_000_000)

const textOr = (maxLength: number, otherwise: string) =>
  text(maxLength)
    .nullish()
    .transform((given) => given ?? otherwise)

const alertInput = z.object({
  search_keyword: text(500),
  enabled: z.boolean(),
  price_enabled: z.boolean(),
  min_price: price.nullable(),
  max_price: price.nullable(),
  currency: optional(text(10)),
  category_enabled: z.boolean(),
  categories: z.array(id).max(100),
  geo_location: point,
  geo_text: textOr(200, ''),
  geo_radius_type: textOr(20, 'far'),
  custom_radius: metres.nullable(),
})

export const searchAlertFunctions: Family<SearchAlertFunctions> = {
  'tolvane:registerSearchAlert': {
    access: 'token',
    args: [alertInput, z.object({ country_code: optional(text(10)), moves: optional(id) })],
    async run(call, input, { moves }) {
      const { alert, count, isNew } = await registerAlert(call, call.caller, input, moves)
      return {
        search_alert_count: count,
        ok: { search_alert_id: alert._id, geo_radius_type: alert.geo_radius_type, is_new: isNew },
      }
    },
  },

  'tolvane:unregisterSearchAlert': {
    access: 'token',
    args: [id],
    run: (call, alertId) => unregisterAlert(call, call.caller, alertId),
  },

  'tolvane:updateSearchAlertGeoAndRadius': {
    access: 'token',
    args: [
      z.object({
        search_alert_id: id,
        lat: latitude,
        lng: longitude,
        geo_text: textOr(200, ''),
        radius_in_meter: metres,
      }),
    ],
    run: async (call, move) => ({ search_alert: await moveAlert(call, call.caller, move) }),
  },
}
