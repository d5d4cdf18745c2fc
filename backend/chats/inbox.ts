import type { ArgumentsOf } from '../../contract/functions'
import { typeless } from '../../contract/values'
import type { Call, Checked } from '../api/call'
import { allOf, identifier, sql } from '../database/sql'
import { notFound } from '../refusals'
import { extraMembersOf } from './extraMembers'
import { IN_FILTER, IS_SHOWN, publishRowsWhere } from './inboxRows'
import { type Chat, roleIn } from './members'

const PAGE_SIZE = 50

const LAST_SEEN = { seller: 'owner_last_seen', buyer: 'buyer_last_seen' } as const

/** The caller's inbox row of a chat. */
export async function findRow({ records, caller }: Call, chat: Chat) {
  const [row] = await records.select(
    'chat_feed',
    sql`select * from chat_feed where ${identifier(chat.recordType)} = ${chat._id} and tolvane_user = ${caller.id}`.prepared(),
  )
  return row
}

export async function fetchRows(call: Call, ...[request]: Checked<ArgumentsOf<'tolvane:fetch_chat_feeds'>>) {
  const { chat_feed_filter_type: filter, chat_feed_typed_id: id, updated_at_in_ms: before } = request
  const conditions = allOf([
    sql`tolvane_user = ${call.caller.id}`,
    IS_SHOWN,
    filter && IN_FILTER[filter],
    id ? sql`_id = ${typeless(id)}` : sql`is_archived = ${request.is_archived ?? false}`,
    !id && before !== null && sql`_updated_at < ${new Date(before)}`,
  ])
  const rows = await call.records.select(
    'chat_feed',
    sql`select * from chat_feed where ${conditions}
      order by _updated_at desc fetch first (${request.limit ?? PAGE_SIZE}::integer) rows with ties`,
  )
  return {
    chat_feeds: rows.map((row) => ({ ...row, filter_type: filter })),
    ...(await extraMembersOf(
      call,
      rows.flatMap(({ topic }) => typeless(topic?.id) ?? []),
    )),
  }
}

// Reading and archiving keep the row's time, and so its place.

export async function markRead(call: Call, chat: Chat) {
  const { records, caller } = call
  const row = await findRow(call, chat)
  if (!row) return
  const now = new Date()
  await records.update(row, { cached_message_count: 0, last_read_at: now }, { updatedAt: row.updatedAt })
  const role = roleIn(chat, caller.id)
  if (chat.recordType === 'topic' && role !== 'member') await records.update(chat, { [LAST_SEEN[role]]: now })
  if (row.cached_message_count > 0) await publishRowsWhere(call, sql`_id = ${row._id}`)
}

export async function setArchived(call: Call, rowId: string, is_archived: boolean) {
  const row = await call.records.findOne(
    'chat_feed',
    sql`_id = ${rowId} and tolvane_user = ${call.caller.id}`,
  )
  if (!row) throw notFound()
  await call.records.update(row, { is_archived }, { updatedAt: row.updatedAt })
  await publishRowsWhere(call, sql`_id = ${row._id}`)
}
