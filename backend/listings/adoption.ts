import { reference } from '../../contract/values'
import type { Context } from '../context'
import { identifier, json, sql } from '../database/sql'
import { recountPeople } from '../people/counters'
import { storedFields, TOUCHED } from '../records/rows'
import { recountLikes } from './likes'

/** The tables that note which listings a person has seen. */
const VIEW_TABLES = ['product_view', 'product_interest', 'counted_view']

/** Saved and seen listings. What the account has too is not doubled, and nobody likes a listing of their own. */
export async function adoptInterest(context: Context, { from, to }: { from: string; to: string }) {
  const { query, records } = context
  const dropped = await records.deleteWhere(
    'product_like',
    sql`tolvane_user = ${from} and (product in (select product from product_like where tolvane_user = ${to})
      or product in (select _id from product where owner = ${to}))`,
  )
  await query(sql`
    update product_like set fields = fields || ${json(storedFields({ tolvane_user: reference('tolvane_user', to) }))},
      ${TOUCHED} where tolvane_user = ${from}`)
  for (const { product } of dropped) await recountLikes(context, product.id)
  await recountPeople(context, [from, to])

  for (const name of VIEW_TABLES) {
    const table = identifier(name)
    await query(sql`
      with seen as (delete from ${table} where person_id = ${from} returning *)
      insert into ${table} overriding system value
      select (jsonb_populate_record(null::${table}, to_jsonb(seen) || ${json({ person_id: to })})).* from seen
      on conflict do nothing`)
  }
}
