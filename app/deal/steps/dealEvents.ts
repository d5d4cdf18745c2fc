import type { Thunk } from '../../store/action'
import { selectUserType } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { formatPriceForEventTracking, type TrackingAttributes } from '../../store/tracking/eventTracking'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import type { Deal } from './deal'

type Listing = Pick<Deal, 'state' | 'product'>

/** Reports an event with the listing's category and currency. */
export const report = (
  { state, product }: Listing,
  event: keyof typeof TRACKING_EVENTS,
  attributes: TrackingAttributes,
): Thunk =>
  tagEvent(TRACKING_EVENTS[event], {
    ...attributes,
    category: getEntity(state, 'category', product.category.id)?.name,
    currency: product.currency,
  })

/** Each price under its name, and its band beside it. */
export const prices = (amounts: Record<string, number | null>): TrackingAttributes =>
  Object.fromEntries(
    Object.entries(amounts).flatMap(([name, amount]) => [
      [name, amount],
      [`${name}Range`, formatPriceForEventTracking(amount)],
    ]),
  )

export const delivery = ({ isShipping }: { isShipping: boolean }) => ({
  delivery_method: isShipping ? 'shipping' : 'in-person-exchange',
})

export const payment = (isCash: boolean) => ({ payment_method: isCash ? 'cash' : 'paypal' })

export const userType = ({ state }: Listing) => ({ message_user_type: selectUserType(state) })

const OFFER_EVENTS = {
  buyer: { first: 'EVENT_BUYER_GAVE_AN_OFFER', later: 'EVENT_BUYER_UPDATED_AN_OFFER' },
  owner: { first: 'EVENT_SELLER_GAVE_AN_OFFER', later: 'EVENT_SELLER_UPDATED_AN_OFFER' },
} as const

export const reportOffer = (deal: Deal, offeredPrice: number, attributes: TrackingAttributes): Thunk =>
  report(deal, OFFER_EVENTS[deal.mySide][deal.topic.state === 'state_listing' ? 'first' : 'later'], {
    ...attributes,
    ...prices({ offeredPrice, originalPrice: deal.product.price }),
  })
