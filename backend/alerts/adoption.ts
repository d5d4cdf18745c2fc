import { reference } from '../../contract/values'
import type { Move } from '../chats/adoption'
import { isRowAbout, publishRowsWhere } from '../chats/inboxRows'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { recountAlerts } from '../people/counters'
import { enabledAlertsOf, isSameAlert } from './searchAlerts'

/**
 * Moves a visitor's search alerts into the account. Call it after the chats have moved. If the account has the same
 * alert already, that one takes over the finds.
 */
export async function adoptSearchAlerts(context: Context, { from, to }: Move) {
  const { records } = context
  const owner = reference('tolvane_user', to)
  const held = await enabledAlertsOf(context, to)
  for (const alert of await records.find('search_alert', sql`a_owner = ${from}`)) {
    const kept =
      held.find((other) => isSameAlert(alert, other)) ??
      (await records.update(alert, { owner }, { remove: ['a_owner'] }))
    const rows = await records.find(
      'chat_feed',
      sql`tolvane_user in (${from}, ${to}) and fields->'search_alert'->>'$id' = ${alert.id}`,
    )
    for (const row of rows) {
      const search_alert = reference('search_alert', kept._id)
      const isMine = row.tolvane_user?.id === owner.id
      const isKnown = async () =>
        (await records.count('chat_feed', isRowAbout(sql`${to}`, row.product?.id ?? ''))) > 0
      if (!isMine && (row.topic || row.product_owner?.id === owner.id || (await isKnown()))) continue
      await records.update(
        row,
        { search_alert, product_buyer: owner, tolvane_user: owner },
        { remove: ['a_user'], updatedAt: row.updatedAt },
      )
      await publishRowsWhere(context, sql`_id = ${row._id}`)
    }
  }
  await recountAlerts(context, [to])
}
