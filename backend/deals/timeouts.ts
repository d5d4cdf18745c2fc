import type { Services } from '../context'
import { sql } from '../database/sql'
import { chatsAwaitingPayPal } from '../payPal/payments'
import { recountDeals } from '../people/counters'
import { CONFIRMED_BY_BUYER, mustEnd, outlivesRequest, UNPAID } from './clock'
import type { Deal } from './Deal'
import { confirmForBoth } from './handOver'
import { endsByItself } from './moves'
import { notifyOfStep } from './notices'
import { hearFromPayPal, withDeal } from './takeStep'

async function endWait(deal: Deal) {
  const { state, prev_state } = deal.chat
  if (UNPAID.includes(state)) {
    deal.set({ state: 'state_listing', counterValue: 0 })
    await deal.voidOrders()
    deal.say('owner', 'system:auto_settlement_shipment')
  } else if (CONFIRMED_BY_BUYER.includes(state)) {
    await confirmForBoth(deal)
  } else if (prev_state && outlivesRequest(deal.chat) && !(await mustEnd(deal))) {
    deal.set({ state: prev_state })
    deal.say('owner', 'system:reject_cancel_deal')
  } else await endsByItself(deal)
}

/** The clock is read again inside the transaction: a step or another process may have come first. */
async function readClock(deal: Deal) {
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

async function attendToWait(deal: Deal) {
  const before = deal.chat
  await readClock(deal)
  const messages = await deal.save({ byTimer: true })
  // Both are told, since the money goes back even if the buyer has the item and only forgot to confirm. But that a
  // request to cancel has come to nothing is no news for the owner, who left it unanswered.
  await notifyOfStep(deal, 'owner', messages, before)
  const ofBoth = messages.filter(({ type }) => type !== 'system:reject_cancel_deal')
  await notifyOfStep(deal, 'buyer', ofBoth, before)
  if (before.sold) await recountDeals(deal.context, [deal.idOf('owner'), deal.idOf('buyer')])
}

/** Warns of, or ends, what has waited too long, and goes on with the deals that have waited for PayPal. */
export async function attendToWaitingDeals(services: Services) {
  const due = await services.database.query<{ topic_id: string }>(
    sql`select topic_id from deal_clock where least(warn_at, due_at) <= now()`,
  )
  for (const { topic_id } of due) await withDeal(services, topic_id, attendToWait)
  for (const { topic_id } of await chatsAwaitingPayPal(services.database))
    await withDeal(services, topic_id, hearFromPayPal)
}
