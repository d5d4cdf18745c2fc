import { randomUUID } from 'node:crypto'
import type { OwnRecords } from '../../contract/people/account'
import { ANONYMOUS_USER_NAME } from '../../contract/people/nameRules'
import {
  type PrivUser,
  type TolvaneUser,
  USER_COUNTERS,
  VERIFIED_FLAGS,
} from '../../contract/people/peopleRecords'
import { geoPoint, type LatLng } from '../../contract/values'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { type Sql, sql } from '../database/sql'
import { randomToken } from '../secrets'

export interface NewPerson {
  anonymous: boolean
  id?: string
  createdAt?: Date
  profile?: Partial<TolvaneUser>
  account?: Partial<PrivUser>
}

const filled = <Name extends string, Value>(names: readonly Name[], value: Value) =>
  Object.fromEntries(names.map((name) => [name, value])) as Record<Name, Value>

/** Makes the records that share a person's id, and the row of what the server alone knows about them. */
export async function createPerson(
  { records, query }: Context,
  { anonymous, id = randomUUID(), createdAt, profile, account }: NewPerson,
): Promise<OwnRecords> {
  const envelope = { id, ownerId: id, createdAt }
  const name = anonymous ? ANONYMOUS_USER_NAME : ''
  await query(sql`insert into person (id) values (${id})`)
  if (anonymous) await records.insert('a_user', { friend_count: 0 }, envelope)
  return {
    tolvane_user: await records.insert(
      'tolvane_user',
      {
        ...filled(USER_COUNTERS, 0),
        ...filled([...VERIFIED_FLAGS, 'disabled', 'is_shutdown', 'is_snoozed'], false),
        display_full_name: name,
        display_first_name: name,
        is_anonymous: anonymous,
        ...profile,
      },
      envelope,
    ),
    priv_user: await records.insert(
      'priv_user',
      {
        is_anonymous: anonymous,
        active_state: 'active',
        fullName: '',
        login_channels: [],
        pubsub_channel: `user/${randomToken(24)}`,
        ...(!anonymous && { receive_messages_and_offer_from_seller: true }),
        ...account,
      },
      envelope,
    ),
  }
}

export const ownRecords = async ({ records }: Context, personId: string): Promise<OwnRecords> => ({
  tolvane_user: await records.require('tolvane_user', personId),
  priv_user: await records.require('priv_user', personId),
})

/** The last known position feeds "nearby"; it is never sent to anybody else. */
export async function movePerson({ query, records }: Context, personId: string, position: LatLng) {
  await query(sql`update person set lat = ${position.lat}, lng = ${position.lng} where id = ${personId}`)
  const anonymous = await records.get('a_user', personId)
  if (anonymous) await records.update(anonymous, { geo: geoPoint(position) })
}

export async function markSeen({ query }: Queries, personIds: readonly string[]) {
  await query(sql`update person set last_seen_at = now() where id = any(${personIds})`)
}

/** The condition that one has blocked the other. */
export const hasBlocked = (one: Sql, other: Sql) =>
  sql`exists (select from blocked_user where (block_by, block_user) = (${one}, ${other}))`

/** The condition that one of the two has blocked the other. */
export const blockBetween = (one: Sql, other: Sql) =>
  sql`exists (select from blocked_user where (block_by, block_user) in ((${one}, ${other}), (${other}, ${one})))`

/** The people whom a block keeps from any of these. */
export const acrossBlocksOf = (personIds: readonly string[]) => sql`
  select block_user from blocked_user where block_by = any(${personIds})
  union select block_by from blocked_user where block_user = any(${personIds})`

export const isBlockBetween = async ({ query }: Context, one: string, other: string) =>
  (await query(sql`select 1 where ${blockBetween(sql`${one}`, sql`${other}`)}`)).length > 0
