import type { ArgumentsOf } from '../../contract/functions'
import type { GroupKind, GroupList } from '../../contract/groups/groups'
import { type LatLng, reference } from '../../contract/values'
import type { Paging } from '../../contract/wire/arguments'
import { confirmed } from '../api/allowances'
import type { Call, Checked } from '../api/call'
import { allOf, rawSql, type Sql, sql } from '../database/sql'
import { isWithin, nearness } from '../places/areas'
import { middleColumns } from '../records/blur'

const POPULAR_WITHIN_METRES = 100_000
const PLACE = { lat: sql`geo_lat`, lng: sql`geo_lng` }

/** As ISO text, which sorts like the time. */
const LAST_ACTIVE = sql`(fields->'last_active_at'->>'$date') collate "C"`

export const groupIndexes = `
  create index on "group" (geo_lat, geo_lng) where is_public;
  create index on deep_link ((parameters->>'token'))`

const blurredPlace = middleColumns(
  middleColumns({ lat: rawSql('geo_lat'), lng: rawSql('geo_lng') }, 300),
  300,
)

/** Groups from before kept the place where their founder stood, and some have lost their only admin. */
export const mendedGroups = `
  update "group" set fields = jsonb_set(fields, '{geo}', jsonb_build_object(
    '$type', 'geo', '$lat', ${blurredPlace.lat.compile([])}, '$lng', ${blurredPlace.lng.compile([])}))
  where geo_lat is not null;

  update group_tolvane_user set fields = jsonb_set(fields, '{role}', '"admin"')
  where _id in (
    select distinct on ("group") _id from group_tolvane_user
    where "group" not in (select "group" from group_tolvane_user where fields->>'role' = 'admin')
    order by "group", _created_at, _id)`

type Around = Paging & { geo: LatLng }

async function publicGroups(
  call: Call,
  where: Sql,
  order: Sql,
  { limit, offset }: Paging,
): Promise<GroupList> {
  const { records, caller } = call
  const groups = await records.find('group', sql`is_public and not disabled and ${where}`, {
    orderBy: sql`${order}, _id`,
    limit,
    offset,
  })
  const mine = await records.find(
    'group_tolvane_user',
    sql`tolvane_user = ${caller.id} and "group" = any(${groups.map(({ _id }) => _id)})`,
  )
  return { groups, joined_group_typed_ids: mine.map(({ group }) => group.id) }
}

/** Anybody may put anybody into a group, so its size alone says little. Example groups were founded by the server. */
export const popularGroups = (call: Call, request: Around) =>
  publicGroups(
    call,
    sql`${isWithin(PLACE, request.geo, POPULAR_WITHIN_METRES)}
      and ("group"._owner_id = 'server' or ${confirmed(sql`"group"._owner_id`)})`,
    sql`fields->'member_count' desc`,
    request,
  )

export function nearestGroups(call: Call, request: Around & { type?: GroupKind | 'all'; keyword?: string }) {
  const { geo, type = 'all', keyword } = request
  const where = allOf([
    type !== 'all' && sql`fields->>'group_type' = ${type}`,
    keyword !== undefined && sql`strpos(lower(name), lower(${keyword.trim()})) > 0`,
  ])
  return publicGroups(call, where, sql`${nearness(PLACE, geo)} desc nulls last`, request)
}

export async function joinedGroups(
  call: Call,
  ...[request]: Checked<ArgumentsOf<'tolvane:query_my_joined_groups'>>
) {
  const { limit, offset, is_public, product_typed_id } = request
  const where = allOf([
    sql`not disabled and _id in (select "group" from group_tolvane_user where tolvane_user = ${call.caller.id})`,
    is_public !== null && sql`is_public = ${is_public}`,
    // For the first page the time that the phone sends is ignored: its clock may be slow.
    offset > 0 && sql`${LAST_ACTIVE} < ${new Date(request.last_active_at_in_ms).toISOString()}`,
  ])
  // Groups of the same millisecond stay on one page, since the next begins before it.
  const page = limit < 0 ? sql`` : sql`fetch first (${limit}::integer) rows with ties`
  const groups = await call.records.select(
    'group',
    sql`select * from "group" where ${where} order by ${LAST_ACTIVE} desc ${page}`,
  )
  const ids = groups.map(({ id }) => id)
  const teams = product_typed_id
    ? await call.records.find('product_team', { product: reference('product', product_typed_id) })
    : undefined
  const updaters = await call.records.getMany(
    'tolvane_user',
    groups.flatMap((group) => group.last_updated_by?.id ?? []),
  )
  return {
    groups: groups.map((group) => ({
      ...group,
      $transient: { last_updated_by: updaters.find(({ id }) => id === group.last_updated_by?.id) },
    })),
    joined_group_typed_ids: ids,
    team_added_group_typed_ids: teams?.map(({ group }) => group.id).filter((id) => ids.includes(id)),
  }
}
