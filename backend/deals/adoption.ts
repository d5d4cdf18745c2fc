import { reference } from '../../contract/values'
import { adoptChats, type Move } from '../chats/adoption'
import { AT_REST } from '../chats/inboxRows'
import type { Topic } from '../chats/members'
import { mergeChats } from '../chats/merging'
import { findTopic, IS_UNBEGUN } from '../chats/topics'
import type { Context } from '../context'
import { json, sql } from '../database/sql'
import { recountDeals } from '../people/counters'
import { storedFields, TOUCHED } from '../records/rows'
import { stepBack, stepBackFromOffers } from './takeStep'
import { lastStepOf } from './timeline'

const weightOf = ({ sold, state }: Topic) => (sold ? 2 : AT_REST.includes(state) ? 0 : 1)

/** Whether more stands in the one chat than in the other, or else, whether the last step was taken there. */
const outweighs = (one: Topic, other: Topic) =>
  (weightOf(one) - weightOf(other) || lastStepOf(one).localeCompare(lastStepOf(other))) > 0

/** Where both have written about a listing, one chat goes on. Answers the account's that took in the other. */
async function joinChats(context: Context, { from, to }: Move) {
  const { records } = context
  const twinsOf = (one: string, other: string) =>
    sql`product_buyer = ${one} and product in (select product from topic where product_buyer = ${other})`
  await records.deleteWhere('topic', sql`${twinsOf(from, to)} and ${IS_UNBEGUN}`)
  await records.deleteWhere('topic', sql`${twinsOf(to, from)} and ${IS_UNBEGUN}`)

  const joined: string[] = []
  for (const visitors of await records.find('topic', twinsOf(from, to))) {
    const accounts = await findTopic(context, visitors.product.id, to)
    if (!accounts) continue
    const [into, ended] = outweighs(accounts, visitors) ? [accounts, visitors] : [visitors, accounts]
    if (ended.sold) {
      await records.update(ended, { is_earlier_deal: true })
      continue
    }
    // It was the same person who got the listing.
    if (into.sold)
      await records.deleteWhere('message', sql`topic = ${ended._id} and fields->>'type' = 'system:item_sold'`)
    await stepBack(context, ended)
    await mergeChats(context, { from: await records.require('topic', ended._id), into })
    if (into === accounts) joined.push(into._id)
  }
  return joined
}

/** Item chats with their deals, orders and ratings. Offers on the account's own listings end. */
export async function adoptDeals(context: Context, move: Move) {
  const { query } = context
  const { from, to } = move
  await adoptChats(context, move, await joinChats(context, move))
  const stayedBehind = sql`select product from topic where product_buyer = ${from}`
  // An order that is ahead of its offer has no chat yet, and follows too.
  await query(sql`
    update paypal_order set buyer_id = ${to}
    where buyer_id = ${from} and product_id not in (${stayedBehind})`)
  // Without an account nobody rates, so what such a person has "sent" stands in for their silence.
  for (const role of ['owner', 'sender'] as const) {
    const party = storedFields({ [role]: reference('tolvane_user', to), [`${role}Id`]: to })
    await query(sql`
      update rating set fields = fields || ${json(party)}, ${TOUCHED}
      where fields->>${`${role}Id`}::text = ${from} and product not in (${stayedBehind})
        and product in (select product from topic where product_buyer = ${to})`)
  }
  await stepBackFromOffers(context, from)
  await recountDeals(context, [from, to])
}
