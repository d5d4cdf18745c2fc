import type { LatLng } from '../../contract/values'
import type { Paging } from '../../contract/wire/arguments'
import type { Call } from '../api/call'
import { sql } from '../database/sql'
import { SHOWN_PLACE } from '../people/shownPlaces'
import { isWithin, nearness } from '../places/areas'
import { SUPPORT_ID } from '../seed/basics'
import { isListedFor } from './visibility'

/** A town is searched before the land around it. Who lives further away is not nearby. */
const REACHES_IN_METRES = [3000, 50_000]

function peopleWithin({ records, caller }: Call, request: LatLng & Paging, metres: number) {
  return records.select(
    'tolvane_user',
    sql`
    select tolvane_user.* from person join tolvane_user on _id = id
    where ${isWithin(SHOWN_PLACE, request, metres)} and id not in (${caller.id}, ${SUPPORT_ID})
      and fields->>'display_full_name' <> '' and ${isListedFor(caller.id, sql`id`)}
    order by ${nearness(SHOWN_PLACE, request)} desc, id limit ${request.limit} offset ${request.offset}`,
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
