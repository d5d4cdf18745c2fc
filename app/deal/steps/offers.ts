import type { TopicState } from '../../../contract/deals/topicStates'
import type { RecordOf } from '../../../contract/records'
import * as server from '../../data/functions/dealFunctions'
import { type Deal, nextOfferOf, ONE_MORE_DEAL, otherSide, type Side, sale } from './deal'
import { delivery, payment, prices, report, reportOffer, userType } from './dealEvents'
import { call, forgetWritten, type Step, step, ungatedStep } from './frame'

export type Offer = { counterValue: number }

/** The other side's offer as the person saw it when they accepted: the back end refuses when another stands by then. */
export type OfferSeen = { counterValue?: number; offerCount?: number }

export const offerSeenIn = (topic: RecordOf<'topic'>, mySide: Side): OfferSeen => ({
  counterValue: topic.counterValue || 0,
  offerCount: topic[mySide === 'buyer' ? 'seller_counter_offer_count' : 'counter_offer_count'],
})

const NO_OFFER = { state: 'state_listing', counterValue: 0 } as const
const CASH = { ...delivery({ isShipping: false }), ...payment(true) }

export const performBuyerProposeOffer = ungatedStep<Offer>((deal, { counterValue, etAttributes }) => {
  const offer = deal.say('buyer', 'system:offer', counterValue, nextOfferOf(deal, 'buyer'))
  return {
    messages: [offer],
    topic: deal.hasTopic ? { state: 'state_counter_offering', counterValue } : undefined,
    send: call(server.buyerProposeOffer, {
      product_id: deal.product._id,
      counter_value: counterValue,
      offer_system_message_id: offer._id,
    }),
    onSuccess: [
      forgetWritten('offer', deal),
      reportOffer(deal, counterValue, {
        ...etAttributes,
        ...CASH,
        paypal_offer_type: 'not_paypal_offer',
        ...userType(deal),
      }),
    ],
  }
})

export const performSellerProposeOffer = ungatedStep<Offer>((deal, { counterValue }) => {
  const offer = deal.say('owner', 'system:offer', counterValue, nextOfferOf(deal, 'owner'))
  return {
    messages: [offer],
    topic: { state: 'state_seller_counter_offering', counterValue },
    send: call(server.sellerProposeOffer, {
      topic_id: deal.topic._id,
      counter_value: counterValue,
      offer_system_message_id: offer._id,
    }),
    onSuccess: [forgetWritten('offer', deal), reportOffer(deal, counterValue, CASH)],
  }
})

export const payPalOfferType = (isShipping: boolean) =>
  isShipping ? 'system:paypal_offer_shipping' : 'system:paypal_offer'

const OFFER_STATES = {
  buyer: { cash: 'state_counter_offering', payPal: 'buyer_offering_paypal' },
  owner: { cash: 'state_seller_counter_offering', payPal: 'seller_offering_paypal' },
} satisfies Record<Side, Record<string, TopicState>>

/** A counter-offer is paid in the same way as the offer that it answers. */
function counterOffer(
  deal: Deal,
  side: Side,
  counterValue: number,
  send: (rejectId: string, offerId: string) => Step['send'],
): Step {
  const isPayPal = deal.topic.state === OFFER_STATES[otherSide(side)].payPal
  const reject = deal.say(side, 'system:reject', deal.price)
  const offer = deal.say(side, isPayPal ? payPalOfferType(deal.isShipping) : 'system:offer', counterValue)
  return {
    messages: [reject, offer],
    topic: { state: OFFER_STATES[side][isPayPal ? 'payPal' : 'cash'], counterValue },
    send: send(reject._id, offer._id),
    onSuccess: [forgetWritten('offer', deal)],
  }
}

export const performBuyerRejectAndOffer = step<Offer>((deal, { counterValue }) =>
  counterOffer(deal, 'buyer', counterValue, (rejectId, offerId) =>
    call(server.buyerRejectAndOffer, {
      topic_typeless_id: deal.topic._id,
      offer_count: offerSeenIn(deal.topic, 'buyer').offerCount,
      counter_value: counterValue,
      reject_system_message_typeless_id: rejectId,
      offer_system_message_typeless_id: offerId,
    }),
  ),
)

export const performSellerRejectAndOffer = step<Offer>((deal, { counterValue }) =>
  counterOffer(deal, 'owner', counterValue, (rejectId, offerId) =>
    call(server.sellerRejectAndOffer, {
      topic_id: deal.topic._id,
      offer_count: offerSeenIn(deal.topic, 'owner').offerCount,
      counter_value: counterValue,
      reject_system_message_id: rejectId,
      offer_system_message_id: offerId,
    }),
  ),
)

function rejection(deal: Deal, side: Side, wrapper: typeof server.buyerRejectOffer): Step {
  const reject = deal.say(side, 'system:reject', deal.price)
  return {
    messages: [reject],
    topic: NO_OFFER,
    send: call(wrapper, { topic_id: deal.topic._id, reject_system_message_id: reject._id }),
  }
}

const rejectedOffer = (deal: Deal, by: Side) => ({
  ...prices({ offeredPrice: deal.price }),
  ...delivery(deal),
  ...payment(deal.topic.state === OFFER_STATES[by].cash),
  ...userType(deal),
})

export const performBuyerRejectOffer = step((deal) => ({
  ...rejection(deal, 'buyer', server.buyerRejectOffer),
  onSuccess: [report(deal, 'EVENT_BUYER_REJECTED_AN_OFFER', rejectedOffer(deal, 'owner'))],
}))

export const performSellerRejectOffer = step((deal) => ({
  ...rejection(deal, 'owner', server.sellerRejectOffer),
  onSuccess: [report(deal, 'EVENT_SELLER_REJECTED_AN_OFFER', rejectedOffer(deal, 'buyer'))],
}))

export const performSellerRejectPaypalOffer = step((deal) =>
  rejection(deal, 'owner', server.sellerRejectPaypalOffer),
)

function withdrawal(deal: Deal, side: Side, wrapper: typeof server.buyerCancelOffer): Step {
  const cancel = deal.say(side, 'system:cancel_offer', deal.price)
  return {
    messages: [cancel],
    topic: NO_OFFER,
    send: call(wrapper, { topic_id: deal.topic._id, cancel_system_message_id: cancel._id }),
  }
}

export const performBuyerCancelOffer = step((deal, { etAttributes }) => ({
  ...withdrawal(deal, 'buyer', server.buyerCancelOffer),
  onSuccess: [
    report(deal, 'EVENT_BUYER_CANCELLED_AN_OFFER', {
      ...etAttributes,
      ...prices({ offeredPrice: deal.price }),
      ...userType(deal),
    }),
  ],
}))

export const performSellerCancelOffer = step((deal) => withdrawal(deal, 'owner', server.sellerCancelOffer))

/** What an acceptance leads to: a deal in cash, a PayPal price to be paid, or a deal paid by the approved order. */
type Outcome = 'cash' | 'toBePaid' | 'paid'

const ACCEPT_MESSAGES = {
  cash: ['system:accept', 'system:accept'],
  toBePaid: ['system:accept_pay_with_paypal', 'system:accept_pay_with_paypal_shipping_no_address'],
  paid: ['system:seller_pay_with_paypal', 'system:seller_pay_with_paypal_shipping'],
} as const satisfies Record<Outcome, [inPerson: string, shipped: string]>

function acceptance(deal: Deal, side: Side, outcome: Outcome, seen: OfferSeen): Step {
  const { counterValue: price = 0, offerCount } = { ...offerSeenIn(deal.topic, side), ...seen }
  const accept = deal.say(side, ACCEPT_MESSAGES[outcome][deal.isShipping ? 1 : 0], price)
  const sent = {
    messages: [accept],
    send: call(side === 'buyer' ? server.buyerAcceptOffer : server.sellerAcceptOffer, {
      topic_id: deal.topic._id,
      accept_system_message_id: accept._id,
      counter_value: price,
      offer_count: offerCount,
    }),
  }
  if (outcome === 'toBePaid') return { ...sent, topic: { state: 'pay_via_paypal' } }
  return {
    ...sent,
    topic: { sold: true, ...(outcome === 'paid' && { state: 'accepted_with_paypal' }) },
    product: sale(deal, price),
    counts: { owner: ONE_MORE_DEAL },
  }
}

export const performBuyerAcceptOffer = step<OfferSeen & { isPaypalOffer?: boolean }>(
  (deal, { isPaypalOffer, ...seen }) => acceptance(deal, 'buyer', isPaypalOffer ? 'toBePaid' : 'cash', seen),
)

const PAYPAL_OFFER_TYPES = {
  cash: 'not_paypal_offer',
  toBePaid: 'system_pre_onboarding_offer',
  paid: 'paypal_offer',
}

function outcomeForOwner({ state, has_paypal_order }: RecordOf<'topic'>): Outcome {
  if (state !== 'buyer_offering_paypal') return 'cash'
  return has_paypal_order ? 'paid' : 'toBePaid'
}

export const performSellerAcceptOffer = step<OfferSeen>((deal, { etAttributes, ...seen }) => {
  const outcome = outcomeForOwner(deal.topic)
  const { counterValue: price = deal.price } = seen
  return {
    ...acceptance(deal, 'owner', outcome, seen),
    showsRefusal: true,
    onSuccess: [
      report(deal, 'EVENT_SELLER_ACCEPTED_AN_OFFER', {
        ...etAttributes,
        ...prices({ originalPrice: deal.product.price, finalPrice: price }),
        ...delivery(deal),
        ...payment(outcome === 'cash'),
        paypal_offer_type: PAYPAL_OFFER_TYPES[outcome],
        ...userType(deal),
      }),
      report(deal, 'EVENT_TRANSACTION_COMPLETED', {
        actor: 'seller',
        action: 'counter offer accepted',
        ...prices({ price }),
      }),
    ],
  }
})

export const performBuyerQuickBuy = step((deal, { etAttributes }) => {
  const { price } = deal.product
  const bought = deal.say('buyer', 'system:deal', price ?? 0)
  return {
    messages: [bought],
    topic: { sold: true },
    product: sale(deal),
    counts: { owner: ONE_MORE_DEAL },
    send: call(server.buyerQuickBuy, { product_id: deal.product._id, deal_system_message_id: bought._id }),
    onSuccess: [
      report(deal, 'EVENT_BUYER_CONFIRMED_I_WILL_TAKE_IT', {
        ...etAttributes,
        ...prices({ actualPrice: price }),
        ...userType(deal),
      }),
      report(deal, 'EVENT_TRANSACTION_COMPLETED', {
        actor: 'buyer',
        action: "I'll take it",
        ...prices({ price }),
      }),
    ],
  }
})
