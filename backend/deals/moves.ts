import type { TransactionMethod } from '../../contract/deals/deals'
import type { TopicState } from '../../contract/deals/topicStates'
import { demandPhone, spendAllowance } from '../api/allowances'
import { demandNoBlock } from '../chats/members'
import { demandConfirmedAddress, demandLinkedAccount, demandPayPal, payPalRefusal } from '../payPal/accounts'
import type { Order } from '../payPal/orderRows'
import { approvedOrder, commission, keepForOffer, releasePayment } from '../payPal/orders'
import { askForReturn } from '../payPal/payments'
import { namedRefusal, type Refusal, tellThePerson } from '../refusals'
import { isAnyGone } from './clock'
import { type Deal, otherSide, type Side } from './Deal'
import { confirm, confirmForBoth, markListing } from './handOver'
import { hasTakenPart, type NewsType } from './notices'
import { rate, type Verdict } from './ratings'
import { payAndSell, sell, sellAll, undo } from './sale'

/** What a call brings, whatever its function calls the keys. */
export interface Step {
  side: Side
  /** The app's ids for the messages; `main` is that of the step's only or last one. */
  ids: Partial<Record<'reject' | 'offer' | 'benefits' | 'rated' | 'main', string>>
  price?: number
  /** How many offers the other side had made, as the person saw it. */
  offerCount?: number
  method?: TransactionMethod
  verdict?: Verdict
}

/** One thing that a step does. A refusal that is answered, not thrown, lets what was done stand. */
// biome-ignore lint/suspicious/noConfusingVoidType: `undefined` would refuse moves without a return.
export type Move = (deal: Deal, step: Step) => Promise<Refusal | void> | void

const SIDES = {
  buyer: {
    count: 'counter_offer_count',
    cash: 'state_counter_offering',
    payPal: 'buyer_offering_paypal',
    askedToCancel: 'buyer_requested_cancel_deal',
    inPerson: 'buyer_exchanged',
  },
  owner: {
    count: 'seller_counter_offer_count',
    cash: 'state_seller_counter_offering',
    payPal: 'seller_offering_paypal',
    askedToCancel: 'seller_requested_cancel_deal',
    inPerson: 'seller_exchanged',
  },
} as const

export const goTo =
  (state: TopicState): Move =>
  (deal) =>
    deal.set({ state })

export const says =
  (type: NewsType): Move =>
  (deal, { side, ids }) =>
    deal.say(side, type, { id: ids.main })

export const saysPrice =
  (type: NewsType): Move =>
  (deal, { side, ids }) =>
    deal.say(side, type, { id: ids.main, content: deal.price })

export const voidOrders: Move = (deal) => deal.voidOrders()

/** An address may have been changed, and not been confirmed, since the account was linked. */
export const needsPayPal: Move = async (deal, { price = deal.price }) => {
  // PayPal may have taken the money by now.
  if (deal.context.isResumed) return
  await demandLinkedAccount(deal.context, deal.idOf('owner'), { ...deal.terms, amount: price })
  await demandConfirmedAddress(deal.context, deal.idOf('owner'))
}

async function demandTakenPart(deal: Deal, refusal: string) {
  if (!(await hasTakenPart(deal, deal.idOf('buyer')))) throw tellThePerson(refusal)
}

/** Whoever has only looked at a listing may take "Accept £180" for money to come, and pay it. */
export const needsAnswer: Move = (deal) =>
  demandTakenPart(deal, 'They have not written to you yet. Until then you can only offer a price in cash.')

/** Refuses across a block what somebody could repeat only to fill the other's inbox. */
export const needsNoBlock: Move = (deal, { side }) => demandNoBlock(deal.context, deal.chat, deal.idOf(side))

/**
 * Buying at once takes the listing off sale without asking its owner. So it needs a confirmed phone number, and has a
 * limit.
 */
export const spendsQuickBuy: Move = async (deal) => {
  const refusal = 'Please make an offer: only who logs in with a phone number may buy at once.'
  const number = await demandPhone(deal.context, deal.idOf('buyer'), refusal)
  await spendAllowance(deal.context, 'quickBuysOfNumber', number)
}

// Offers

export const rejects: Move = (deal, { side, ids }) =>
  deal.say(side, 'system:reject', { id: ids.reject, content: deal.price })

export const clearOffer: Move = (deal) => deal.set({ state: 'state_listing', counterValue: 0 })

/**
 * Puts the price on offer, and answers how many offers the side has made. An offer made with a rejection has no such
 * count, or its message would show as an update.
 */
async function putPrice(deal: Deal, { side, ids, price = 0 }: Step, way: 'cash' | 'payPal') {
  const { count, [way]: state } = SIDES[side]
  deal.set({ state, counterValue: price, [count]: deal.chat[count] + 1 })
  if (side === 'buyer') await deal.changeListing({ offer_count: deal.listing.offer_count + 1 })
  return ids.reject ? undefined : deal.chat[count]
}

export const offersCash: Move = async (deal, step) => {
  const counter_offer_count = await putPrice(deal, step, 'cash')
  deal.set({ transaction_method: 'face_to_face' })
  deal.say(step.side, 'system:offer', { id: step.ids.offer, content: deal.price, counter_offer_count })
}

/** A counter-offer keeps the way of handing over. */
export const offersPayPal: Move = async (deal, step) => {
  const { side, ids, price = 0, method = deal.terms.method } = step
  demandPayPal(deal.context, { ...deal.terms, amount: price })
  // The short card of an update names neither the way of handing over nor who holds the money.
  const isUpdate = deal.chat.state === SIDES[side].payPal && method === deal.chat.transaction_method
  const count = await putPrice(deal, step, 'payPal')
  deal.set({ transaction_method: method })
  const has_paypal_order = side === 'buyer' && (await keepForOffer(deal.context, deal.terms))
  deal.set({ has_paypal_order })
  deal.say(side, deal.isShipping ? 'system:paypal_offer_shipping' : 'system:paypal_offer', {
    id: ids.offer ?? ids.main,
    content: deal.price,
    counter_offer_count: isUpdate ? count : undefined,
    message_data: has_paypal_order ? { seller_connected: true } : undefined,
  })
}

export const tellsBenefits: Move = async (deal, { side, ids, method }) =>
  deal.say(side, 'system:paypal_benefits', {
    id: ids.benefits,
    content: await commission(deal.context),
    message_data: method && { is_shipping: method === 'shipping' },
  })

// Agreeing

/** The other side may have made a new offer since, perhaps at the same price but to be paid in another way. */
export const answersLatest: Move = (deal, { side, offerCount }) => {
  const count = deal.chat[SIDES[otherSide(side)].count]
  if ((offerCount ?? count) !== count) throw namedRefusal('unexpected_topic_state')
}

export const asSeen: Move = (deal, step) => {
  if ((step.price ?? deal.price) !== deal.price) throw namedRefusal('unexpected_topic_state')
  return answersLatest(deal, step)
}

export const sellsAtOffer: Move = (deal) => sell(deal, deal.price)

export const sells: Move = (deal) => sell(deal)

/** The deal keeps the price at which it was made, whatever the listing costs later. */
export const dealsAtListedPrice: Move = (deal, { side, ids }) => {
  deal.set({ counterValue: deal.listing.price ?? 0 })
  deal.say(side, 'system:deal', { id: ids.main, content: deal.price })
}

export const agreesToPayPal: Move = (deal, { side, ids }) => {
  const type = 'system:accept_pay_with_paypal'
  deal.say(side, deal.isShipping ? `${type}_shipping_no_address` : type, {
    id: ids.main,
    content: deal.price,
  })
  deal.set({ state: 'pay_via_paypal' })
}

export const acceptsPayPalOffer: Move = async (deal, step) => {
  const order = deal.chat.has_paypal_order && (await approvedOrder(deal.context, deal.terms))
  if (order) return payAndSell(deal, order, 'owner', step.ids.main)
  deal.set({ has_paypal_order: false })
  return agreesToPayPal(deal, step)
}

export const pays: Move = async (deal, { ids }) => {
  const order = await approvedOrder(deal.context, deal.terms)
  if (!order) throw payPalRefusal('notApproved')
  // If the owner has accepted the buyer's offer, the chat tells of the payment as the owner's step.
  const isOffer = [deal.chat.state, deal.chat.prev_state].includes('buyer_offering_paypal')
  return payAndSell(deal, order, isOffer ? 'owner' : 'buyer', ids.main)
}

export const takesMoney = (move: Move) => move === pays || move === acceptsPayPalOffer

// The owner marks the listing as sold

/** Both sides would take a cash deal for one that PayPal has paid. */
export const leavesPayPalToChat: Move = () => {
  throw tellThePerson(
    'They want to pay by PayPal. If you were paid in cash, please end that in your chat first, by “Reject” or “Cancel this deal”. If not, let them pay there.',
  )
}

/** A swindler could demand money for what somebody seems to have bought. */
const demandBuyer = (deal: Deal) =>
  demandTakenPart(deal, 'They have not written to you about this, so it cannot be marked as sold to them.')

export const marksSold: Move = async (deal) => {
  await demandBuyer(deal)
  await sellAll(deal)
}

export const acceptsForBuyer: Move = async (deal, { ids }) => {
  await demandBuyer(deal)
  deal.say('buyer', 'system:accept', { id: ids.main, content: deal.price })
  await sellAll(deal, deal.price)
}

/** The chat may have promised money by PayPal before, so it has to tell that this deal is paid in cash. */
export const sellsInCash: Move = async (deal, step) => {
  await offersCash(deal, { ...step, price: deal.listing.price ?? 0 })
  await acceptsForBuyer(deal, step)
}

// Cancelling

/** Whoever asked again and again would leave the other side nothing but to answer. */
export const asksToCancel: Move = async (deal, { side, ids }) => {
  const { _id, sold_at } = deal.chat
  if (side === 'buyer' && deal.payment && (await isAnyGone(deal, ['owner'])))
    throw tellThePerson(
      'The seller is no longer on Tolvane, so nobody can answer. To get your money back, please open a case at PayPal.',
    )
  await spendAllowance(deal.context, 'requestsToCancel', `${_id} ${sold_at?.getTime()} ${side}`)
  deal.say(side, 'system:request_cancel_deal', { id: ids.main })
  deal.set({ state: SIDES[side].askedToCancel })
}

export const callsOff: Move = (deal) => undo(deal)

export async function endsByItself(deal: Deal) {
  await undo(deal)
  deal.say('owner', 'system:auto_settlement')
}

export const goesBack: Move = (deal) => deal.set({ state: deal.chat.prev_state ?? 'state_listing' })

/**
 * Ends a deal that was called off once PayPal has given the money back, or has refused to: the buyer may then get it there
 * in another way, so nothing may be handed over any more.
 */
export const endsWithMoney =
  (order: Order): Move =>
  async (deal) => {
    if (await askForReturn(deal.context, order, deal.chat)) await undo(deal)
  }

// Hand-over

/** Both may press at once, so the type that the app has guessed decides nothing. */
export const confirms: Move = (deal, { side, ids }) => {
  const isSecond = deal.chat[`${otherSide(side)}_confirm_exchanged`]
  deal.say(side, isSecond ? 'system:exchanged' : 'system:confirm_exchange', { id: ids.main })
  return confirm(deal, side)
}

export const confirmsInPerson: Move = async (deal, { side, ids }) => {
  const isSecond = deal.chat.state !== 'accepted_with_paypal'
  const { inPerson } = SIDES[side]
  const message_data = { [`${otherSide(side)}_confirm_exchanged`]: isSecond }
  deal.say(side, `system:${inPerson}_in_person`, { id: ids.main, message_data })
  if (side === 'buyer') {
    const isThere = await releasePayment(deal.context, deal.listing._id, deal.payment)
    if (isThere) deal.say('buyer', 'system:paypal_transferred', { content: deal.price })
  }
  if (isSecond) return confirmForBoth(deal)
  deal.set({ state: `${inPerson}_with_paypal` })
  await markListing(deal, side)
}

export const rates: Move = async (deal, { side, ids, verdict = { type: 'thumb', content: '' } }) => {
  await rate(deal, side, verdict, ids.rated)
  deal.say(side, 'system:thanks_using_tolvane', { id: ids.main, content: ids.rated && verdict.type })
}
