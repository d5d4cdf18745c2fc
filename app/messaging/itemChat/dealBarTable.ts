import { type DerivedTopicState, type TopicState, waitsForPayPal } from '../../../contract/deals/topicStates'
import { isProductJob } from '../../data/records/productStatus'
import type { ListingLabel } from '../../deal/listing/ProductActionMenu'
import { type ProductAndChat, permissionsOf } from '../../deal/listing/productAndChat'
import { composeKey, type MessageKey } from '../../i18n/translate'
import type { DealStep } from './dealSteps'

/** A step that is taken at once, or something that the page opens. */
export type DealPress =
  | DealStep
  | 'offerSheet'
  | 'rateHappy'
  | 'rateUnhappy'
  | 'askCancelPickUp'
  | 'ownerProfile'
  | 'askRelist'
  | 'linkPayPal'

export interface DealButton {
  mfKey: MessageKey
  press: DealPress
  /** The way forward. At most one in a bar. */
  isMain: boolean
}

export interface DealBarContent {
  /**
   * How the seller is paid, and how much, since some pay a deposit and talk of the rest. Once the payment is released it
   * would seem to speak of a second piece.
   */
  payment?: MessageKey
  info?: MessageKey
  /** What the bar says in place of buttons when the person can only wait. */
  waiting?: MessageKey
  buttons: DealButton[]
}

interface Circumstances {
  isFree: boolean
  isJob: boolean
  isShipping: boolean
  isSmallScreen: boolean
  payPalOffered: boolean
  isPayPalLinked: boolean
  canRelist: boolean
}

type Cell = DealButton[] | { waiting: MessageKey }
type Row = { buyer?: Cell; seller?: Cell }

const label = (name: ListingLabel) => `page.product_details.label.${name}` as const
const main = (name: ListingLabel, press: DealPress) => ({ mfKey: label(name), press, isMain: true })
const plain = (name: ListingLabel, press: DealPress) => ({ mfKey: label(name), press, isMain: false })
const both = (cell: Cell): Row => ({ buyer: cell, seller: cell })

const OFFERED = [plain('offered_some_price', 'offerSheet')]
const REJECT = plain('reject', 'offerSheet')
const RATE = [plain('unhappy', 'rateUnhappy'), main('happy', 'rateHappy')]
const ANSWER_CANCEL = [plain('reject', 'rejectCancelDeal'), main('accept', 'acceptCancelDeal')]
const EXCHANGE = [main('tap_here_after_exchange', 'exchanged')]
const EXCHANGE_PAID = [main('tap_here_after_exchange', 'exchangedInPerson')]
const CONFIRM_PAID = [main('confirm_exchange', 'exchangedInPerson')]
const RECEIVED = [main('received', 'received')]
const LINK: DealButton[] = [{ mfKey: 'page.paypal_settings.button', press: 'linkPayPal', isMain: true }]
const WAIT = { waiting: label('waiting_for_someone_exchange') }

const REQUEST_PICK_UP: DealButton[] = [
  { mfKey: 'page.product_details.popup.label.request_pick_up', press: 'requestPickUp', isMain: true },
]
const PICK_UP_REQUESTED: DealButton[] = [
  { mfKey: 'page.product_details.popup.label.requested_pick_up', press: 'askCancelPickUp', isMain: false },
]

function tableFor(now: Circumstances): Record<TopicState, Row> {
  const answerPayPal = [REJECT, main(now.isSmallScreen ? 'accept' : 'accept_some_price', 'acceptPayPal')]
  const requestPayPal = now.payPalOffered ? [plain('request_via_paypal', 'requestPayPal')] : []
  const onSale = now.isFree ? { buyer: REQUEST_PICK_UP } : both([main('make_offer', 'offerSheet')])
  const gone = {
    buyer: [plain('see_someone_other_items', 'ownerProfile')],
    seller: now.canRelist ? [main('relist_item', 'askRelist')] : [],
  }
  return {
    state_listing: now.isJob ? {} : onSale,
    state_counter_offering: {
      buyer: OFFERED,
      seller: [REJECT, ...requestPayPal, main('accept', 'accept')],
    },
    state_seller_counter_offering: { buyer: [REJECT, main('accept_some_price', 'accept')], seller: OFFERED },

    buyer_offering_paypal: { buyer: OFFERED, seller: answerPayPal },
    seller_offering_paypal: { buyer: answerPayPal, seller: OFFERED },
    seller_requested_paypal: {
      buyer: [plain('disagree_paypal', 'disagreePayPal'), main('agree_paypal', 'acceptPayPal')],
    },
    // A seller whom PayPal has refused to pay needs a button to link an account: the chat tells them to "tap below".
    pay_via_paypal: { buyer: [main('checkout', 'checkOut')], seller: now.isPayPalLinked ? [] : LINK },
    accepted_with_paypal: now.isShipping ? { seller: [main('shipped', 'shipped')] } : both(EXCHANGE_PAID),
    buyer_exchanged_with_paypal: { buyer: RATE, seller: CONFIRM_PAID },
    buyer_exchanged_with_paypal_rated: { buyer: WAIT, seller: CONFIRM_PAID },
    seller_exchanged_with_paypal: { buyer: EXCHANGE_PAID, seller: RATE },
    seller_exchanged_with_paypal_rated: { buyer: EXCHANGE_PAID },
    seller_shipped: { buyer: RECEIVED, seller: RATE },
    seller_shipped_rated: { buyer: RECEIVED, seller: { waiting: label('waiting_for_someone_arrival') } },

    seller_requested_cancel_deal: { buyer: ANSWER_CANCEL },
    buyer_requested_cancel_deal: { seller: ANSWER_CANCEL },

    requested_for_pick_up: {
      buyer: PICK_UP_REQUESTED,
      seller: [plain('reject', 'rejectPickUp'), main('accept', 'acceptPickUp')],
    },
    accepted_pick_up: both(EXCHANGE),
    state_sold: both(EXCHANGE),
    state_other_confirmed_exchange: both([main('confirm_exchange', 'exchanged')]),
    state_me_confirmed_exchanged: both(RATE),
    state_exchanged: both(RATE),
    state_pending_rating: both(WAIT),

    state_ended: {},
    // `deriveTopicState` shows this state as another one.
    both_confirm_exchanged: {},

    state_item_sold_to_other: gone,
    state_product_removed: gone,
  }
}

export type DealBarView = Pick<
  ProductAndChat,
  | 'product'
  | 'topic'
  | 'productOwner'
  | 'derivedTopicState'
  | 'myRole'
  | 'topicIsShipping'
  | 'loggedIn'
  | 'payPalOffered'
  | 'isPayPalLinked'
>

/** The seller has yet to hand the item over for the payment, or to wait for its release. */
const HELD: readonly DerivedTopicState[] = [
  'accepted_with_paypal',
  'seller_exchanged_with_paypal',
  'seller_exchanged_with_paypal_rated',
]

/** A price can also be agreed on for what was listed as free. */
export const hasPrice = ({ product, topic }: Pick<DealBarView, 'product' | 'topic'>) =>
  !!(topic?.counterValue || product?.price)

type Lines = Partial<Record<DerivedTopicState, Partial<Record<keyof Row, MessageKey | null>>>>

/**
 * Lines in the place of the catalogue's. The cards that say the same may be out of sight when something is handed over,
 * and what people tell each other about a payment may be wrong.
 */
function ownLines(view: DealBarView): Lines {
  const { topic, topicIsShipping } = view
  const isPaid = !!topic?.paypal_order_status
  const isInAdvance = topic?.prev_state === 'accepted_with_paypal'
  const asked = {
    buyer: 'page.chat.system_message.system:request_cancel_deal.member_sees_buyer',
    seller: 'page.chat.system_message.system:request_cancel_deal.member_sees_seller',
  } as const
  const none = { seller: 'interface.deal.none' } as const
  const toBePaid = {
    seller: 'interface.deal.unpaid' as const,
    ...(topicIsShipping && { buyer: 'interface.deal.shipping' as const }),
  }
  const inCash = { buyer: 'interface.deal.cash' } as const
  const held = { seller: 'view.chat_action.info.accepted_with_paypal.seller' } as const
  // PayPal may need a while for it, or refuse it.
  const released = { seller: 'interface.deal.released' } as const
  return {
    state_listing: none,
    state_seller_counter_offering: none,
    state_item_sold_to_other: none,
    state_product_removed: none,
    buyer_offering_paypal: { buyer: 'interface.deal.offered', seller: 'interface.deal.accept_first' },
    // The catalogue asks for feedback here, as if the payment had been released.
    seller_exchanged_with_paypal: held,
    seller_exchanged_with_paypal_rated: held,
    buyer_requested_cancel_deal: {
      buyer: 'interface.deal.buyer_cancels',
      seller: isPaid ? `interface.deal.${isInAdvance ? 'answer_cancelling' : 'asked_by_buyer'}` : asked.buyer,
    },
    seller_requested_cancel_deal: {
      buyer: isPaid ? 'interface.deal.asked_by_seller' : asked.seller,
      seller: isPaid ? 'interface.deal.seller_cancels' : undefined,
    },
    seller_offering_paypal: toBePaid,
    seller_requested_paypal: toBePaid,
    // The listing's price may have changed since the deal was agreed.
    pay_via_paypal: { buyer: 'interface.deal.paid', ...toBePaid },
    buyer_exchanged_with_paypal: released,
    buyer_exchanged_with_paypal_rated: released,
    ...(isPaid && !topicIsShipping && { state_exchanged: released }),
    // The catalogue's lines speak of meeting in person.
    ...(topicIsShipping && { accepted_with_paypal: { buyer: null, seller: 'interface.deal.to_ship' } }),
    ...(hasPrice(view) && { state_sold: inCash, state_other_confirmed_exchange: inCash }),
  }
}

function infoOf(view: DealBarView, role: keyof Row, cell: Cell, isSmallScreen: boolean) {
  const state = view.derivedTopicState
  if (!view.loggedIn && Array.isArray(cell) && cell.some(({ press }) => press === 'rateHappy'))
    return 'view.chat_action.info.login_to_rate'
  if (state === 'state_listing' && role === 'buyer' && view.productOwner?.is_snoozed)
    return label('snooze_description')
  const own = ownLines(view)[state]?.[role]
  if (own !== undefined) return own ?? undefined
  // Where the button has no room for the price, the line names it.
  const namesPrice = isSmallScreen && state.endsWith('_offering_paypal')
  return composeKey(`view.chat_action.info.${state}.${role}${namesPrice ? '.small' : ''}`)
}

function paymentOf(view: DealBarView) {
  const { derivedTopicState: state, myRole, topic } = view
  if (myRole !== 'seller') return undefined
  if (topic?.sold && !topic.paypal_order_status) return hasPrice(view) ? 'interface.deal.cash' : undefined
  if (HELD.includes(state) || (state === 'buyer_requested_cancel_deal' && topic?.has_paypal_order))
    return 'interface.deal.paid'
}

/** What the viewer can do next in the deal. The catalogue has no `info` text for some states. */
export function dealBarOf(view: DealBarView, isSmallScreen = false): DealBarContent {
  const { product, topic, myRole } = view
  if (!product || (myRole !== 'buyer' && myRole !== 'seller')) return { buttons: [] }
  if (topic?.is_earlier_deal && !topic.sold)
    return { info: `interface.deal.${myRole === 'seller' ? 'none' : 'set_apart'}`, buttons: [] }
  if (topic && waitsForPayPal(topic))
    return { waiting: label(topic.sold ? 'waiting_for_refund' : 'waiting_for_paypal'), buttons: [] }
  const table = tableFor({
    isFree: !product.price,
    isJob: isProductJob(product),
    isShipping: view.topicIsShipping,
    isSmallScreen,
    payPalOffered: view.payPalOffered,
    isPayPalLinked: view.isPayPalLinked,
    canRelist: permissionsOf(view).canAddItemBackForSale,
  })
  const cell = (view.derivedTopicState && table[view.derivedTopicState][myRole]) || []
  const info = infoOf(view, myRole, cell, isSmallScreen)
  const payment = paymentOf(view)
  return Array.isArray(cell) ? { payment, info, buttons: cell } : { payment, info, buttons: [], ...cell }
}
