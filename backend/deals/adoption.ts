import { reference } from '../../contract/values'
import type { Context } from '../context'
import { json, sql } from '../database/sql'
import { recountDeals } from '../people/counters'
import { storedFields } from '../records/rows'

/**
 * The orders and ratings of an anonymous buyer follow their chats into the account, which must have them by now.
 * An order that is ahead of its offer has no chat yet, and follows too.
 */
export async function adoptDeals(context: Context, { from, to }: { from: string; to: string }) {
  const { query } = context
  const stayedBehind = sql`select product from topic where product_buyer = ${from}`
  await query(sql`
    update paypal_order set buyer_id = ${to}
    where buyer_id = ${from} and product_id not in (${stayedBehind})`)
  // Without an account nobody rates, so what such a person has "sent" stands in for their silence.
  for (const role of ['owner', 'sender'] as const) {
    const party = storedFields({ [role]: reference('tolvane_user', to), [`${role}Id`]: to })
    await query(sql`
      update rating set fields = fields || ${json(party)}, _updated_at = greatest(now(), _updated_at + interval '1 millisecond')
      where fields->>${`${role}Id`}::text = ${from} and product not in (${stayedBehind})
        and product in (select product from topic where product_buyer = ${to})`)
  }
  await recountDeals(context, [from, to])
}
