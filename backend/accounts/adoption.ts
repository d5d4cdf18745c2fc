import type { RecordOf } from '../../contract/records'
import { reference } from '../../contract/values'
import { adoptBlocks, adoptChats, type Move } from '../chats/adoption'
import { publishRowsWhere } from '../chats/inboxRows'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { adoptDeals } from '../deals/adoption'

/** What somebody began without an account goes on in it. */
export async function adoptAnonymous(context: Context, move: Move) {
  await adoptChats(context, move)
  await adoptBlocks(context, move)
  await adoptDeals(context, move)
  await moveSearchAlerts(context, move)
}

async function moveInboxRow(context: Context, row: RecordOf<'chat_feed'>, { to }: Move) {
  const account = reference('tolvane_user', to)
  await context.records.update(row, { product_buyer: account, tolvane_user: account }, { remove: ['a_user'] })
  await publishRowsWhere(context, sql`_id = ${row._id}`)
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
