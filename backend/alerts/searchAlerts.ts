import type { SearchAlert } from '../../contract/listings/listingRecords'
import type { SearchAlertInput } from '../../contract/listings/searchAlerts'
import { geoPoint, type LatLng, reference, sameIds, toLatLng } from '../../contract/values'
import { spendOwnAllowance } from '../api/allowances'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { RADIUS_METRES } from '../feeds/stretches'
import { recountAlerts } from '../people/counters'
import { metresBetween } from '../places/geometry'
import { notFound } from '../refusals'

/** A phone that does not move still reports positions up to this far apart. */
const SAME_PLACE_METRES = 100

export interface Holder {
  id: string
  isAnonymous: boolean
}

/** Without a radius an alert reaches as far as a search does. */
const areaOf = (centre: LatLng, radius: number | null) => ({
  geo_location: geoPoint(centre),
  custom_radius: radius || null,
  geo_distance: radius || RADIUS_METRES.far,
})

const termsOf = (alert: SearchAlert) =>
  JSON.stringify([
    alert.search_keyword.trim().toLowerCase(),
    alert.category_enabled ? alert.categories.toSorted() : [],
    alert.price_enabled ? [alert.min_price, alert.max_price] : [null, null],
    Math.round(alert.geo_distance),
  ])

export const isSameAlert = (one: SearchAlert, other: SearchAlert) =>
  termsOf(one) === termsOf(other) &&
  metresBetween(toLatLng(one.geo_location), toLatLng(other.geo_location)) <= SAME_PLACE_METRES

export const enabledAlertsOf = ({ records }: Context, personId: string) =>
  records.find('search_alert', sql`(owner = ${personId} or a_owner = ${personId}) and enabled`)

/**
 * The app registers an alert again after every refresh of a search, so an equal one that exists is answered instead,
 * and the one that `movedId` names ends. Without an equal one, the named one is changed into the new one.
 */
export async function registerAlert(
  context: Context,
  holder: Holder,
  input: SearchAlertInput,
  movedId?: string,
) {
  const wanted: SearchAlert = {
    ...input,
    ...areaOf(toLatLng(input.geo_location), input.custom_radius),
    ...(holder.isAnonymous
      ? { a_owner: reference('a_user', holder.id) }
      : { owner: reference('tolvane_user', holder.id) }),
    enabled: true,
  }
  const held = await enabledAlertsOf(context, holder.id)
  const same = held.find((alert) => isSameAlert(alert, wanted))
  const moved = held.find(({ _id }) => _id === movedId && _id !== same?._id)
  if (same && moved) await unregisterAlert(context, holder, moved._id)
  if (same) return { alert: same, count: held.length - (moved ? 1 : 0), isNew: false }
  if (moved) return { alert: await context.records.update(moved, wanted), count: held.length, isNew: false }
  await spendOwnAllowance(context, 'searchAlerts', holder.id)
  const alert = await context.records.insert('search_alert', wanted)
  await recountAlerts(context, [holder.id])
  return { alert, count: held.length + 1, isNew: true }
}

async function requireAlertOf({ records }: Context, holder: Holder, alertId: string) {
  const alert = await records.require('search_alert', alertId)
  if (!sameIds((alert.owner ?? alert.a_owner)?.id, holder.id)) throw notFound()
  return alert
}

/** The record stays, for the inbox rows that name it. */
export async function unregisterAlert(context: Context, holder: Holder, alertId: string) {
  await context.records.update(await requireAlertOf(context, holder, alertId), { enabled: false })
  await recountAlerts(context, [holder.id])
}

export async function moveAlert(
  context: Context,
  holder: Holder,
  move: LatLng & { search_alert_id: string; geo_text: string; radius_in_meter: number },
) {
  const alert = await requireAlertOf(context, holder, move.search_alert_id)
  return context.records.update(alert, { ...areaOf(move, move.radius_in_meter), geo_text: move.geo_text })
}
