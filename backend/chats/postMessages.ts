import { randomUUID } from 'node:crypto'
import { placeOfBuyer, wayOfBuyer } from '../../contract/blur'
import type { Message } from '../../contract/deals/chatRecords'
import { isSystemMessage, type MessageType } from '../../contract/deals/messageTypes'
import type { RecordOf } from '../../contract/records'
import { reference, toLatLng, typeless } from '../../contract/values'
import type { SenderGeo } from '../../contract/wire/arguments'
import { type Broadcast, broadcast } from '../channels/broadcast'
import type { Context } from '../context'
import { identifier, sql } from '../database/sql'
import { metresBetween } from '../places/geometry'
import { storedUnder } from '../records/ownIds'
import { present } from '../records/present'
import { type RecordRow, recordFromRow } from '../records/rows'
import { malformed } from '../refusals'
import { takeOverAlertRow, writeRows } from './inboxRows'
import { type Chat, type Member, membersOf, roleIn, type Topic } from './members'
import { notifyOfMessage } from './notices'
import { hasPreview, metadataAfter, senderOf } from './previews'
import { payForMessage } from './strangers'

type Stored = RecordOf<'message'>

export type Draft = Omit<Message, Chat['recordType'] | 'sender' | 'a_user_sender' | 'prev_message_id'> & {
  /** The one that the app has made, if it has. */
  id?: string
  /** The person who wrote it or, for a system message, whose step it records. */
  senderId: string
  type: MessageType
  /** What the inbox takes for `content`, where that differs. */
  preview?: string
}

export interface Posting {
  /** Who has caused the messages, and need not be told of them. By default that is each message's sender. */
  callerId?: string
  /** Nobody has caused them, so everybody is told. */
  byTimer?: boolean
  /** Where the caller was. */
  geo?: SenderGeo
  /** When the messages were sent, if not now. */
  at?: Date
  /** The messages are neither pushed nor mailed. */
  isSilent?: boolean
  /** Who misses them may lose money. */
  isVital?: boolean
}

/** The message that an earlier arrival of this call has stored under the app's id. */
export async function findRepeat(context: Context, messageId: string, chat: Chat | undefined) {
  const stored = await storedUnder(context, 'message', messageId)
  if (stored && (!chat || stored[chat.recordType]?.id !== chat.id))
    throw malformed('this message id belongs to another chat')
  return stored
}

/**
 * Appends messages to a chat, in this order and each at least a millisecond after the one before, brings the
 * inbox rows of all members up to date and tells them. Ordinary messages are pushed and mailed too. Who may post
 * is the caller's check. The number of statements does not grow with the number of members.
 */
export async function postMessages<Kind extends Chat>(
  context: Context,
  given: Kind,
  drafts: readonly Draft[],
  { callerId, byTimer, geo, at, isSilent, isVital }: Posting = {},
): Promise<{ chat: Kind; messages: Stored[] }> {
  const [{ chat: before, lastAt }, members] = await Promise.all([
    endOf(context, given),
    membersOf(context, given),
  ])
  const firstAt = Math.max(at?.getTime() ?? Date.now(), lastAt + 1)
  const messages = await store(context, before, drafts, { firstAt, members, geo, callerId })
  const last = messages.at(-1)
  if (!last) return { chat: before, messages }
  if (!byTimer) await payForMessage(context, before, members.find(({ id }) => id === senderOf(last))?.id)

  const summary = {
    first_message_id: before.first_message_id ?? reference('message', (messages[0] ?? last)._id),
    last_message_id: reference('message', last._id),
    cached_message: last.content,
    cached_message_type: last.type,
    metadata: messages.reduce(
      (metadata, message, index) => metadataAfter(before, metadata, message, drafts[index]?.preview),
      before.metadata,
    ),
  }
  const chat = (await context.records.update<Chat['recordType']>(
    before,
    { ...summary, ...(await noteInChat(context, before, messages, last)) },
    { updatedAt: new Date(Math.max(last.createdAt.getTime(), before.updatedAt.getTime() + 1)) },
  )) as Kind

  const actor = members.find(({ id }) => id === callerId)?.id
  const isNews = (message: Stored, readerId: string) =>
    (byTimer || readerId !== (actor ?? senderOf(message))) &&
    hasPreview(chat, message, roleIn(chat, readerId))
  const readers = members.map((member) => ({
    ...member,
    newlyUnread: messages.filter((message) => isNews(message, member.id)).length,
  }))
  if (before.recordType === 'topic' && !before.last_message_id) await takeOverAlertRow(context, before)
  const rowUpdates = await writeRows(context, chat, readers, last.createdAt)
  const updates = [...(await deliveries(context, chat, messages, members)), ...rowUpdates]
  await Promise.all([
    broadcast(context, ...updates),
    !isSilent && !isSystemMessage(last.type) && notifyOfMessage(context, chat, last, members, isVital),
  ])
  return { chat, messages }
}

/** Takes changed messages to whoever has the chat open. */
export const deliverAgain = async (context: Context, chat: Chat, messages: readonly Stored[]) =>
  broadcast(context, ...(await deliveries(context, chat, messages, await membersOf(context, chat))))

/**
 * The chat and the time of its last message. They are read anew, so that a copy from before an earlier posting of the
 * same call cannot break the chain.
 */
async function endOf<Kind extends Chat>({ query }: Context, chat: Kind) {
  const [row] = await query<RecordRow & { last_at: Date | null }>(
    sql`select *, (select _created_at from message
        where _id = split_part(chat.fields->'last_message_id'->>'$id', '/', 2)) as last_at
      from ${identifier(chat.recordType)} chat where _id = ${chat._id}`.prepared(),
  )
  return {
    chat: row ? (recordFromRow(chat.recordType, row) as Kind) : chat,
    lastAt: row?.last_at?.getTime() ?? 0,
  }
}

async function store(
  { records }: Context,
  chat: Chat,
  drafts: readonly Draft[],
  { firstAt, members, geo, callerId }: Posting & { firstAt: number; members: Member[] },
) {
  let previous = chat.last_message_id ?? null
  const chained = drafts.map(({ id = randomUUID(), senderId, preview: _, ...fields }, index) => {
    const sender = typeless(senderId)
    const asAnonymous =
      chat.recordType !== 'topic' && members.some((it) => it.id === sender && it.isAnonymous)
    const prev_message_id = previous
    previous = reference('message', id)
    return {
      id,
      createdAt: new Date(firstAt + index),
      fields: {
        content: '',
        ...fields,
        ...(sender === (callerId ?? sender) && {
          sender_geo: geo?.sender_geo,
          sender_shared_location: geo?.sender_shared_location,
        }),
        ...(asAnonymous
          ? { a_user_sender: reference('a_user', sender) }
          : { sender: reference('tolvane_user', sender) }),
        [chat.recordType]: reference(chat.recordType, chat._id),
        topic_id: chat._id,
        prev_message_id,
        should_send_push_noti: !isSystemMessage(fields.type),
      },
    }
  })
  const stored = await records.insertMany('message', chained)
  return stored.sort((a, b) => a.createdAt.getTime() - b.createdAt.getTime())
}

/** What only this kind of chat keeps about its messages. */
async function noteInChat(context: Context, chat: Chat, messages: readonly Stored[], last: Stored) {
  if (chat.recordType === 'topic') return noteInTopic(context, chat, messages, last)
  const cached_sender = reference('tolvane_user', senderOf(last))
  if (chat.recordType === 'group_topic') {
    await context.records.update(
      { recordType: 'group', _id: typeless(chat.group.id) },
      { last_active_at: last.createdAt, last_updated_by: cached_sender },
    )
  }
  return { cached_sender }
}

async function noteInTopic(context: Context, topic: Topic, messages: readonly Stored[], last: Stored) {
  const [fromOwner = [], fromBuyer = []] = ['seller', 'buyer'].map((role) =>
    messages.filter((message) => roleIn(topic, senderOf(message)) === role),
  )
  if (fromBuyer.length > 0 && !topic.buyer_message_count) await countOneMoreBuyer(context, topic)
  return {
    cached_message_sender_id: senderOf(last),
    timestamp: last.createdAt.toISOString(),
    owner_message_count: (topic.owner_message_count ?? 0) + fromOwner.length,
    buyer_message_count: (topic.buyer_message_count ?? 0) + fromBuyer.length,
    sent_normal_message: topic.sent_normal_message || fromBuyer.some(({ type }) => type === 'normal'),
    ...(await whereaboutsOfBuyer(context, topic, fromBuyer.at(-1))),
  }
}

async function countOneMoreBuyer({ records }: Context, topic: Topic) {
  const _id = typeless(topic.product.id)
  const others = await records.count(
    'topic',
    sql`product = ${_id} and (fields->>'buyer_message_count')::integer > 0`,
  )
  await records.update({ recordType: 'product', _id }, { topic_count: others + 1 })
}

/** A buyer who writes from this much farther away or nearer is somewhere else. */
const ELSEWHERE_METRES = 5000

/**
 * How far away the buyer is, taken from the first message that tells a place, and replaced once, by the first place
 * that comes from a device. With more distances an owner who moves the listing could work out where the buyer is. So there
 * is none any more once the buyer writes from somewhere else.
 */
async function whereaboutsOfBuyer({ records }: Context, topic: Topic, message: Stored | undefined) {
  const known = topic.buyer_distance
  if (!message?.sender_geo || known === null || (known !== undefined && !message.sender_shared_location))
    return undefined
  const [listing] = await records.getMany('product', [topic.product.id])
  const shown = listing?.display_geo ?? listing?.geo
  const place = placeOfBuyer(message.sender_geo)
  const distance = shown && wayOfBuyer(metresBetween(place, toLatLng(shown)))
  if (known === undefined || !topic.buyer_shared_location)
    return { buyer_shared_location: message.sender_shared_location === true, buyer_distance: distance }
  return distance && Math.abs(distance - known) > ELSEWHERE_METRES ? { buyer_distance: null } : undefined
}

/** The two sides of an item chat may see more of a message than its other members, who all see the same. */
async function deliveries(context: Context, chat: Chat, messages: readonly Stored[], members: Member[]) {
  const sides = members.filter(({ id }) => roleIn(chat, id) !== 'member')
  const others = members.filter((member) => !sides.includes(member))
  const isGroup = chat.recordType === 'group_topic'
  const all: Broadcast[] = []
  for (const audience of [sides, others].filter(({ length }) => length > 0)) {
    // A connection gets the message on the first of these channels that it listens to. People listen to each other's
    // plain ids too, for presence, so these come last.
    const channels = isGroup
      ? [chat.id]
      : [...audience.map((it) => it.channel), ...audience.flatMap((it) => (it.isAnonymous ? it.id : []))]
    for (const message of messages) {
      const content = isGroup ? { message } : { action: 'action_add_message', message_v2: message }
      const payload = await present(context, audience[0]?.id, content)
      all.push({ kind: 'payload', channels, payload, onlyFor: audience.map(({ id }) => id) })
    }
  }
  return all
}
