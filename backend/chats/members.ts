import { CHAT_RECORD_TYPES, type ChatRecordType } from '../../contract/deals/chatRecords'
import type { AnyRecord, RecordOf } from '../../contract/records'
import { isTypedId, sameIds, typeless } from '../../contract/values'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { type Sql, sql } from '../database/sql'
import { acrossBlocksOf, blockBetween } from '../people/people'
import { namedRefusal, notAllowed, notFound } from '../refusals'

export const isChat = (record: AnyRecord): record is Chat =>
  (CHAT_RECORD_TYPES as readonly string[]).includes(record.recordType)

export type Topic = RecordOf<'topic'>
export type Chat = RecordOf<ChatRecordType>

/** `member` is everybody but the two sides of an item chat. */
export type Role = 'seller' | 'buyer' | 'member'

export interface Member {
  id: string
  /** The name of the person's own channel. */
  channel: string
  isAnonymous: boolean
}

export function roleIn(chat: Chat, personId: string): Role {
  if (chat.recordType !== 'topic') return 'member'
  if (sameIds(chat.product_owner.id, personId)) return 'seller'
  return sameIds(chat.product_buyer.id, personId) ? 'buyer' : 'member'
}

/** The two people whose chat it is, typeless; a group has none. */
export function sidesOf(chat: Chat): string[] {
  if (chat.recordType === 'group_topic') return []
  const sides =
    chat.recordType === 'topic'
      ? [chat.product_owner, chat.product_buyer]
      : [chat.left_tolvane_user, chat.right_tolvane_user]
  return sides.map(({ id }) => typeless(id))
}

/**
 * The condition that a row of the table `product_team` counts. A team that moderation has closed does not, nor one in which
 * somebody is across a block with one of the two sides: they could bring in anybody.
 */
export const isTeamOf = (
  owner: Sql,
  buyer: Sql,
) => sql`"group" not in (select _id from "group" where disabled) and not exists (
  select from group_tolvane_user mate
  where mate."group" = product_team."group" and (${blockBetween(sql`mate.tolvane_user`, owner)} or ${blockBetween(sql`mate.tolvane_user`, buyer)}))`

/** A statement that answers the ids of all members. Nobody reads along across a block with a side of an item chat. */
export function memberIdsOf(chat: Chat): Sql {
  if (chat.recordType === 'group_topic')
    return sql`select tolvane_user from group_tolvane_user where "group" = ${typeless(chat.group.id)}`
  const sides = sql`select unnest(${sidesOf(chat)}::text[])`
  if (chat.recordType === 'direct_topic') return sides
  return sql`${sides}
    union (select tolvane_user from topic_tolvane_user where topic = ${chat._id}
      union select tolvane_user from group_tolvane_user join product_team using ("group")
        where product = ${typeless(chat.product.id)} and ${isTeamOf(sql`${typeless(chat.product_owner.id)}`, sql`${typeless(chat.product_buyer.id)}`)}
      except (${acrossBlocksOf(sidesOf(chat))}))`
}

export const membersOf = ({ query }: Context, chat: Chat) =>
  query<Member>(
    sql`select _id as id, fields->>'pubsub_channel' as channel, fields->'is_anonymous' = 'true' as "isAnonymous"
      from priv_user where _id = any(array(${memberIdsOf(chat)}))`.prepared(),
  )

export const isMember = async ({ query }: Context, chat: Chat, personId: string) =>
  sidesOf(chat).includes(personId) ||
  (await query(sql`select 1 where ${personId} in (${memberIdsOf(chat)})`.prepared())).length > 0

export async function demandMember(context: Context, chat: Chat, personId: string) {
  if (!(await isMember(context, chat, personId))) throw notAllowed()
}

/** Refuses if any of these people has blocked another, and tells whether it was the caller. */
export async function demandNoBlockBetween({ query }: Context, callerId: string, ...others: string[]) {
  const people = [callerId, ...others]
  const blocks = await query<{ block_by: string }>(
    sql`select block_by from blocked_user
      where block_by = any(${people}) and block_user = any(${people})`.prepared(),
  )
  if (blocks.some(({ block_by }) => block_by === callerId)) throw namedRefusal('sender_blocked_recipient')
  if (blocks.length > 0) throw namedRefusal('sender_is_blocked_by_recipient')
}

/**
 * A block between the two sides stops everybody in their chat, or each could go on through friends. One between a side
 * and somebody else there stops that person.
 */
export const demandNoBlock = (context: Context, chat: Chat, callerId: string) =>
  demandNoBlockBetween(context, callerId, ...sidesOf(chat))

/** The chat that a typed id names, for one of its members. */
export async function requireChatOf(call: Call, given: string): Promise<Chat> {
  const type = CHAT_RECORD_TYPES.find((name) => isTypedId(name, given))
  const [chat] = type ? await call.records.getMany(type, [given]) : []
  if (!chat) throw notFound()
  await demandMember(call, chat, call.caller.id)
  return chat
}

/** The same for an item chat, by its id in either form. */
export async function requireTopicOf(call: Call, topicId: string): Promise<Topic> {
  const topic = await call.records.require('topic', topicId)
  await demandMember(call, topic, call.caller.id)
  return topic
}
