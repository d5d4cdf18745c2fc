import { reference } from '../../contract/values'
import { publishToPerson } from '../channels/publish'
import type { Context } from '../context'
import { json, sql } from '../database/sql'
import { storedFields, TOUCHED } from '../records/rows'
import { closeToFormerMembers, publishRows, renewLink } from './inboxRows'
import { settleRowsBetween } from './teams'

/** The anonymous person and the account that they have logged in to, both typeless. */
export interface Move {
  from: string
  to: string
}

/**
 * The item chats of the anonymous person become the account's, except those about the account's own listings. `joined`
 * are the account's chats into which one of the visitor's has been merged: there the visitor's messages become the
 * account's too. If the account then still has two chats about one listing, one is an earlier deal.
 */
export async function adoptChats(context: Context, { from, to }: Move, joined: readonly string[]) {
  const { query, records } = context
  const moving = sql`product_buyer = ${from} and product_owner <> ${to}`
  // The account may have been a guest in such a chat.
  for (const table of ['topic_tolvane_user', 'chat_feed'] as const)
    await records.deleteWhere(
      table,
      sql`tolvane_user = ${to} and topic in (select _id from topic where ${moving})`,
    )
  // An id is random, so wherever it stands (references, timeline, previews) it means this person.
  const renamed = sql`replace(fields::text, ${from}, ${to})::jsonb`
  const chats = await records.select(
    'topic',
    sql`update topic set fields = ${renamed}, ${TOUCHED} where (${moving}) or _id = any(${joined}) returning *`,
  )
  if (chats.length === 0) return
  const ids = chats.map(({ _id }) => _id)
  const account = reference('tolvane_user', to)
  await query(sql`
    update message set fields = (fields - 'a_user_sender') || ${json(storedFields({ sender: account }))}, ${TOUCHED}
    where topic = any(${ids})
      and split_part(coalesce(fields->'sender', fields->'a_user_sender')->>'$id', '/', 2) = ${from}`)
  await query(sql`
    update product set fields = fields || ${json(storedFields({ buyer: account }))}, ${TOUCHED}
    where _id = any(${chats.map(({ product_id }) => product_id)}) and fields->'buyer'->>'$id' = ${`tolvane_user/${from}`}`)
  await query(sql`
    update topic_tolvane_user set fields = ${renamed}, ${TOUCHED} where topic = any(${ids}) and strpos(fields::text, ${from}) > 0`)
  await query(sql`update chat_feed set fields = ${renamed} - 'a_user' where topic = any(${ids})`)
  for (const chat of chats)
    if (chat.last_message_id && !joined.includes(chat._id)) await renewLink(context, chat, to)
  // The account may be across a block with a guest, or with one of the seller's team.
  for (const chat of chats) await closeToFormerMembers(context, chat)
  await publishRows(context, ids)
}

/** Moves the blocks that the visitor made, and those made against them: logging in ends none. */
export async function adoptBlocks(context: Context, { from, to }: Move) {
  const { records } = context
  const ofAccount = (id: string) => (id === from ? to : id)
  for (const block of await records.find('blocked_user', sql`block_by = ${from} or block_user = ${from}`)) {
    const moved = { block_by: ofAccount(block.block_by), block_user: ofAccount(block.block_user) }
    if (moved.block_by === moved.block_user || (await records.findOne('blocked_user', moved))) continue
    await records.update(block, moved)
    await settleRowsBetween(context, moved.block_by, moved.block_user)
    if (moved.block_by === to)
      await publishToPerson(context, moved.block_user, { action: 'action_blocked_by', blocked_by: to })
  }
}
