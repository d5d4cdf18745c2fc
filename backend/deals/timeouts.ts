import { IN_PERSON_PAYPAL_STATES, type TopicState } from '../../contract/deals/topicStates'
import { typeless } from '../../contract/values'
import { findTopic } from '../chats/topics'
import type { Services } from '../context'
import { sql } from '../database/sql'
import { logFailure } from '../log'
import type { Terms } from '../payPal/orderRows'
import { chatsAwaitingReturns } from '../payPal/orders'
import { examinedPayments } from '../payPal/payments'
import { recountDeals } from '../people/counters'
import { Refusal } from '../refusals'
import { CONFIRMED_BY_BUYER, endOfHolding, SHIPPED, UNPAID } from './clock'
import { Deal } from './Deal'
import { confirmForBoth } from './handOver'
import { giveMoneyBack, undo } from './sale'
import { takeStep } from './takeStep'

/** Silence must not hand the buyer both the item and the money. */
const BUYER_HAS_IT: readonly TopicState[] = [...IN_PERSON_PAYPAL_STATES, ...SHIPPED]

/** Until the money is back the deal stays, with its details. The clock goes on asking, unless PayPal will never do it. */
async function endDeal(deal: Deal) {
  if (await giveMoneyBack(deal)) return
  await undo(deal)
  deal.say('owner', 'system:auto_settlement')
}

/** The item can be with the buyer, who only asked to cancel. When the money can be held no longer, it goes back. */
async function keepsDeal(deal: Deal) {
  const { state, prev_state } = deal.chat
  if (state !== 'buyer_requested_cancel_deal' || !prev_state || !BUYER_HAS_IT.includes(prev_state))
    return false
  const end = await endOfHolding(deal)
  return !end || end > deal.now
}

async function endWait(deal: Deal) {
  const { state, prev_state } = deal.chat
  if (UNPAID.includes(state)) {
    deal.set({ state: 'state_listing', counterValue: 0 })
    await deal.voidOrders()
    deal.say('owner', 'system:auto_settlement_shipment')
  } else if (CONFIRMED_BY_BUYER.includes(state)) {
    await confirmForBoth(deal)
  } else if (prev_state && (await keepsDeal(deal))) {
    deal.set({ state: prev_state })
    deal.say('owner', 'system:reject_cancel_deal')
  } else {
    await endDeal(deal)
  }
}

/** The clock is read again inside the transaction: a step or another process may have come first. */
async function attendToWait(deal: Deal) {
  const topicId = deal.chat._id
  const [clock] = await deal.context.query<{ isOver: boolean }>(sql`
    update deal_clock set warn_at = null where topic_id = ${topicId} and least(warn_at, due_at) <= now()
    returning due_at <= now() as "isOver"`)
  if (!clock) return
  if (!clock.isOver)
    return deal.say('owner', `system:pre_auto_settlement_${deal.chat.sold ? 'accepted' : 'pre_accept'}`)
  await deal.context.query(sql`delete from deal_clock where topic_id = ${topicId}`)
  await endWait(deal)
}

/** Each deal has a transaction of its own. */
const attendTo = (services: Services, topicId: string, work: (deal: Deal) => Promise<void>) =>
  services
    .transaction(async (context) => {
      const chat = await context.records.require('topic', topicId)
      const deal = new Deal(context, chat, await context.records.require('product', chat.product.id))
      await work(deal)
      await deal.save({ byTimer: true })
      if (chat.sold) await recountDeals(context, [deal.idOf('owner'), deal.idOf('buyer')])
    })
    // A refusal tells that PayPal cannot be asked for the moment.
    .catch((error) => error instanceof Refusal || logFailure('Ending the wait of a deal', error))

/** Takes the step again that PayPal has kept waiting. */
const closeDeal = (services: Services, { product_id, buyer_id }: Terms) =>
  services
    .transaction(async (context) => {
      const chat = await findTopic(context, product_id, buyer_id)
      if (!chat) return
      const [callerId, name] =
        chat.state === 'pay_via_paypal'
          ? ([buyer_id, 'buyer_pay_with_paypal'] as const)
          : ([typeless(chat.product_owner.id), 'sellerAcceptOffer_v2'] as const)
      await takeStep(context, callerId, name, { place: { topicId: chat._id }, ids: {} }).catch((error) => {
        if (!(error instanceof Refusal && error.keepsWrites)) throw error
      })
    })
    .catch((error) => error instanceof Refusal || logFailure('Closing a deal', error))

/** Warns of, or ends, what has waited too long, and goes on with the deals that have waited for PayPal. */
export async function attendToWaitingDeals(services: Services) {
  const due = await services.database.query<{ topic_id: string }>(
    sql`select topic_id from deal_clock where least(warn_at, due_at) <= now()`,
  )
  for (const { topic_id } of due) await attendTo(services, topic_id, attendToWait)
  for (const { topic_id } of await chatsAwaitingReturns(services.database))
    await attendTo(services, topic_id, endDeal)
  for (const terms of await examinedPayments(services.database)) await closeDeal(services, terms)
}
