import type { RecordOf } from '../../contract/records'
import { reference, sameIds, typeless } from '../../contract/values'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { acrossBlocksOf } from '../people/people'
import { notAllowed, notFound } from '../refusals'
import { SUPPORT_ID } from '../seed/basics'
import { mayBeAddedBy } from '../social/follows'
import { addRows, closeToFormerMembers, dropRowsOfFormerMembers, renewLink } from './inboxRows'
import { demandNoBlock, isMember, memberIdsOf, requireTopicOf, roleIn, sidesOf, type Topic } from './members'
import { postMessages } from './postMessages'

// The people who are brought into an item chat besides its two sides. They write, and take no step of the deal.

const withPeople = async (
  { records }: Context,
  members: RecordOf<'topic_tolvane_user'>[],
  others: readonly string[] = [],
) => ({
  topic_tolvane_users: members,
  tolvane_users: await records.getMany('tolvane_user', [
    ...others,
    ...members.flatMap(({ tolvane_user, invited_by }) => [
      tolvane_user.id,
      invited_by?.id ?? tolvane_user.id,
    ]),
  ]),
})

/** The extra members of these chats, with their inviters, and who has written last. */
export async function extraMembersOf(context: Context, topicIds: readonly string[]) {
  if (topicIds.length === 0) return withPeople(context, [])
  const writers = await context.query<{ id: string }>(sql`
    select fields->>'cached_message_sender_id' as id from topic
    where _id = any(${topicIds}) and fields->>'cached_message_sender_id' is not null`)
  return withPeople(
    context,
    await context.records.find('topic_tolvane_user', sql`topic = any(${topicIds})`),
    writers.map(({ id }) => id),
  )
}

async function admit(call: Call, topic: Topic, people: RecordOf<'tolvane_user'>[], inviterId: string) {
  const members = await call.records.insertMany(
    'topic_tolvane_user',
    people.map(({ _id }) => ({
      fields: {
        topic: reference('topic', topic._id),
        tolvane_user: reference('tolvane_user', _id),
        invited_by: reference('tolvane_user', inviterId),
      },
    })),
  )
  const drafts = people.map(
    (person) =>
      ({ senderId: inviterId, type: 'system:join_chat', content: person.display_full_name }) as const,
  )
  await postMessages(call, topic, drafts, { callerId: call.caller.id })
  return members
}

/**
 * Leaves out members, people without an account, people who don't follow the caller or accept no messages, and people
 * with a block between them and the caller or a side of the chat.
 */
export async function addMembers(call: Call, topicId: string, personIds: readonly string[]) {
  const topic = await requireTopicOf(call, topicId)
  await demandNoBlock(call, topic, call.caller.id)
  const present = [...sidesOf(topic), call.caller.id]
  const people = await call.records.find(
    'tolvane_user',
    sql`_id = any(${personIds}) and _id not in (${memberIdsOf(topic)}) and not is_anonymous and _id <> ${SUPPORT_ID}
      and exists (select from priv_user where _id = tolvane_user._id and active_state = 'active')
      and _id not in (${acrossBlocksOf(present)})
      and ${mayBeAddedBy(call.caller.id, sql`tolvane_user._id`)}`,
  )
  return withPeople(call, await admit(call, topic, people, call.caller.id))
}

/** The token alone tells who has invited. Returns the chat. */
export async function joinByLink(call: Call, topicId: string, token: string) {
  const { records, query, caller } = call
  const topic = await records.require('topic', topicId)
  if (await isMember(call, topic, caller.id)) {
    await addRows(call, topic, [caller.id])
    return topic
  }
  const [link] = await query<{ invited_by: string }>(
    sql`select invited_by from deep_link where target = ${topic.id} and parameters->>'token' = ${token}`,
  )
  if (!link) throw notAllowed()
  await demandNoBlock(call, topic, caller.id)
  await admit(call, topic, [await records.require('tolvane_user', caller.id)], link.invited_by)
  return topic
}

export async function reloadLink(call: Call, topicId: string) {
  const topic = await requireTopicOf(call, topicId)
  if (roleIn(topic, call.caller.id) === 'member') throw notAllowed()
  return renewLink(call, topic, call.caller.id)
}

const findMembership = ({ records }: Context, topic: Topic, personId: string) =>
  records.findOne('topic_tolvane_user', sql`topic = ${topic._id} and tolvane_user = ${typeless(personId)}`)

export async function leaveChat(call: Call, topicId: string) {
  const topic = await requireTopicOf(call, topicId)
  const membership = await findMembership(call, topic, call.caller.id)
  if (!membership) throw notAllowed()
  await call.records.delete(membership)
  await dropRowsOfFormerMembers(call, topic)
  await postMessages(call, topic, [{ senderId: call.caller.id, type: 'system:leave_chat' }])
}

export async function removeFromChat(call: Call, topicId: string, memberId: string) {
  const { records, caller } = call
  const topic = await requireTopicOf(call, topicId)
  const membership = await findMembership(call, topic, memberId)
  if (!membership) throw notFound()
  if (roleIn(topic, caller.id) === 'member' && !sameIds(membership.invited_by?.id, caller.id))
    throw notAllowed()
  await records.delete(membership)
  await closeToFormerMembers(call, topic)
  const { display_full_name: content } = await records.require('tolvane_user', memberId)
  await postMessages(call, topic, [{ senderId: caller.id, type: 'system:remove_user', content }])
}
