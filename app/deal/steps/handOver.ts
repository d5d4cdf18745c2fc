import type { MaybeTypedId } from '../../../contract/values'
import * as server from '../../data/functions/dealFunctions'
import { type Deal, isHandedOver, otherSide, type Side } from './deal'
import { payment, prices, report, userType } from './dealEvents'
import { call, plain, step } from './frame'

/** Always the person who uses the app. */
type Actor = { actorTypedId?: MaybeTypedId<'tolvane_user'> }

const EXCHANGE_EVENTS = { buyer: 'EVENT_BUYER_EXCHANGE', owner: 'EVENT_OWNER_EXCHANGE' } as const

const BOTH_CONFIRMED = {
  state: 'both_confirm_exchanged',
  buyer_confirm_exchanged: true,
  owner_confirm_exchanged: true,
} as const

const handedOver = (deal: Deal, finalPrice: number | null = deal.price) => ({
  ...prices({ originalPrice: deal.product.price, finalPrice }),
  ...userType(deal),
})

// Cash and pick-up

export const performExchanged = step<Actor>((deal) => {
  const { mySide, topic, product } = deal
  const isSecond = topic[`${otherSide(mySide)}_confirm_exchanged`]
  const message_type = isSecond ? 'system:exchanged' : 'system:confirm_exchange'
  const confirmed = deal.say(mySide, message_type)
  return {
    messages: [confirmed],
    topic: mySide === 'buyer' ? { buyer_confirm_exchanged: true } : { owner_confirm_exchanged: true },
    counts: isSecond ? { owner: { preexchange_product_count: -1 } } : undefined,
    send: call(mySide === 'buyer' ? server.buyerConfirmItemExchanged : server.sellerConfirmItemExchanged, {
      topic_id: topic._id,
      exchanged_system_message_id: confirmed._id,
      message_type,
    }),
    onStart: [
      report(deal, EXCHANGE_EVENTS[mySide], {
        ...handedOver(deal, product.acceptedCounterOffer || product.price),
        ...payment(true),
      }),
    ],
  }
})

export const performCancelExchange = step<Actor>((deal) => {
  const { mySide, topic } = deal
  const cancelled = deal.say(mySide, 'system:cancel_exchange')
  return {
    messages: [cancelled],
    topic: { buyer_confirm_exchanged: false, owner_confirm_exchanged: false },
    counts: isHandedOver(deal) ? { owner: { preexchange_product_count: 1 } } : undefined,
    send: call(mySide === 'buyer' ? server.buyerCancelItemExchanged : server.sellerCancelItemExchanged, {
      topic_id: topic._id,
      exchanged_system_message_id: cancelled._id,
      message_type: 'system:cancel_exchange',
    }),
  }
})

// PayPal in person: the state tells who has confirmed, and the flags stay clear until both have

const ROLES = { buyer: 'buyer', owner: 'seller' } as const

const confirmInPerson = (side: Side, wrapper: typeof server.buyerExchangedInPerson) =>
  step((deal) => {
    const other = otherSide(side)
    const isSecond = deal.topic.state.startsWith(`${ROLES[other]}_exchanged_with_paypal`)
    const message_data = { [`${other}_confirm_exchanged`]: isSecond }
    return {
      ...plain(
        deal,
        wrapper,
        deal.say(side, `system:${ROLES[side]}_exchanged_in_person`, '', { message_data }),
      ),
      topic: isSecond ? BOTH_CONFIRMED : { state: `${ROLES[side]}_exchanged_with_paypal` },
      onSuccess: [report(deal, EXCHANGE_EVENTS[side], { ...handedOver(deal), ...payment(false) })],
    }
  })

export const performSellerExchangedInPerson = confirmInPerson('owner', server.sellerExchangedInPerson)
export const performBuyerExchangedInPerson = confirmInPerson('buyer', server.buyerExchangedInPerson)

// PayPal with shipping

export const performSellerShipped = step((deal) => ({
  ...plain(deal, server.sellerShipped, deal.say('owner', 'system:seller_shipped')),
  topic: { state: 'seller_shipped' },
  onSuccess: [report(deal, 'EVENT_SELLER_MARKED_SHIPPED_BUTTON', handedOver(deal))],
}))

export const performBuyerReceived = step((deal) => ({
  ...plain(deal, server.buyerReceived, deal.say('buyer', 'system:buyer_received')),
  topic: BOTH_CONFIRMED,
  onSuccess: [report(deal, 'EVENT_BUYER_MARKED_RECEIVED_SHIPMENT', handedOver(deal))],
}))
