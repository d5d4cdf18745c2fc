import {
  CANCEL_REQUEST_STATES,
  type DerivedTopicState,
  IN_PERSON_PAYPAL_STATES,
  type TopicState,
  waitsForPayPal,
} from '../../../contract/deals/topicStates'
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
    seller_exchanged_with_paypal_rated: { buyer: EXCHANGE_PAID, seller: WAIT },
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

const PAYING: readonly DerivedTopicState[] = [
  'seller_offering_paypal',
  'seller_requested_paypal',
  'pay_via_paypal',
]
const TO_HAND_OVER: readonly DerivedTopicState[] = ['state_sold', 'state_other_confirmed_exchange']
const BEFORE_CANCELLING: readonly DerivedTopicState[] = [
  'pay_via_paypal',
  'accepted_with_paypal',
  ...IN_PERSON_PAYPAL_STATES,
  ...CANCEL_REQUEST_STATES,
]

function infoOf(view: DealBarView, role: keyof Row, cell: Cell, isSmallScreen: boolean) {
  const state = view.derivedTopicState
  if (!view.loggedIn && Array.isArray(cell) && cell.some(({ press }) => press === 'rateHappy'))
    return 'view.chat_action.info.login_to_rate'
  if (state === 'state_listing' && role === 'buyer' && view.productOwner?.is_snoozed)
    return label('snooze_description')
  // A long message can push the card that says so out of sight, while the seller waits for a payment.
  if (state === 'state_listing' && BEFORE_CANCELLING.includes(view.topic?.prev_state ?? ''))
    return 'page.chat.system_message.system:cancel_deal.label'
  // The catalogue's line for this state speaks of meeting in person.
  if (state === 'accepted_with_paypal' && view.topicIsShipping) return undefined
  // Nothing else says so once a few messages have been written.
  if (role === 'seller' && PAYING.includes(state)) return label('waiting_for_paypal')
  // Some sellers answer such an offer with "Yes, come at five" alone.
  if (role === 'seller' && state === 'buyer_offering_paypal') return 'interface.deal.accept_first'
  // The card that names the way may be out of sight, and with shipping the money is gone at once.
  if (view.topicIsShipping && role === 'buyer' && PAYING.includes(state)) return 'interface.deal.shipping'
  // The button below releases a payment in other deals, and some people agree in words to pay by PayPal after all.
  if (view.product?.price && TO_HAND_OVER.includes(state)) return 'interface.deal.cash'
  // Where the button has no room for the price, the line names it.
  const namesPrice = isSmallScreen && state.endsWith('_offering_paypal')
  return composeKey(`view.chat_action.info.${state}.${role}${namesPrice ? '.small' : ''}`)
}

/** What the viewer can do next in the deal. The catalogue has no `info` text for some states. */
export function dealBarOf(view: DealBarView, isSmallScreen = false): DealBarContent {
  const { product, topic, myRole } = view
  if (!product || (myRole !== 'buyer' && myRole !== 'seller')) return { buttons: [] }
  if (topic?.is_earlier_deal && !topic.sold) return { waiting: 'interface.deal.none_here', buttons: [] }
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
  return Array.isArray(cell) ? { info, buttons: cell } : { info, buttons: [], ...cell }
}
