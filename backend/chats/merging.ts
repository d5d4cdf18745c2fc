import { reference, sameIds, typeless } from '../../contract/values'
import { broadcast } from '../channels/broadcast'
import { publishToPerson } from '../channels/publish'
import type { Context } from '../context'
import { json, sql } from '../database/sql'
import { storedFields, TOUCHED } from '../records/rows'
import { chainAnew } from './history'
import { dropRowsWhere, writeRows } from './inboxRows'
import { membersOf, type Topic } from './members'
import { metadataAfter, senderOf } from './previews'

/**
 * Merges two chats about one listing whose buyers have turned out to be one person: what was said in the one moves into
 * the other, in order of time, with its members and what they have not read yet.
 */
export async function mergeChats(context: Context, { from, into }: { from: Topic; into: Topic }) {
  const { query, records } = context
  const topic = reference('topic', into._id)
  await query(sql`
    update message set fields = fields || ${json(storedFields({ topic, topic_id: into._id }))}, ${TOUCHED}
    where topic = ${from._id}`)
  const ends = await chainAnew(context, into)
  await query(sql`
    update topic_tolvane_user set fields = fields || ${json(storedFields({ topic }))}, ${TOUCHED}
    where topic = ${from._id}
      and tolvane_user not in (select tolvane_user from topic_tolvane_user where topic = ${into._id})`)
  await records.deleteWhere('topic_tolvane_user', sql`topic = ${from._id}`)
  const rows = await dropRowsWhere(context, sql`topic = ${from._id}`)
  await records.delete(from)

  if (!ends) return
  const last = await records.require('message', ends.last_message_id.id)
  const merged = await records.update(into, {
    ...ends,
    cached_message: last.content,
    cached_message_type: last.type,
    cached_message_sender_id: senderOf(last),
    timestamp: last.createdAt.toISOString(),
    metadata: metadataAfter(into, into.metadata, last),
    sent_normal_message: !!(from.sent_normal_message || into.sent_normal_message),
    owner_message_count: (from.owner_message_count ?? 0) + (into.owner_message_count ?? 0),
    buyer_message_count: (from.buyer_message_count ?? 0) + (into.buyer_message_count ?? 0),
  })
  await query(sql`
    update product set fields = fields || jsonb_build_object('topic_count', (
      select count(*) from topic where topic.product = product._id and (topic.fields->>'buyer_message_count')::integer > 0)),
      ${TOUCHED} where _id = ${typeless(into.product.id)}`)
  const readers = (await membersOf(context, merged)).map((member) => {
    const former = sameIds(member.id, into.product_buyer.id) ? from.product_buyer.id : member.id
    const row = rows.find(({ reader }) => sameIds(reader, former))
    return { ...member, newlyUnread: row?.unread ?? 0 }
  })
  await broadcast(context, ...(await writeRows(context, merged, readers, last.createdAt)))
  // Everybody may have either chat open, also the one person under both of their ids.
  for (const id of new Set([...readers, from.product_buyer].map((person) => typeless(person.id))))
    await publishToPerson(context, id, {
      action: 'action_chats_joined',
      ended_typed_id: from.id,
      topic_typed_id: into.id,
    })
}
