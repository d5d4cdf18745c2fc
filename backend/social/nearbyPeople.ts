import type { LatLng } from '../../contract/values'
import type { Paging } from '../../contract/wire/arguments'
import type { Call } from '../api/call'
import { sql } from '../database/sql'
import { blurredColumns } from '../records/blur'
import { SUPPORT_ID } from '../seed/basics'
import { isListedFor } from './visibility'

/** The order is by blurred positions, or asking from many points would give away where somebody lives. */
const BLUR_METRES = 500

/** A town is searched before the world is. */
const REACHES_IN_METRES = [3000, 50_000, 21_000_000]

function peopleWithin({ records, caller }: Call, request: LatLng & Paging, metres: number) {
  const { lat, lng } = blurredColumns({ lat: sql`lat`, lng: sql`lng` }, BLUR_METRES)
  const centre = sql`ll_to_earth(${request.lat}, ${request.lng})`
  return records.select(
    'tolvane_user',
    sql`
    select tolvane_user.* from (
      select id, earth_distance(${centre}, ll_to_earth(${lat}, ${lng})) as distance from person
      where lat is not null and earth_box(${centre}, ${metres + BLUR_METRES}) @> ll_to_earth(lat, lng)) near
    join tolvane_user on _id = near.id
    where distance <= ${metres} and near.id not in (${caller.id}, ${SUPPORT_ID})
      and fields->>'display_full_name' <> '' and ${isListedFor(caller.id, sql`near.id`)}
    order by distance, near.id limit ${request.limit} offset ${request.offset}`,
  )
}

/** Registered people, the nearest first. */
export async function nearbyPeople(call: Call, request: LatLng & Paging) {
  let page: Awaited<ReturnType<typeof peopleWithin>> = []
  for (const metres of REACHES_IN_METRES) {
    if (page.length < request.limit) page = await peopleWithin(call, request, metres)
  }
  return page
}
