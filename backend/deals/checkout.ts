import type { TransactionMethod } from '../../contract/deals/deals'
import type { TopicState } from '../../contract/deals/topicStates'
import { sameIds, typeless } from '../../contract/values'
import type { Call } from '../api/call'
import { demandNoBlockBetween } from '../chats/members'
import { findTopic } from '../chats/topics'
import { demandConfirmedAddress, demandPayPal, linkedAccountOf } from '../payPal/accounts'
import { isOf, type Terms } from '../payPal/orderRows'
import { approvalAddress, demandNotBeingPaid, voidOrders } from '../payPal/orders'
import { withdrawApproval } from '../payPal/payments'
import { namedRefusal, notAllowed, tellThePerson } from '../refusals'
import type { Listing } from './Deal'
import { demandOnSale, demandOpenWay, openDeal } from './takeStep'

// The buyer's orders. Each function answers the address of the order's approval page.

type Price = { amount: number; method: TransactionMethod }

/** Nothing when the owner has no account to pay into. */
async function checkoutAddress(call: Call, listing: Listing, terms: Terms) {
  demandPayPal(call, terms)
  const payee = await linkedAccountOf(call, typeless(listing.owner.id))
  if (payee) await demandConfirmedAddress(call, call.caller.id)
  return payee && approvalAddress(call, terms, payee, listing.name)
}

async function buyersDeal(call: Call, topicId: string, ...states: TopicState[]) {
  const { deal, side } = await openDeal(call, call.caller.id, { topicId })
  if (side !== 'buyer') throw notAllowed()
  await demandOpenWay(deal, side)
  if (!states.some((state) => state === deal.seenBy(side))) throw namedRefusal('unexpected_topic_state')
  await demandNotBeingPaid(call, isOf(deal.terms))
  return deal
}

/** The payment for an offer that is about to be made. */
export async function orderForOffer(call: Call, productId: string, price: Price) {
  const { records, caller } = call
  const listing = await records.require('product', productId)
  if (sameIds(listing.owner.id, caller.id)) throw notAllowed()
  await demandOnSale(call, listing)
  await demandNoBlockBetween(call, caller.id, typeless(listing.owner.id))
  // Two people have one chat about a listing, and with it one deal.
  if ((await findTopic(call, productId, caller.id))?.sold)
    throw tellThePerson('You have already bought this here. Please ask the seller to list another one.')
  const terms = { product_id: listing._id, buyer_id: caller.id, currency: listing.currency, ...price }
  await demandNotBeingPaid(call, isOf(terms))
  return checkoutAddress(call, listing, terms)
}

/** The payment for an offer that is about to be changed. The one that was approved for the old offer is given back. */
export async function orderForChangedOffer(call: Call, topicId: string, price: Price) {
  const deal = await buyersDeal(call, topicId, 'buyer_offering_paypal', 'seller_offering_paypal')
  await voidOrders(call, deal.terms)
  await withdrawApproval(call, deal.terms)
  return checkoutAddress(call, deal.listing, { ...deal.terms, ...price })
}

export async function orderForAgreedPrice(call: Call, topicId: string) {
  const deal = await buyersDeal(call, topicId, 'pay_via_paypal')
  const address = await checkoutAddress(call, deal.listing, deal.terms)
  if (!address)
    throw tellThePerson('The seller’s PayPal account is no longer linked. Please ask them to link it again.')
  return address
}
