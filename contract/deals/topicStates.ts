import { type Product, STATUS_SOLD } from '../listings/listingRecords'
import type { MaybeTypedId } from '../values'
import type { Topic } from './chatRecords'

export const TopicStates = {
  TOPIC_STATE_LISTING: 'state_listing',
  TOPIC_STATE_COUNTER_OFFERING: 'state_counter_offering',
  TOPIC_STATE_SELLER_COUNTER_OFFERING: 'state_seller_counter_offering',
  TOPIC_STATE_SOLD: 'state_sold',
  TOPIC_STATE_EXCHANGED: 'state_exchanged',
  TOPIC_STATE_OTHER_CONFIRMED_EXCHANGE: 'state_other_confirmed_exchange',
  TOPIC_STATE_ME_CONFIRMED_EXCHANGE: 'state_me_confirmed_exchanged',
  TOPIC_STATE_PENDING_RATING: 'state_pending_rating',
  TOPIC_STATE_ENDED: 'state_ended',
  TOPIC_STATE_ITEM_SOLD_TO_OTHER: 'state_item_sold_to_other',
  TOPIC_STATE_PRODUCT_REMOVED: 'state_product_removed',
  STATE_BOTH_CONFIRM_EXCHANGED: 'both_confirm_exchanged',
  STATE_BUYER_OFFERING_PAYPAL: 'buyer_offering_paypal',
  STATE_SELLER_OFFERING_PAYPAL: 'seller_offering_paypal',
  STATE_SELLER_REQUESTED_PAYPAL: 'seller_requested_paypal',
  STATE_PAY_VIA_PAYPAL: 'pay_via_paypal',
  STATE_ACCEPTED_WITH_PAYPAL: 'accepted_with_paypal',
  STATE_SELLER_REQUESTED_CANCEL_DEAL: 'seller_requested_cancel_deal',
  STATE_BUYER_REQUESTED_CANCEL_DEAL: 'buyer_requested_cancel_deal',
  STATE_BUYER_EXCHANGED_WITH_PAYPAL: 'buyer_exchanged_with_paypal',
  STATE_BUYER_EXCHANGED_WITH_PAYPAL_RATED: 'buyer_exchanged_with_paypal_rated',
  STATE_REQUESTED_FOR_PICK_UP: 'requested_for_pick_up',
  STATE_ACCEPTED_PICK_UP: 'accepted_pick_up',
  STATE_SELLER_EXCHANGED_WITH_PAYPAL: 'seller_exchanged_with_paypal',
  STATE_SELLER_EXCHANGED_WITH_PAYPAL_RATED: 'seller_exchanged_with_paypal_rated',
  STATE_SELLER_SHIPPED: 'seller_shipped',
  STATE_SELLER_SHIPPED_RATED: 'seller_shipped_rated',
} as const

/** Where a deal stands, as it is stored or as one side sees it. */
export type TopicState = (typeof TopicStates)[keyof typeof TopicStates]

/** Empty without a listing, and for a stored state that this version does not know. */
export type DerivedTopicState = TopicState | ''

export const TRANSACTION_METHOD_FACE_TO_FACE = 'face_to_face'
export const TRANSACTION_METHOD_SHIPPING = 'shipping'
export const TRANSACTION_METHODS = [TRANSACTION_METHOD_FACE_TO_FACE, TRANSACTION_METHOD_SHIPPING] as const

/** One side has confirmed the hand-over of a PayPal deal, the other has not. */
export const IN_PERSON_PAYPAL_STATES: readonly TopicState[] = [
  'buyer_exchanged_with_paypal',
  'buyer_exchanged_with_paypal_rated',
  'seller_exchanged_with_paypal',
  'seller_exchanged_with_paypal_rated',
]

export const CANCEL_REQUEST_STATES: readonly TopicState[] = [
  'seller_requested_cancel_deal',
  'buyer_requested_cancel_deal',
]

/** Whether PayPal has, or is to have, a part in the deal. Of the others only a pick-up is cancelled by a request. */
export const isByPaypal = ({ state, prev_state, has_paypal_order }: Pick<Topic, 'state'> & Partial<Topic>) =>
  !!has_paypal_order ||
  state.includes('paypal') ||
  (CANCEL_REQUEST_STATES.includes(state) && prev_state !== 'accepted_pick_up')

/**
 * When people are shown a stored state as it stands. Otherwise a sold deal reads "state_sold", and an unsold one the
 * empty text, like a state that only a later version knows.
 */
const SHOWN: Record<TopicState, 'unsold' | 'sold' | 'always' | 'never'> = {
  state_listing: 'unsold',
  state_counter_offering: 'unsold',
  state_seller_counter_offering: 'unsold',
  buyer_offering_paypal: 'unsold',
  seller_offering_paypal: 'unsold',
  seller_requested_paypal: 'unsold',
  pay_via_paypal: 'unsold',
  requested_for_pick_up: 'unsold',

  accepted_pick_up: 'sold',
  accepted_with_paypal: 'sold',
  seller_shipped: 'sold',
  seller_shipped_rated: 'sold',
  buyer_exchanged_with_paypal: 'sold',
  buyer_exchanged_with_paypal_rated: 'sold',
  seller_exchanged_with_paypal: 'sold',
  seller_exchanged_with_paypal_rated: 'sold',

  seller_requested_cancel_deal: 'always',
  buyer_requested_cancel_deal: 'always',
  state_product_removed: 'always',
  state_item_sold_to_other: 'always',

  // Derived from who has confirmed and rated.
  state_sold: 'never',
  state_exchanged: 'never',
  state_other_confirmed_exchange: 'never',
  state_me_confirmed_exchanged: 'never',
  state_pending_rating: 'never',
  state_ended: 'never',
  both_confirm_exchanged: 'never',
}

const isShown = (state: TopicState, now: 'unsold' | 'sold') => [now, 'always'].includes(SHOWN[state])

type Deal = Pick<Topic, 'state'> & Partial<Topic>

type Listing = Pick<
  Product,
  'owner' | 'disabled' | 'product_status' | 'buyer_exchanged_at' | 'seller_exchanged_at'
>

export interface DealView {
  meTypedId: MaybeTypedId<'tolvane_user'>
  product: Listing | null | undefined
  topic: Deal | null | undefined
}

/**
 * Whether neither side can do anything before PayPal has. `has_paypal_order` tells so in two opposite ways: an agreed
 * price has an order while PayPal examines its payment, and a paid deal has none while PayPal gives the money back.
 */
export const waitsForPayPal = ({ state, has_paypal_order = false, paypal_order_status }: Deal) =>
  state === 'pay_via_paypal' ? has_paypal_order : !!paypal_order_status && !has_paypal_order

function stateOfDeal(topic: Deal, isOwner: boolean): DerivedTopicState {
  const { state } = topic
  if (state === 'state_product_removed' || state === 'state_item_sold_to_other') return state
  if (!topic.sold) return isShown(state, 'unsold') ? state : ''
  // Each side is shown a request to cancel of its own, which leaves neither a button to press.
  if (waitsForPayPal(topic)) return isOwner ? 'seller_requested_cancel_deal' : 'buyer_requested_cancel_deal'

  const [me, other] = isOwner ? (['owner', 'buyer'] as const) : (['buyer', 'owner'] as const)
  const otherConfirmed = topic[`${other}_confirm_exchanged`]
  if (topic[`${me}_confirm_exchanged`]) {
    if (topic[`${me}_rated`]) return otherConfirmed ? 'state_ended' : 'state_pending_rating'
    return otherConfirmed ? 'state_exchanged' : 'state_me_confirmed_exchanged'
  }
  if (otherConfirmed) return 'state_other_confirmed_exchange'
  return isShown(state, 'sold') ? state : 'state_sold'
}

function stateOfListing(product: Listing, isOwner: boolean): TopicState {
  if (product.disabled) return 'state_product_removed'
  if (!(product.product_status & STATUS_SOLD)) return 'state_listing'
  if (!isOwner) return 'state_item_sold_to_other'
  if (!product.buyer_exchanged_at) return 'state_sold'
  return product.seller_exchanged_at ? 'state_exchanged' : 'state_other_confirmed_exchange'
}

/**
 * The state as one person sees it; whoever is not the owner is on the buyer's side. The app offers its buttons
 * by it and the back end allows its steps by it, so the two cannot disagree.
 */
export function deriveTopicState({ meTypedId, product, topic }: DealView): DerivedTopicState {
  if (!product) return ''
  const isOwner = meTypedId === product.owner.id
  return topic ? stateOfDeal(topic, isOwner) : stateOfListing(product, isOwner)
}
