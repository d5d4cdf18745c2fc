import { isTypedId, typeless } from '../../contract/values'
import type { Paging } from '../../contract/wire/arguments'
import type { Call } from '../api/call'
import { memberIdsOf, requireChatOf, sidesOf } from '../chats/members'
import { type Sql, sql } from '../database/sql'
import { findMembership, notInvitable } from '../groups/access'
import { tellOfCaller } from '../notices/push'
import { recountPeople } from '../people/counters'
import { acrossBlocksOf } from '../people/people'
import { notAllowed } from '../refusals'
import { isListedFor } from './visibility'

export async function follow(call: Call, personId: string) {
  const { query, records, caller } = call
  await records.require('tolvane_user', personId)
  const listed = await query(sql`select 1 where ${isListedFor(caller.id, sql`${personId}`)}`)
  if (personId === caller.id || listed.length === 0) throw notAllowed()
  const added = await query(
    sql`insert into follow values (${caller.id}, ${personId}) on conflict do nothing returning 1`,
  )
  if (added.length === 0) return
  await recountPeople(call, [caller.id, personId])
  await tellOfCaller(call, {
    to: personId,
    did: 'is now following you',
    tolvane_notification_type: 'new_friend',
  })
}

export async function unfollow(call: Call, personId: string) {
  await call.query(
    sql`delete from follow where follower_id = ${call.caller.id} and followed_id = ${personId}`,
  )
  await recountPeople(call, [call.caller.id, personId])
}

// Statements that answer people as `id`, with the time of the follow.

export const followersOf = (personId: string) =>
  sql`select follower_id as id, created_at from follow where followed_id = ${personId}`

export const followedBy = (personId: string) =>
  sql`select followed_id as id, created_at from follow where follower_id = ${personId}`

/** The condition of `pageOf` that a person is among those of another statement. */
export const isAmong = (people: Sql) => sql`candidate.id in (select id from (${people}) others)`

export async function myFollowIds({ query, caller }: Call) {
  const idsOf = async (people: Sql) => (await query<{ id: string }>(people)).map(({ id }) => id)
  return {
    following_tolvane_user_ids: await idsOf(followedBy(caller.id)),
    follower_tolvane_user_ids: await idsOf(followersOf(caller.id)),
  }
}

/** Those of `people` whom the caller may see, the oldest follow first. `condition` speaks of `candidate.id`. */
export function pageOf({ records, caller }: Call, people: Sql, paging: Paging, condition = sql`true`) {
  return records.select(
    'tolvane_user',
    sql`
    select tolvane_user.* from (${people}) candidate join tolvane_user on _id = candidate.id
    where ${isListedFor(caller.id, sql`candidate.id`)} and ${condition}
    order by candidate.created_at, candidate.id limit ${paging.limit} offset ${paging.offset}`,
  )
}

/** The rule of the permission check for direct messages. */
export const acceptsMessagesOf = (senderId: string, personId = sql`candidate.id`) =>
  sql`${personId} <> ${senderId} and
    case (select fields->'dm_control'->>0 from priv_user asked where asked._id = ${personId})
      when 'nobody' then false
      when 'my_followers' then exists (select from follow
        where (follower_id, followed_id) in ((${senderId}, ${personId}), (${personId}, ${senderId})))
      else true
    end`

/** People are put into a group or a chat only by those whom they follow. Everybody else gets the link. */
export const mayBeAddedBy = (adderId: string, personId: Sql) =>
  sql`${personId} in (select id from (${followersOf(adderId)}) followers) and ${acceptsMessagesOf(adderId, personId)}`

async function barredFrom(call: Call, entityId: string): Promise<Sql> {
  if (!isTypedId('group', entityId)) {
    const chat = await requireChatOf(call, entityId)
    return sql`${memberIdsOf(chat)} union (${acrossBlocksOf(sidesOf(chat))})`
  }
  const { _id, is_public } = await call.records.require('group', entityId)
  // Who is missing from the answer tells who is in the group.
  if (!is_public && !(await findMembership(call, _id, call.caller.id))) throw notAllowed()
  return notInvitable(call, _id)
}

/** Of a person, their followers. Of a group or a chat, the caller's followers who could be invited to it. */
export async function followersOfEntity(call: Call, entityId: string, paging: Paging) {
  if (isTypedId('tolvane_user', entityId)) return pageOf(call, followersOf(typeless(entityId)), paging)
  const mayJoin = sql`candidate.id not in (${await barredFrom(call, entityId)})
    and ${acceptsMessagesOf(call.caller.id)}`
  return pageOf(call, followersOf(call.caller.id), paging, mayJoin)
}
