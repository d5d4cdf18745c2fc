import type { RecordOf } from '../../contract/records'
import { reference, sameIds, typeless } from '../../contract/values'
import { publishToInbox } from '../channels/publish'
import type { Context } from '../context'
import { sql } from '../database/sql'

/** The anonymous person and the account that they have logged in to, both typeless. */
interface Move {
  from: string
  to: string
}

/** What somebody began without an account goes on in it: their item chats and their search alerts. */
export async function adoptAnonymous(context: Context, move: Move) {
  const chats = await context.records.find(
    'topic',
    sql`product_buyer = ${move.from} and product_owner <> ${move.to}
      and product not in (select product from topic where product_buyer = ${move.to})
      and not exists (select 1 from chat_feed where chat_feed.topic = topic._id and tolvane_user = ${move.to})`,
  )
  for (const chat of chats) await moveChat(context, chat, move)
  await moveSearchAlerts(context, move)
}

async function moveChat(context: Context, chat: RecordOf<'topic'>, move: Move) {
  const { records } = context
  const buyer = reference('tolvane_user', move.to)
  const wasAnonymous = (id: string | undefined) => sameIds(id, move.from)

  await records.update(chat, {
    product_buyer: buyer,
    product_buyer_id: move.to,
    cached_message_sender_id: chat.cached_message_sender_id?.replace(move.from, move.to),
    timeline: chat.timeline?.map((step) =>
      wasAnonymous(step.sender_typed_id) ? { ...step, sender_typed_id: buyer.id } : step,
    ),
  })
  const topic = reference('topic', chat._id)
  for (const message of await records.find('message', { topic })) {
    if (wasAnonymous((message.sender ?? message.a_user_sender)?.id))
      await records.update(message, { sender: buyer }, { remove: ['a_user_sender'] })
  }
  const listing = await records.get('product', chat.product.id)
  if (listing && wasAnonymous(listing.buyer?.id)) await records.update(listing, { buyer })
  for (const row of await records.find('chat_feed', { topic })) await moveInboxRow(context, row, move)
}

async function moveInboxRow(context: Context, row: RecordOf<'chat_feed'>, { from, to }: Move) {
  const account = reference('tolvane_user', to)
  const reader = (row.tolvane_user ?? row.a_user)?.id
  const moved = sameIds(reader, from)
    ? await context.records.update(
        row,
        { product_buyer: account, tolvane_user: account },
        { remove: ['a_user'] },
      )
    : await context.records.update(row, { product_buyer: account })
  if (!moved.tolvane_user) return
  await publishToInbox(context, typeless(moved.tolvane_user.id), {
    action: 'action_chat_feed_update',
    chat_feed_id: row._id,
  })
}

async function moveSearchAlerts(context: Context, move: Move) {
  const { records } = context
  const owner = reference('tolvane_user', move.to)
  // One that the account has already would announce every match twice.
  const alerts = await records.find(
    'search_alert',
    sql`a_owner = ${move.from} and enabled and not exists (
      select 1 from search_alert held
      where held.owner = ${move.to} and held.fields - 'owner' = search_alert.fields - 'a_owner')`,
  )
  if (alerts.length === 0) return
  for (const alert of alerts) {
    await records.update(alert, { owner }, { remove: ['a_owner'] })
    const matches = await records.find('chat_feed', {
      tolvane_user: reference('tolvane_user', move.from),
      feed_type: 'search_alert',
      search_alert: reference('search_alert', alert._id),
    })
    for (const row of matches) await moveInboxRow(context, row, move)
  }
  const search_alert_count = await records.count('search_alert', { owner, enabled: true })
  await records.update({ recordType: 'tolvane_user', _id: move.to }, { search_alert_count })
}
