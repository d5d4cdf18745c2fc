import { type Product, STATUS_ACTIVE, STATUS_SOLD } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { spendAllowance } from '../api/allowances'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { unquoted } from '../notices/quoting'
import { payPalRefusal } from '../payPal/accounts'
import type { Order } from '../payPal/orderRows'
import { capture, demandNotBeingPaid, refundPayment } from '../payPal/orders'
import { endEarlierPayments } from '../payPal/payments'
import { recountDeals } from '../people/counters'
import { type Refusal, tellThePerson } from '../refusals'
import { Deal, isRemoved, isSold, type Listing, type Side } from './Deal'
import { markListing } from './handOver'
import { closeOtherChats, reopenOtherChats } from './listingChats'
import { dropWaitingRatings } from './ratings'

export const BACK_ON_SALE = {
  product_status: STATUS_ACTIVE,
  disabled: false,
  buyer: null,
  acceptedCounterOffer: null,
  buyer_exchanged_at: null,
  seller_exchanged_at: null,
} satisfies Partial<Product>

/** Nobody who pays in cash has money with PayPal besides, for an offer that came too late or was taken back. */
async function endPayPal(deal: Deal) {
  await endEarlierPayments(deal.context, deal.terms)
  await deal.voidOrders()
}

/** What is marked as sold goes with all of its stock, which returns when the deal is undone. */
export async function sellAll(deal: Deal, acceptedPrice?: number) {
  await endPayPal(deal)
  await spendAllowance(deal.context, 'salesMarked', deal.chat._id)
  const { inventory_state, inventory } = deal.listing
  deal.set({ sold: true, sold_at: deal.now })
  if (inventory_state === 'quantity' && inventory) {
    deal.set({ took_from_stock: inventory })
    await deal.changeListing({ inventory: 0 })
  }
  await sellOutright(deal, acceptedPrice)
}

const isLastPiece = ({ inventory_state, inventory }: Listing) =>
  inventory_state !== 'ever_green' && (inventory_state !== 'quantity' || (inventory ?? 0) <= 1)

const demandNobodyElsePays = ({ context, terms: { product_id, buyer_id } }: Deal) =>
  demandNotBeingPaid(context, sql`product_id = ${product_id} and buyer_id <> ${buyer_id}`)

/** The listing goes to this buyer. `acceptedPrice` is that of an offer. */
async function sellOutright(deal: Deal, acceptedPrice?: number) {
  if (!deal.payment) await demandNobodyElsePays(deal)
  const { product_buyer: buyer } = deal.chat
  await deal.changeListing({ product_status: STATUS_SOLD, buyer, acceptedCounterOffer: acceptedPrice })
  const { display_full_name } = await deal.context.records.require('tolvane_user', buyer.id)
  await closeOtherChats(deal, 'state_item_sold_to_other', {
    type: 'system:item_sold',
    content: display_full_name,
  })
}

/** A listing with stock stays on sale until its last unit goes. */
export async function sell(deal: Deal, acceptedPrice?: number) {
  const { inventory_state, inventory } = deal.listing
  const stock = inventory_state === 'quantity' ? (inventory ?? 0) : 0
  const isLast = isLastPiece(deal.listing)
  if (!deal.payment) await endPayPal(deal)
  deal.set({ sold: true, sold_at: deal.now })
  if (stock > 0) {
    deal.set({ took_from_stock: 1 })
    await deal.changeListing({ inventory: stock - 1 })
  }
  if (isLast) await sellOutright(deal, acceptedPrice)
}

/** For a listing whose stock turns out to be gone already: it counts as sold to the last of its buyers. */
export async function sellOut(context: Context, listing: Listing, buyers: readonly RecordOf<'topic'>[]) {
  const [last] = buyers.toSorted((a, b) => Number(b.sold_at) - Number(a.sold_at))
  if (!last) return listing
  const deal = new Deal(context, last, listing)
  await sellOutright(deal, deal.price || undefined)
  for (const side of ['buyer', 'owner'] as const)
    if (last[`${side}_confirm_exchanged`]) await markListing(deal, side)
  await recountDeals(context, [deal.idOf('owner')])
  return deal.listing
}

const EXAMINED =
  'PayPal has not confirmed the payment yet. Until then, please hand over nothing, and pay in no other way.'

/** Takes the approved order's money and sells. A failed payment is told in the chat, and answers the refusal. */
export async function payAndSell(
  deal: Deal,
  order: Order,
  by: Side,
  id?: string,
): Promise<Refusal | undefined> {
  if (order.begun !== 'taking' && isLastPiece(deal.listing)) await demandNobodyElsePays(deal)
  const outcome = await capture(deal.context, order, deal.idOf('owner'))
  if (outcome === 'examined') {
    deal.set({ state: 'pay_via_paypal', has_paypal_order: true })
    return tellThePerson(EXAMINED)
  }
  // The buyer may have approved a second order for the same price.
  await deal.voidOrders()
  if ('error' in outcome) {
    deal.set({ state: 'pay_via_paypal' })
    // The message gets an id of its own: under the one that was sent, the app removes it when it hears of the refusal.
    const message_data = { capture_error: outcome.error }
    deal.say('owner', 'system:paypal_capture_failed', { content: deal.price, message_data })
    return payPalRefusal('paymentFailed')
  }
  const type = by === 'owner' ? 'system:seller_pay_with_paypal' : 'system:pay_with_paypal'
  // In quotation marks: the address ends a sentence of ours, which the buyer could carry on.
  deal.say(by, deal.isShipping ? `${type}_shipping` : type, {
    id,
    content: deal.price,
    message_data: order.shipping
      ? { shipping_address: `“${unquoted(`${order.shipping.name}, ${order.shipping.address}`)}”` }
      : undefined,
  })
  deal.set({ state: 'accepted_with_paypal', has_paypal_order: true, paypal_order_status: outcome.status })
  await sell(deal, deal.price)
  // PayPal may have examined for days what it had taken, and counts from the first.
  if (order.awaited_at) deal.set({ sold_at: order.created_at })
}

/** Gives back what the deal had taken from the listing. */
async function restock(deal: Deal) {
  const { inventory_state, inventory } = deal.listing
  const units = inventory_state === 'quantity' ? Number(deal.chat.took_from_stock ?? 0) : 0
  const returnsToSale = deal.hasListing || (units > 0 && isSold(deal.listing) && !inventory)
  if (units > 0) await deal.changeListing({ inventory: (inventory ?? 0) + units })
  if (!returnsToSale) return
  await deal.changeListing(BACK_ON_SALE)
  if (!isRemoved(deal.listing)) await reopenOtherChats(deal)
}

/**
 * Undoes the deal as if it had never been agreed: the buyer has the money back, the owner the item. When PayPal has to
 * give the money back first, the deal only waits for that, and neither side can do more.
 */
export async function undo(deal: Deal) {
  if (deal.chat.sold) {
    // The buyer's open orders stay: they are for another deal.
    deal.set({ has_paypal_order: false })
    if (!(await refundPayment(deal.context, deal.chat, deal.payment))) return
    await dropWaitingRatings(deal)
    await restock(deal)
  } else await deal.voidOrders()
  const stateIfThere = isSold(deal.listing) ? 'state_item_sold_to_other' : 'state_listing'
  deal.set({
    state: isRemoved(deal.listing) ? 'state_product_removed' : stateIfThere,
    sold: false,
    sold_at: null,
    took_from_stock: null,
    paypal_order_status: null,
    transaction_method: null,
    timeline: [],
    counterValue: 0,
    counter_offer_count: 0,
    seller_counter_offer_count: 0,
    buyer_confirm_exchanged: false,
    owner_confirm_exchanged: false,
    buyer_rated: false,
    owner_rated: false,
  })
}
