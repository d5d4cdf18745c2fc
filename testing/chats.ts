import { randomUUID } from 'node:crypto'
import type { ChatRecordType } from '../contract/deals/chatRecords'
import type { RecordOf } from '../contract/records'
import { NO_ID, type TypedId, typeless } from '../contract/values'
import { backstage, records } from './backstage'
import { type Person, registeredPerson } from './people'
import { storedListing } from './storedRecords'

export const outgoing = <Type extends string>(
  message_type: Type,
  content: string,
  message_id: string = randomUUID(),
) => ({
  message_id,
  message_type,
  content,
  sender_id: null,
  a_user_sender_id: null,
})

/** Makes a function that writes into one buyer's chat about a listing. */
export const writingAbout =
  (listing: RecordOf<'product'>, buyerId: string) => (writer: Person, content: string, messageId?: string) =>
    writer.call('tolvane:itemchat_send_message_v2', {
      ...outgoing('normal', content, messageId),
      product_id: listing._id,
      buyer_id: buyerId,
      owner_id: typeless(listing.owner.id),
    })

/** An item chat in which the buyer has said "Hello". */
export async function begunChat(people: { seller?: Person; buyer?: Person } = {}) {
  const [seller, buyer] = await Promise.all([
    people.seller ?? registeredPerson(),
    people.buyer ?? registeredPerson(),
  ])
  const listing = await storedListing(seller)
  const write = writingAbout(listing, buyer.id)
  const { message_record } = await write(buyer, 'Hello')
  return { seller, buyer, listing, write, chatId: message_record.topic?.id ?? NO_ID }
}

/** People are added only by those whom they follow. */
export async function addToChat(by: Person, topic_typed_id: TypedId<'topic'>, ...guests: Person[]) {
  for (const guest of guests) await guest.call('tolvane:followTolvaneUser', by.id)
  const tolvane_user_typed_ids = guests.map(({ reference }) => reference.id)
  return by.call('tolvane:add_chat_members', { topic_typed_id, tolvane_user_typed_ids })
}

/** Adds "Message 1" to "Message <count>" to an item chat, from its two sides in turn. */
export async function fillChat(chatId: TypedId<'topic'>, count: number) {
  const topic = await records.require('topic', chatId)
  const drafts = Array.from({ length: count }, (_, index) => ({
    type: 'normal' as const,
    content: `Message ${index + 1}`,
    senderId: index % 2 ? topic.product_buyer_id : topic.product_owner_id,
  }))
  await backstage.postMessages(topic, drafts, { at: new Date(0), isSilent: true })
}

/** The latest messages of a chat, the newest first. */
export const messagesOf = async (reader: Person, chat_typed_id: TypedId<ChatRecordType>) =>
  (await reader.call('tolvane:chatFetchMessages', { chat_typed_id, limit: 200 })).messages

export const inboxOf = async (
  reader: Person,
  more: { chat_feed_filter_type?: 'active' | 'selling'; is_archived?: boolean } = {},
) =>
  (
    await reader.call('tolvane:fetch_chat_feeds', {
      chat_feed_filter_type: 'all',
      updated_at_in_ms: null,
      ...more,
    })
  ).chat_feeds
