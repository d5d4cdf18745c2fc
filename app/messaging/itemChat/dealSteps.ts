import type { Rating } from '../../../contract/deals/chatRecords'
import {
  type DerivedTopicState,
  IN_PERSON_PAYPAL_STATES,
  waitsForPayPal,
} from '../../../contract/deals/topicStates'
import type { CounterOfferAction } from '../../deal/listing/itemChatRoute'
import type { ProductAndChat } from '../../deal/listing/productAndChat'
import { makeSelectProductImages } from '../../deal/listingSelectors'
import { keepingVisit } from '../../deal/payPal/keptVisit'
import {
  checkOutWithPaypal,
  ensurePaypalLinked,
  offerWithPaypal,
  takeOnceLinked,
} from '../../deal/payPal/payPalRoads'
import type { DealArgs } from '../../deal/steps/deal'
import * as deal from '../../deal/steps/dealOperations'
import type { OfferSeen } from '../../deal/steps/offers'
import { executePushNotificationPermissionFlow } from '../../prompts/pushPermissionFlow'
import type { AsyncThunk } from '../../store/action'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'

/**
 * Picks the operation that fits the viewer's side and the state of the deal. An acceptance names the offer that
 * was on the screen at the press, so that one changed since is refused.
 */
export type ChatStep = (chat: ProductAndChat, seen?: OfferSeen) => AsyncThunk<unknown>

const idsOf = ({ productTypedId, topicTypedId, tempChatTypedId }: ProductAndChat): DealArgs => ({
  productTypedId,
  topicTypedId,
  chatTypedId: topicTypedId,
  tempChatTypedId,
})

const isOwner = (chat: ProductAndChat) => chat.myRole === 'seller'

const simply =
  (operation: (args: DealArgs) => AsyncThunk<unknown>): ChatStep =>
  (chat) =>
    operation(idsOf(chat))

const bySide =
  (buyer: ChatStep, owner: ChatStep): ChatStep =>
  (chat, ...press) =>
    (isOwner(chat) ? owner : buyer)(chat, ...press)

const onceLinked =
  (step: ChatStep): ChatStep =>
  (chat, seen) =>
    takeOnceLinked(step(chat, seen))

const ownerAccepts: ChatStep = (chat, seen) => (dispatch, getState) => {
  const { productHasVideo, productCoverIsVideo } = makeSelectProductImages()(getState(), chat)
  const etAttributes = { containsVideo: productHasVideo, coverIsVideo: productCoverIsVideo }
  return dispatch(deal.performSellerAcceptOffer({ ...idsOf(chat), ...seen, etAttributes }))
}

const buyerAccepts =
  (isPaypalOffer: boolean): ChatStep =>
  (chat, seen) =>
    deal.performBuyerAcceptOffer({ ...idsOf(chat), ...seen, isPaypalOffer })

export const DEAL_STEPS = {
  accept: bySide(buyerAccepts(false), ownerAccepts),
  acceptPayPal: bySide(buyerAccepts(true), onceLinked(ownerAccepts)),
  requestPayPal: onceLinked((chat, seen) => deal.performSellerRequestPaypal({ ...idsOf(chat), ...seen })),
  disagreePayPal: simply(deal.performBuyerDisagreePaypal),
  checkOut: simply(checkOutWithPaypal),
  exchanged: simply(deal.performExchanged),
  exchangedInPerson: bySide(
    simply(deal.performBuyerExchangedInPerson),
    simply(deal.performSellerExchangedInPerson),
  ),
  shipped: simply(deal.performSellerShipped),
  received: simply(deal.performBuyerReceived),
  acceptCancelDeal: simply(deal.performAcceptCancelDeal),
  rejectCancelDeal: simply(deal.performRejectCancelDeal),
  requestPickUp: simply(deal.performRequestPickUp),
  cancelPickUp: simply(deal.performCancelPickUp),
  acceptPickUp: simply(deal.performAcceptPickUp),
  rejectPickUp: simply(deal.performRejectPickUp),
} satisfies Record<string, ChatStep>

export type DealStep = keyof typeof DEAL_STEPS

/** Leaves the deal as it is. */
export const linkStep: ChatStep = () => ensurePaypalLinked()

// Offers

type Offer = DealArgs & { counterValue: number }

const CASH_OFFERS: Partial<
  Record<DerivedTopicState, Record<'buyer' | 'owner', (offer: Offer) => AsyncThunk>>
> = {
  state_listing: { buyer: deal.performBuyerProposeOffer, owner: deal.performSellerProposeOffer },
  state_counter_offering: { buyer: deal.performBuyerProposeOffer, owner: deal.performSellerRejectAndOffer },
  state_seller_counter_offering: {
    buyer: deal.performBuyerRejectAndOffer,
    owner: deal.performSellerProposeOffer,
  },
}

const WITHDRAWALS = {
  'cancel-offer': { buyer: deal.performBuyerCancelOffer, owner: deal.performSellerCancelOffer },
  'reject-offer': { buyer: deal.performBuyerRejectOffer, owner: deal.performSellerRejectOffer },
  'reject-paypal-offer': { buyer: deal.performBuyerRejectOffer, owner: deal.performSellerRejectPaypalOffer },
}

type Terms = Extract<CounterOfferAction, { offer: number }>

/**
 * A buyer pays at once, on PayPal's page, where an owner may have to link an account. Should the system end the app
 * behind that, the next start asks whether the offer is to go on.
 */
function payPalOfferStep(chat: ProductAndChat, terms: Terms, offer: Offer): AsyncThunk<unknown> | undefined {
  const { productTypedId, topicTypedId, derivedTopicState } = chat
  if (terms.resumesAt && terms.resumesAt !== derivedTopicState) return undefined
  const transactionMethod = terms.type === 'paypal-offer' ? terms.transactionMethod : undefined
  const offering = offerWithPaypal({
    ...offer,
    transactionMethod,
    answers: terms.answers,
    isResumed: !!terms.resumesAt,
  })
  const initialCounterOfferAction = { ...terms, resumesAt: derivedTopicState || undefined }
  return keepingVisit({ productTypedId, topicTypedId, initialCounterOfferAction }, offering)
}

/** Carries out what was decided in the offer sheet, here or on the listing's page. */
export const offerStep =
  (decision: CounterOfferAction): ChatStep =>
  (chat) =>
  async (dispatch) => {
    const side = isOwner(chat) ? 'owner' : 'buyer'
    const args = { ...idsOf(chat), etAttributes: { via: decision.etAttributeBuyerCounterOfferVia } }
    if (!('offer' in decision)) return dispatch(WITHDRAWALS[decision.type][side](args))

    inBackground(executePushNotificationPermissionFlow)
    const offer = { ...args, counterValue: decision.offer }
    const isCash = decision.type === 'offer' || decision.type === 'update-offer'
    const send = isCash
      ? CASH_OFFERS[chat.derivedTopicState]?.[side]?.(offer)
      : payPalOfferStep(chat, decision, offer)
    return send && dispatch(send)
  }

/** Whose offer a state stands for. */
const OFFER_OF: Partial<Record<DerivedTopicState, ProductAndChat['myRole']>> = {
  state_counter_offering: 'buyer',
  buyer_offering_paypal: 'buyer',
  state_seller_counter_offering: 'seller',
  seller_offering_paypal: 'seller',
}

/** How the viewer gets out of the offer that stands, if one does. */
export function refusalOf({
  derivedTopicState: state,
  myRole,
}: Pick<ProductAndChat, 'derivedTopicState' | 'myRole'>) {
  const offerer = OFFER_OF[state]
  if (!offerer) return undefined
  if (offerer === myRole) return 'cancel-offer'
  return state === 'buyer_offering_paypal' ? 'reject-paypal-offer' : 'reject-offer'
}

// Ratings

const EARLY_RATINGS: Partial<Record<DerivedTopicState, typeof deal.performBuyerExchangedRate>> = {
  buyer_exchanged_with_paypal: deal.performBuyerExchangedRate,
  seller_exchanged_with_paypal: deal.performSellerExchangedRate,
  seller_shipped: deal.performSellerShippedRate,
}

export const rateStep =
  (ratingType: Rating['ratingType'], content: string): ChatStep =>
  (chat) =>
  (dispatch) => {
    const verdict = ratingType === 'thumb' ? 'THUMBS_UP' : 'A_THOUGHT'
    dispatch(tagEvent(TRACKING_EVENTS[`EVENT_${isOwner(chat) ? 'SELLER' : 'BUYER'}_GAVE_${verdict}`]))
    const rating = { ...idsOf(chat), ratingType }
    const rateEarly = EARLY_RATINGS[chat.derivedTopicState]
    return dispatch(
      rateEarly ? rateEarly({ ...rating, ratingContent: content }) : deal.performRate({ ...rating, content }),
    )
  }

// Cancelling

/** In these states the item may be with one side and the money with the other, so both have to agree. */
const NEED_CONSENT: readonly DerivedTopicState[] = [
  'accepted_pick_up',
  'seller_shipped',
  'seller_shipped_rated',
  ...IN_PERSON_PAYPAL_STATES,
]

type Cancellable = Pick<ProductAndChat, 'myRole' | 'derivedTopicState' | 'topicIsShipping'> &
  Partial<Pick<ProductAndChat, 'topic'>>

/** How the viewer can call the deal off: alone, by asking the other side, or not at all. */
export function wayToCancel({ myRole, derivedTopicState: state, topicIsShipping, topic }: Cancellable) {
  if ((myRole !== 'buyer' && myRole !== 'seller') || (topic && waitsForPayPal(topic))) return null
  if (NEED_CONSENT.includes(state)) return 'byRequest'
  if (state === 'accepted_with_paypal') return topicIsShipping ? 'byRequest' : 'atOnce'
  return state === 'pay_via_paypal' ? 'atOnce' : null
}

export const cancelStep: ChatStep = (chat) =>
  (wayToCancel(chat) === 'atOnce' ? deal.performCancelDeal : deal.performRequestCancelDeal)(idsOf(chat))
