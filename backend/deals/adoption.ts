import { waitsForPayPal } from '../../contract/deals/topicStates'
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

const AGREED = 2

const weightOf = (chat: Topic) =>
  chat.sold || waitsForPayPal(chat) ? AGREED : AT_REST.includes(chat.state) ? 0 : 1

/** Whether the one chat has come further than the other or, if both are equally far, had its last step later. */
const outweighs = (one: Topic, other: Topic) =>
  (weightOf(one) - weightOf(other) || lastStepOf(one).localeCompare(lastStepOf(other))) > 0

/**
 * Lets only one go on of the chats that visitor and account both have about one listing, and joins the other with it
 * unless one of them has an agreed deal. Returns those chats of the account that took in one of the visitor's.
 */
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
    // Where nothing tells them apart, the account's goes on: its phones, letters and notifications know it.
    const [into, ended] = outweighs(visitors, accounts) ? [visitors, accounts] : [accounts, visitors]
    if (weightOf(ended) < AGREED) await stepBack(context, ended)
    const left = await records.require('topic', ended._id)
    // The other chat may be about another piece, for which the deal would then speak.
    if (weightOf(into) === AGREED) {
      await records.update(left, { is_earlier_deal: true })
      continue
    }
    await mergeChats(context, { from: left, into })
    if (into === accounts) joined.push(into._id)
  }
  return joined
}

/**
 * Moves the visitor's item chats to the account, with their deals, orders and ratings. Offers on the account's own
 * listings end.
 */
export async function adoptDeals(context: Context, move: Move) {
  const { query } = context
  const { from, to } = move
  await adoptChats(context, move, await joinChats(context, move))
  const stayedBehind = sql`select product from topic where product_buyer = ${from}`
  // A PayPal order is made before its offer, so it may not have a chat yet. It moves too.
  await query(sql`
    update paypal_order set buyer_id = ${to}
    where buyer_id = ${from} and product_id not in (${stayedBehind})`)
  // Nobody can rate without an account. What the visitor has "sent" was written by the server, because they had not
  // rated.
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
