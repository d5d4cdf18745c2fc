import type { DealFunctions } from '../../contract/deals/deals'
import { IN_PERSON_PAYPAL_STATES, type TopicState } from '../../contract/deals/topicStates'
import { CATEGORY_IDS } from '../../contract/listings/listingRecords'
import { sameIds } from '../../contract/values'
import { CONFIRMED_BY_BUYER, SHIPPED } from './clock'
import type { Deal, Side } from './Deal'
import { confirmForBoth, withdrawConfirmations } from './handOver'
import * as move from './moves'
import { goTo, type Move, says, saysPrice } from './moves'

type FunctionName = Exclude<
  keyof DealFunctions,
  'tolvane:removeListedProduct_v2' | 'tolvane:relistProduct_v2'
>

export type StepName = FunctionName extends `tolvane:${infer Name}` ? Name : never

export interface Transition {
  by: Side | 'either'
  /** As the caller sees it, not as it is stored: an agreed cash deal keeps its offer's state. */
  from: readonly TopicState[]
  when?: (deal: Deal) => boolean
  does: Move[]
}

const OPEN = 'state_listing'
const BUYER_CASH = 'state_counter_offering'
const OWNER_CASH = 'state_seller_counter_offering'
const BUYER_PAYPAL = 'buyer_offering_paypal'
const OWNER_PAYPAL = 'seller_offering_paypal'
const PICK_UP_ASKED = 'requested_for_pick_up'
const BUYER_PAYS = [BUYER_PAYPAL, 'pay_via_paypal'] as const
const NOTHING_OFFERED = [OPEN, PICK_UP_ASKED] as const
const NO_CASH_OFFER = [...NOTHING_OFFERED, OWNER_PAYPAL, 'seller_requested_paypal'] as const
const CONFIRMED_BY_OWNER = ['seller_exchanged_with_paypal', 'seller_exchanged_with_paypal_rated'] as const
const TO_CONFIRM = ['state_sold', 'accepted_pick_up', 'state_other_confirmed_exchange'] as const
const TO_RATE = ['state_me_confirmed_exchanged', 'state_exchanged'] as const
const CONFIRMED = [...TO_RATE, 'state_other_confirmed_exchange'] as const

const shipping = (deal: Deal) => deal.isShipping
const inPerson = (deal: Deal) => !deal.isShipping
const isForSale = ({ listing }: Deal) => !sameIds(listing.category.id, CATEGORY_IDS.jobs)
const isFree = ({ listing }: Deal) => listing.price === 0
const isGift = (deal: Deal) => isFree(deal) && isForSale(deal)
const unratedCash = ({ chat }: Deal) => !chat.paypal_order_status && !chat.buyer_rated && !chat.owner_rated

/** The other side may confirm while the comment is typed. */
const ratesEarly = (by: Side, from: TopicState, to: TopicState): Transition[] => [
  { by, from: [from], does: [move.rates, goTo(to)] },
  { by, from: ['state_exchanged'], does: [move.rates] },
]

/** Who may take which step when, and what it does. Of a step's rows the first that fits applies. */
// biome-ignore format: one line for each transition
export const TRANSITIONS: Record<StepName, Transition[]> = {
  buyerProposeOffer_v2: [{ by: 'buyer', from: [OPEN, BUYER_CASH], does: [move.offersCash] }],
  sellerProposeOffer_v2: [{ by: 'owner', from: [OPEN, OWNER_CASH], does: [move.offersCash] }],
  buyer_reject_and_offer: [
    { by: 'buyer', from: [OWNER_CASH], does: [move.answersLatest, move.rejects, move.offersCash] },
    { by: 'buyer', from: [OWNER_PAYPAL], does: [move.answersLatest, move.rejects, move.offersPayPal] },
  ],
  sellerRejectAndOffer_v2: [
    { by: 'owner', from: [BUYER_CASH], does: [move.answersLatest, move.rejects, move.offersCash] },
    { by: 'owner', from: [BUYER_PAYPAL], does: [move.answersLatest, move.needsPayPal, move.rejects, move.voidOrders, move.offersPayPal] },
  ],
  buyerRejectOffer_v2: [{ by: 'buyer', from: [OWNER_CASH, OWNER_PAYPAL], does: [move.rejects, move.clearOffer] }],
  sellerRejectOffer_v2: [{ by: 'owner', from: [BUYER_CASH], does: [move.rejects, move.clearOffer] }],
  seller_reject_paypal_offer: [{ by: 'owner', from: [BUYER_PAYPAL], does: [move.rejects, move.clearOffer, move.voidOrders] }],
  buyerCancelOffer_v2: [{ by: 'buyer', from: [BUYER_CASH, BUYER_PAYPAL, 'seller_requested_paypal'], does: [saysPrice('system:cancel_offer'), move.clearOffer, move.voidOrders] }],
  sellerCancelOffer_v2: [{ by: 'owner', from: [OWNER_CASH, OWNER_PAYPAL], does: [saysPrice('system:cancel_offer'), move.clearOffer] }],
  buyerAcceptOffer_v2: [
    { by: 'buyer', from: [OWNER_CASH], does: [move.asSeen, saysPrice('system:accept'), move.sellsAtOffer] },
    { by: 'buyer', from: [OWNER_PAYPAL, 'seller_requested_paypal'], does: [move.asSeen, move.agreesToPayPal] },
  ],
  sellerAcceptOffer_v2: [
    { by: 'owner', from: [BUYER_CASH], does: [move.asSeen, saysPrice('system:accept'), move.sellsAtOffer] },
    { by: 'owner', from: [BUYER_PAYPAL], does: [move.asSeen, move.needsPayPal, move.acceptsPayPalOffer] },
  ],
  buyerQuickBuy_v2: [{ by: 'buyer', from: [OPEN], does: [move.spendsQuickBuy, move.dealsAtListedPrice, move.sells] }],

  buyer_propose_paypal_offer: [{ by: 'buyer', from: [OPEN, BUYER_PAYPAL], when: isForSale, does: [move.offersPayPal, move.tellsBenefits] }],
  seller_propose_paypal_offer: [{ by: 'owner', from: [OPEN, OWNER_PAYPAL], when: isForSale, does: [move.needsAnswer, move.needsPayPal, move.offersPayPal, move.tellsBenefits] }],
  seller_request_paypal: [{ by: 'owner', from: [BUYER_CASH], when: isForSale, does: [move.asSeen, move.needsPayPal, saysPrice('system:request_paypal'), move.tellsBenefits, goTo('seller_requested_paypal')] }],
  buyer_disagree_paypal: [{ by: 'buyer', from: ['seller_requested_paypal'], does: [says('system:disagree_paypal'), goTo(BUYER_CASH)] }],
  buyer_pay_with_paypal: [{ by: 'buyer', from: ['pay_via_paypal'], does: [move.pays] }],

  request_pick_up: [{ by: 'buyer', from: [OPEN], when: isGift, does: [says('system:request_pick_up'), goTo(PICK_UP_ASKED)] }],
  cancel_pick_up: [{ by: 'buyer', from: [PICK_UP_ASKED], does: [says('system:cancel_pick_up'), goTo(OPEN)] }],
  reject_pick_up: [{ by: 'owner', from: [PICK_UP_ASKED], does: [says('system:reject_pick_up'), goTo(OPEN)] }],
  accept_pick_up: [{ by: 'owner', from: [PICK_UP_ASKED], does: [says('system:accept_pick_up'), goTo('accepted_pick_up'), move.sells] }],

  cancel_deal: [
    // From the first confirmation on, the item may be with one side and the money with the other.
    { by: 'either', from: IN_PERSON_PAYPAL_STATES, does: [move.asksToCancel] },
    { by: 'either', from: ['pay_via_paypal'], does: [says('system:cancel_deal'), move.callsOff] },
    { by: 'either', from: ['accepted_with_paypal'], when: inPerson, does: [says('system:cancel_deal'), move.callsOff] },
  ],
  request_cancel_deal: [
    { by: 'either', from: ['accepted_pick_up', ...SHIPPED, ...IN_PERSON_PAYPAL_STATES], does: [move.asksToCancel] },
    { by: 'either', from: ['accepted_with_paypal'], when: shipping, does: [move.asksToCancel] },
  ],
  accept_cancel_deal: [
    { by: 'buyer', from: ['seller_requested_cancel_deal'], does: [says('system:accept_cancel_deal'), move.callsOff] },
    { by: 'owner', from: ['buyer_requested_cancel_deal'], does: [says('system:accept_cancel_deal'), move.callsOff] },
  ],
  reject_cancel_deal: [
    { by: 'buyer', from: ['seller_requested_cancel_deal'], does: [says('system:reject_cancel_deal'), move.goesBack] },
    { by: 'owner', from: ['buyer_requested_cancel_deal'], does: [says('system:reject_cancel_deal'), move.goesBack] },
  ],

  buyerConfirmItemExchanged_v3: [{ by: 'buyer', from: TO_CONFIRM, does: [move.confirms] }],
  sellerConfirmItemExchanged_v3: [{ by: 'owner', from: TO_CONFIRM, does: [move.confirms] }],
  buyerCancelItemExchanged_v3: [{ by: 'buyer', from: CONFIRMED, when: unratedCash, does: [move.needsNoBlock, says('system:cancel_exchange'), withdrawConfirmations] }],
  sellerCancelItemExchanged_v3: [{ by: 'owner', from: CONFIRMED, when: unratedCash, does: [move.needsNoBlock, says('system:cancel_exchange'), withdrawConfirmations] }],
  buyer_exchanged_in_person: [{ by: 'buyer', from: ['accepted_with_paypal', ...CONFIRMED_BY_OWNER], when: inPerson, does: [move.confirmsInPerson] }],
  seller_exchanged_in_person: [{ by: 'owner', from: ['accepted_with_paypal', ...CONFIRMED_BY_BUYER], when: inPerson, does: [move.confirmsInPerson] }],
  seller_shipped: [{ by: 'owner', from: ['accepted_with_paypal'], when: shipping, does: [says('system:seller_shipped'), goTo('seller_shipped')] }],
  buyer_received: [{ by: 'buyer', from: SHIPPED, does: [says('system:buyer_received'), confirmForBoth] }],

  buyerRate_v3: [{ by: 'buyer', from: TO_RATE, does: [move.rates] }],
  sellerRate_v3: [{ by: 'owner', from: TO_RATE, does: [move.rates] }],
  buyer_exchanged_rate: ratesEarly('buyer', 'buyer_exchanged_with_paypal', 'buyer_exchanged_with_paypal_rated'),
  seller_exchanged_rate: ratesEarly('owner', 'seller_exchanged_with_paypal', 'seller_exchanged_with_paypal_rated'),
  seller_shipped_rate: ratesEarly('owner', 'seller_shipped', 'seller_shipped_rated'),

  sellerQuickBuy_v2: [
    { by: 'owner', from: BUYER_PAYS, does: [move.leavesPayPalToChat] },
    { by: 'owner', from: NOTHING_OFFERED, when: isFree, does: [move.clearOffer, move.dealsAtListedPrice, move.marksSold] },
    { by: 'owner', from: NO_CASH_OFFER, does: [move.sellsInCash] },
  ],
  sellerOfferAndBuyerAccept_v2: [
    { by: 'owner', from: BUYER_PAYS, does: [move.leavesPayPalToChat] },
    { by: 'owner', from: [...NO_CASH_OFFER, OWNER_CASH], does: [move.offersCash, move.acceptsForBuyer] },
  ],
  sellerMakeBuyerAccept_v2: [{ by: 'owner', from: [OWNER_CASH], does: [move.acceptsForBuyer] }],
  sellerRejectAndQuickBuy_v2: [{ by: 'owner', from: [BUYER_CASH], does: [move.rejects, move.sellsInCash] }],
  sellerRejectAndOfferAndBuyerAccept_v2: [{ by: 'owner', from: [BUYER_CASH], does: [move.rejects, move.offersCash, move.acceptsForBuyer] }],
}

/** Whoever wants out always gets out, whatever has become of the other side or the listing. */
export const WAYS_OUT: readonly StepName[] = [
  'buyerCancelOffer_v2',
  'sellerCancelOffer_v2',
  'buyerRejectOffer_v2',
  'sellerRejectOffer_v2',
  'seller_reject_paypal_offer',
  'buyer_disagree_paypal',
  'cancel_pick_up',
  'reject_pick_up',
  'cancel_deal',
  'request_cancel_deal',
  'accept_cancel_deal',
]

export const mayTake = (side: Side, { by }: Transition) => by === side || by === 'either'

export const transitionFor = (deal: Deal, side: Side, name: StepName) =>
  TRANSITIONS[name].find(
    (row) =>
      mayTake(side, row) &&
      row.from.some((state) => state === deal.seenBy(side)) &&
      (row.when?.(deal) ?? true),
  )

export const marksAsSold = (name: StepName) =>
  TRANSITIONS[name].some(({ does }) =>
    [move.marksSold, move.acceptsForBuyer, move.sellsInCash].some((sells) => does.includes(sells)),
  )

/** Somebody without an account may buy, but not rate. */
export const needsAccount = (name: StepName) =>
  TRANSITIONS[name].every(({ by, does }) => by === 'owner' || does.includes(move.rates))
