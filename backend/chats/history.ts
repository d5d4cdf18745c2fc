import type { ArgumentsOf } from '../../contract/functions'
import { reference } from '../../contract/values'
import type { Call, Checked } from '../api/call'
import type { Queries } from '../database/database'
import { allOf, identifier, sql } from '../database/sql'
import { TOUCHED } from '../records/rows'
import { type Chat, requireChatOf } from './members'
import { senderOf } from './previews'

export async function fetchMessages(
  call: Call,
  ...[request]: Checked<ArgumentsOf<'tolvane:chatFetchMessages'>>
) {
  const { records } = call
  const { chat_typed_id, limit, created_at_timestamp: before } = request
  const chat = await requireChatOf(call, chat_typed_id)
  const messages = await records.find(
    'message',
    allOf([
      sql`${identifier(chat.recordType)} = ${chat._id}`,
      before !== undefined && sql`_created_at < ${new Date(before)}`,
    ]),
    { orderBy: sql`_created_at desc`, limit },
  )
  const idsOf = (part: 'product' | 'rating') => messages.flatMap((message) => message[part]?.id ?? [])
  return {
    messages,
    products: await records.getMany('product', idsOf('product')),
    tolvane_users: await records.getMany('tolvane_user', messages.map(senderOf)),
    ratings: await records.getMany('rating', idsOf('rating')),
  }
}

/** Chains the messages anew by their times. Only what was wrong is written. Returns the two ends. */
export async function chainAnew({ query }: Queries, chat: Chat) {
  const [ends] = await query<{ first: string | null; last: string | null }>(sql`
    with chain as (
      select _id as id, lag(_id) over by_time as previous, lead(_id) over by_time as next
      from message where ${identifier(chat.recordType)} = ${chat._id}
      window by_time as (order by _created_at, _id)),
    mended as (
      update message set ${TOUCHED},
        fields = fields || jsonb_build_object('prev_message_id',
          case when previous is not null then jsonb_build_object('$type', 'ref', '$id', 'message/' || previous) end)
      from chain where _id = id and fields->'prev_message_id'->>'$id' is distinct from 'message/' || previous)
    select min(id) filter (where previous is null) as first, min(id) filter (where next is null) as last from chain`)
  if (!ends?.first || !ends.last) return undefined
  return {
    first_message_id: reference('message', ends.first),
    last_message_id: reference('message', ends.last),
  }
}

export async function rebuildChain(call: Call, chat: Chat) {
  const ends = await chainAnew(call, chat)
  const isRight =
    chat.first_message_id?.id === ends?.first_message_id.id &&
    chat.last_message_id?.id === ends?.last_message_id.id
  if (ends && !isRight) await call.records.update<typeof chat.recordType>(chat, ends)
}
