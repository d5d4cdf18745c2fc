import { IN_PERSON_PAYPAL_STATES, type TopicState } from '../../contract/deals/topicStates'
import type { Context, Services } from '../context'
import { sql } from '../database/sql'
import { logFailure } from '../log'
import { recountDeals } from '../people/counters'
import { CONFIRMED_BY_BUYER, SHIPPED, UNPAID } from './clock'
import { Deal } from './Deal'
import { confirmForBoth } from './handOver'
import { undo } from './sale'

/** Silence must not hand the buyer both the item and the money. */
const BUYER_HAS_IT: readonly TopicState[] = [...IN_PERSON_PAYPAL_STATES, ...SHIPPED]

async function endWait(deal: Deal) {
  const { state, prev_state } = deal.chat
  if (UNPAID.includes(state)) {
    deal.set({ state: 'state_listing', counterValue: 0 })
    await deal.voidOrders()
    deal.say('owner', 'system:auto_settlement_shipment')
  } else if (CONFIRMED_BY_BUYER.includes(state)) {
    await confirmForBoth(deal)
  } else if (state === 'buyer_requested_cancel_deal' && prev_state && BUYER_HAS_IT.includes(prev_state)) {
    deal.set({ state: prev_state })
    deal.say('owner', 'system:reject_cancel_deal')
  } else {
    await undo(deal)
    deal.say('owner', 'system:auto_settlement')
  }
}

/** The clock is read again inside the transaction: a step or another process may have come first. */
async function attendTo(context: Context, topicId: string) {
  const { query, records } = context
  const chat = await records.require('topic', topicId)
  const [clock] = await query<{ isOver: boolean }>(sql`
    update deal_clock set warn_at = null where topic_id = ${topicId} and least(warn_at, due_at) <= now()
    returning due_at <= now() as "isOver"`)
  if (!clock) return
  const deal = new Deal(context, chat, await records.require('product', chat.product.id))
  if (clock.isOver) await endWait(deal)
  else deal.say('owner', `system:pre_auto_settlement_${chat.sold ? 'accepted' : 'pre_accept'}`)
  await deal.save({ byTimer: true })
  if (clock.isOver && chat.sold) await recountDeals(context, [deal.idOf('owner'), deal.idOf('buyer')])
}

/** Warns of, or ends, what has waited too long. Each deal has a transaction of its own. */
export async function attendToWaitingDeals(services: Services) {
  const due = await services.database.query<{ topic_id: string }>(
    sql`select topic_id from deal_clock where least(warn_at, due_at) <= now()`,
  )
  for (const { topic_id } of due) {
    await services
      .transaction((context) => attendTo(context, topic_id))
      .catch((error) => logFailure('Ending the wait of a deal', error))
  }
}
