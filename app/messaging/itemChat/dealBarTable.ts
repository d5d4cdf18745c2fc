import { paymentNumber } from '../../../contract/deals/chatRecords'
import type { MessageType } from '../../../contract/deals/messageTypes'
import { type DerivedTopicState, type TopicState, waitsForPayPal } from '../../../contract/deals/topicStates'
import { isProductJob } from '../../data/records/productStatus'
import type { ListingLabel } from '../../deal/listing/ProductActionMenu'
import { type ProductAndChat, permissionsOf } from '../../deal/listing/productAndChat'
import { isToBeRead } from '../../deal/listing/readListings'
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
   * How much is paid, and how, since some pay a deposit and talk of the rest. To a seller whom the payment has been released to
   * it would seem to speak of a second piece.
   */
  lead?: MessageKey
  info?: MessageKey
  /** What the bar says in place of buttons when the person can only wait. */
  waiting?: MessageKey
  buttons: DealButton[]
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

/**
 * What one side sees in a state. A line of its own takes the place of the catalogue's: the cards that say the same may be out
 * of sight when something is handed over, and what people tell each other about a payment may be wrong.
 */
type Side = Partial<DealBarContent>
type Row = { buyer?: Side; seller?: Side }

const label = (name: ListingLabel) => `page.product_details.label.${name}` as const
const main = (name: ListingLabel, press: DealPress) => ({ mfKey: label(name), press, isMain: true })
const plain = (name: ListingLabel, press: DealPress) => ({ mfKey: label(name), press, isMain: false })
const both = (side: Side): Row => ({ buyer: side, seller: side })

const OFFERED = [plain('offered_some_price', 'offerSheet')]
const REJECT = plain('reject', 'offerSheet')
const RATE = [plain('unhappy', 'rateUnhappy'), main('happy', 'rateHappy')]
const ANSWER_CANCEL = [plain('reject', 'rejectCancelDeal'), main('accept', 'acceptCancelDeal')]
const EXCHANGE_PAID = [main('tap_here_after_exchange', 'exchangedInPerson')]
const CONFIRM_PAID = [main('confirm_exchange', 'exchangedInPerson')]
const PARCEL_IS_COMING: Side = {
  info: 'interface.deal.paid_ahead',
  buttons: [main('received', 'received')],
}
const LINK: DealButton[] = [{ mfKey: 'page.paypal_settings.button', press: 'linkPayPal', isMain: true }]
const WAIT = { waiting: label('waiting_for_someone_exchange') }

const REQUEST_PICK_UP: DealButton[] = [
  { mfKey: 'page.product_details.popup.label.request_pick_up', press: 'requestPickUp', isMain: true },
]
const PICK_UP_REQUESTED: DealButton[] = [
  { mfKey: 'page.product_details.popup.label.requested_pick_up', press: 'askCancelPickUp', isMain: false },
]

/** A deal keeps the price at which it was made, whatever the listing costs later. */
const hasPrice = ({ product, topic }: Pick<DealBarView, 'product' | 'topic'>) =>
  !!(topic?.sold ? topic.counterValue : topic?.counterValue || product?.price)

export const paymentNumberOf = ({ topic }: Pick<DealBarView, 'topic'>) =>
  topic?.paypal_order_status && paymentNumber(topic.paypal_order_status.transaction_id)

/** What a deal without PayPal says of money. */
function moneyOf(view: Pick<DealBarView, 'product' | 'topic'>): MessageKey | undefined {
  if (hasPrice(view)) return 'interface.deal.cash'
  return view.product && isProductJob(view.product) ? undefined : 'interface.deal.free'
}

/** The money goes back unless the seller marks a parcel as shipped, or the buyer confirms a meeting. */
const HELD: readonly TopicState[] = [
  'accepted_with_paypal',
  'seller_exchanged_with_paypal',
  'seller_exchanged_with_paypal_rated',
]

/** The buyer has confirmed a meeting. PayPal may still need a while to pay the money out, or refuse it. */
const RELEASE: MessageType = 'system:buyer_exchanged_in_person'

const PAYOUT: MessageType = 'system:paypal_transferred'

const stepOf = (topic: DealBarView['topic'], step: MessageType) =>
  topic?.timeline?.find(({ type }) => type === step)

/** When the seller of a meeting got the money. */
export const payoutOf = ({ topic }: Pick<DealBarView, 'topic'>) => stepOf(topic, PAYOUT)?._created_at

function tableFor(
  view: DealBarView,
  product: NonNullable<DealBarView['product']>,
  isSmallScreen: boolean,
): Record<TopicState, Row> {
  const { topic, topicIsShipping: isShipping } = view
  const isPaid = !!topic?.paypal_order_status
  const isHeld = isPaid && !!topic?.prev_state && HELD.includes(topic.prev_state)
  const canRelist = permissionsOf(view).canAddItemBackForSale

  const none = 'interface.deal.none'
  const unpaid = 'interface.deal.unpaid'
  const money = moneyOf(view)
  const edited = isToBeRead(product) ? 'interface.deal.edited' : undefined
  const lead = isShipping ? 'interface.deal.paid' : 'interface.deal.paid_in_person'
  const held: Side | undefined =
    isShipping || payoutOf(view) ? undefined : { lead, info: 'interface.deal.not_released' }
  const heldIfPaid = isPaid ? held : undefined
  const beforePaying = isShipping ? 'interface.deal.shipping' : undefined

  const makeOffer = product.price && !isProductJob(product) ? [main('make_offer', 'offerSheet')] : []
  const requestPickUp = product.price || isProductJob(product) ? [] : REQUEST_PICK_UP
  const requestPayPal = view.payPalOffered ? [plain('request_via_paypal', 'requestPayPal')] : []
  const answerPayPal = [REJECT, main(isSmallScreen ? 'accept' : 'accept_some_price', 'acceptPayPal')]
  const gone: Row = {
    buyer: { buttons: [plain('see_someone_other_items', 'ownerProfile')] },
    seller: { info: none, buttons: canRelist ? [main('relist_item', 'askRelist')] : [] },
  }
  return {
    state_listing: {
      buyer: { lead: edited, buttons: [...makeOffer, ...requestPickUp] },
      seller: { info: none, buttons: makeOffer },
    },
    state_counter_offering: {
      buyer: { buttons: OFFERED },
      seller: { buttons: [REJECT, ...requestPayPal, main('accept', 'accept')] },
    },
    state_seller_counter_offering: {
      buyer: { lead: edited, buttons: [REJECT, main('accept_some_price', 'accept')] },
      seller: { info: none, buttons: OFFERED },
    },

    buyer_offering_paypal: {
      buyer: { info: 'interface.deal.offered', buttons: OFFERED },
      seller: { info: 'interface.deal.accept_first', buttons: answerPayPal },
    },
    seller_offering_paypal: {
      buyer: { lead: edited, info: beforePaying, buttons: answerPayPal },
      seller: { info: unpaid, buttons: OFFERED },
    },
    seller_requested_paypal: {
      buyer: {
        lead: edited,
        info: beforePaying,
        buttons: [plain('disagree_paypal', 'disagreePayPal'), main('agree_paypal', 'acceptPayPal')],
      },
      seller: { info: unpaid },
    },
    pay_via_paypal: {
      // The listing's price may have changed since the deal was agreed.
      buyer: {
        lead: edited,
        info: `interface.deal.to_pay${isShipping ? '_shipping' : ''}`,
        buttons: [main('checkout', 'checkOut')],
      },
      // A seller whom PayPal has refused to pay needs a button to link an account: the chat tells them to "tap below".
      seller: { info: unpaid, buttons: view.isPayPalLinked ? [] : LINK },
    },
    accepted_with_paypal: isShipping
      ? {
          buyer: { info: 'interface.deal.paid_ahead' },
          seller: { lead, info: 'interface.deal.to_ship', buttons: [main('shipped', 'shipped')] },
        }
      : { buyer: { buttons: EXCHANGE_PAID }, seller: { ...held, buttons: EXCHANGE_PAID } },
    buyer_exchanged_with_paypal: {
      buyer: { buttons: RATE },
      seller: { ...held, buttons: CONFIRM_PAID },
    },
    buyer_exchanged_with_paypal_rated: {
      buyer: WAIT,
      seller: { ...held, buttons: CONFIRM_PAID },
    },
    // The catalogue asks the seller for feedback here, as if the payment had been released.
    seller_exchanged_with_paypal: {
      buyer: { buttons: EXCHANGE_PAID },
      seller: { ...held, buttons: RATE },
    },
    seller_exchanged_with_paypal_rated: {
      buyer: { buttons: EXCHANGE_PAID },
      seller: held,
    },
    seller_shipped: { buyer: PARCEL_IS_COMING, seller: { buttons: RATE } },
    seller_shipped_rated: {
      buyer: PARCEL_IS_COMING,
      seller: { waiting: label('waiting_for_someone_arrival') },
    },

    seller_requested_cancel_deal: {
      buyer: {
        info: isPaid
          ? 'interface.deal.asked_by_seller'
          : 'page.chat.system_message.system:request_cancel_deal.member_sees_seller',
        buttons: ANSWER_CANCEL,
      },
      seller: { info: isPaid ? 'interface.deal.seller_cancels' : undefined },
    },
    buyer_requested_cancel_deal: {
      buyer: { info: isPaid ? 'interface.deal.buyer_cancels' : undefined },
      seller: {
        lead: topic?.has_paypal_order ? lead : undefined,
        info: isHeld
          ? 'interface.deal.answer_cancelling'
          : isPaid
            ? 'interface.deal.asked_by_buyer'
            : 'page.chat.system_message.system:request_cancel_deal.member_sees_buyer',
        buttons: ANSWER_CANCEL,
      },
    },

    requested_for_pick_up: {
      buyer: { info: money, buttons: PICK_UP_REQUESTED },
      seller: { info: money, buttons: [plain('reject', 'rejectPickUp'), main('accept', 'acceptPickUp')] },
    },
    accepted_pick_up: {
      buyer: { info: money, buttons: [main('tap_here_after_exchange', 'exchanged')] },
      seller: { buttons: [main('tap_here_after_exchange', 'exchanged')] },
    },
    state_sold: {
      buyer: { info: money, buttons: [main('tap_here_after_exchange', 'exchanged')] },
      seller: { buttons: [main('tap_here_after_exchange', 'exchanged')] },
    },
    state_other_confirmed_exchange: {
      buyer: { info: money, buttons: [main('confirm_exchange', 'exchanged')] },
      seller: { buttons: [main('confirm_exchange', 'exchanged')] },
    },
    state_me_confirmed_exchanged: both({ buttons: RATE }),
    state_exchanged: {
      buyer: { buttons: RATE },
      seller: { ...heldIfPaid, buttons: RATE },
    },
    state_pending_rating: { buyer: WAIT, seller: heldIfPaid ?? WAIT },

    state_ended: { seller: heldIfPaid },
    // `deriveTopicState` shows this state as another one.
    both_confirm_exchanged: {},

    state_item_sold_to_other: gone,
    state_product_removed: gone,
  }
}

/** The catalogue has no line for some states. */
function catalogueLine(state: DerivedTopicState, role: keyof Row, isSmallScreen: boolean) {
  // Where the button has no room for the price, the line names it.
  const namesPrice = isSmallScreen && state.endsWith('_offering_paypal')
  return composeKey(`view.chat_action.info.${state}.${role}${namesPrice ? '.small' : ''}`)
}

/** What each side can count on once the deal is agreed in cash, or the payment is released, however long ago. */
function leadOf({ product, topic, myRole }: DealBarView): MessageKey | undefined {
  if (!topic?.sold) return undefined
  const isBuyer = myRole === 'buyer'
  if (!topic.paypal_order_status) return isBuyer ? undefined : moneyOf({ product, topic })
  // Whoever has asked to cancel may have to give the money back, and must not read that it is there.
  const isAskedBack = topic.state === 'seller_requested_cancel_deal'
  if (!isBuyer) return payoutOf({ topic }) && !isAskedBack ? 'interface.deal.released' : undefined
  return stepOf(topic, RELEASE) || topic.buyer_confirm_exchanged ? 'interface.deal.has_paid' : undefined
}

/** What the viewer can do next in the deal. */
export function dealBarOf(view: DealBarView, isSmallScreen = false): DealBarContent {
  const { product, topic, myRole, derivedTopicState: state } = view
  if (!product || (myRole !== 'buyer' && myRole !== 'seller')) return { buttons: [] }
  if (topic?.is_earlier_deal && !topic.sold)
    return { info: `interface.deal.${myRole === 'seller' ? 'none' : 'set_apart'}`, buttons: [] }
  if (topic && waitsForPayPal(topic))
    return { info: topic.sold ? `interface.deal.refund.${myRole}` : label('waiting_for_paypal'), buttons: [] }

  const side = (state && tableFor(view, product, isSmallScreen)[state][myRole]) || {}
  const { info = catalogueLine(state, myRole, isSmallScreen), buttons = [] } = side
  const asksVisitorToRate = !view.loggedIn && buttons.some(({ press }) => press === 'rateHappy')
  const isAway = state === 'state_listing' && myRole === 'buyer' && view.productOwner?.is_snoozed
  const instead = asksVisitorToRate
    ? 'view.chat_action.info.login_to_rate'
    : isAway && label('snooze_description')
  return { ...side, lead: leadOf(view) ?? side.lead, info: instead || info || undefined, buttons }
}
