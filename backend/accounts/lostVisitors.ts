import type { Services } from '../context'
import { allOf, identifier, sql } from '../database/sql'
import { UNUSED_LIFE } from '../people/sessions'
import { PERSONAL_TABLES } from './leaving'

const AT_ONCE = 500

/** Where others would miss a visitor who is removed. */
const TRACES = [
  ['topic', 'product_buyer'],
  ['topic_tolvane_user', 'tolvane_user'],
  ['direct_topic', 'left_tolvane_user'],
  ['direct_topic', 'right_tolvane_user'],
  ['direct_topic', 'a_user'],
  ['product_like', 'tolvane_user'],
  ['blocked_user', 'block_user'],
  ['paypal_order', 'buyer_id'],
] as const

/** A visitor whose session has ended has no way back. They go with all their rows, unless others know them. */
export async function removeLostVisitors(services: Services): Promise<void> {
  const count = await services.transaction(async ({ query, records }) => {
    const unmissed = TRACES.map(
      ([table, column]) =>
        sql`not exists (select from ${identifier(table)} where ${identifier(column)} = person.id)`,
    )
    const lost = await query<{ id: string }>(sql`
      select id from person join tolvane_user on _id = id
      where is_anonymous and last_seen_at < now() - ${UNUSED_LIFE}::text::interval
        and not exists (select from session where person_id = person.id) and ${allOf(unmissed)}
      limit ${AT_ONCE}`)
    const ids = lost.map(({ id }) => id)
    await records.deleteWhere('search_alert', sql`a_owner = any(${ids})`)
    await records.deleteWhere('chat_feed', sql`tolvane_user = any(${ids})`)
    await records.deleteWhere('blocked_user', sql`block_by = any(${ids})`)
    for (const table of PERSONAL_TABLES)
      await query(sql`delete from ${identifier(table)} where person_id = any(${ids})`)
    for (const type of ['a_user', 'priv_user', 'tolvane_user'] as const)
      await records.deleteWhere(type, sql`_id = any(${ids})`)
    await query(sql`delete from person where id = any(${ids})`)
    return ids.length
  })
  if (count === AT_ONCE) await removeLostVisitors(services)
}
