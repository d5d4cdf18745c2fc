import type { DerivedTopicState } from '../../../contract/deals/topicStates'
import * as server from '../../data/functions/dealFunctions'
import { type Deal, nextOfferOf, ONE_MORE_DEAL, soldOutright } from './deal'
import { call, type Step, ungatedStep } from './frame'

const sold = (deal: Deal, price?: number) => ({
  topic: { sold: true },
  product: { ...soldOutright(deal, price), ...(deal.product.inventory && { inventory: 0 }) },
  counts: { owner: ONE_MORE_DEAL },
})

const sayReject = (deal: Deal) => deal.say('owner', 'system:reject', deal.price)

function sellOutright(deal: Deal): Step {
  const done = deal.say('owner', 'system:deal', deal.product.price ?? 0)
  return {
    ...sold(deal),
    messages: [done],
    send: call(server.sellerQuickBuy, { topic_id: deal.topic._id, deal_system_message_id: done._id }),
  }
}

function sellAtOwnOffer(deal: Deal): Step {
  const accept = deal.say('buyer', 'system:accept', deal.price)
  return {
    ...sold(deal, deal.price),
    messages: [accept],
    send: call(server.sellerMakeBuyerAccept, {
      topic_id: deal.topic._id,
      accept_system_message_id: accept._id,
    }),
  }
}

function sellAtNewPrice(deal: Deal, price: number, refusesOffer: boolean): Step {
  const reject = refusesOffer && sayReject(deal)
  const offer = deal.say('owner', 'system:offer', price, reject ? {} : nextOfferOf(deal, 'owner'))
  const accept = deal.say('buyer', 'system:accept', price)
  const request = {
    topic_id: deal.topic._id,
    sold_price: price,
    offer_system_message_id: offer._id,
    accept_system_message_id: accept._id,
  }
  return {
    ...sold(deal, price),
    messages: reject ? [reject, offer, accept] : [offer, accept],
    topic: { sold: true, state: 'state_seller_counter_offering', counterValue: price },
    send: reject
      ? call(server.sellerRejectAndOfferAndBuyerAccept, { ...request, reject_system_message_id: reject._id })
      : call(server.sellerOfferAndBuyerAccept, request),
  }
}

export const performSellerQuickBuy = ungatedStep(sellOutright)

/** Leaves the messages in the buyer's chat that an ordinary run of the deal would have left there. */
export const performRemoveProductAsSold = ungatedStep<{ soldPrice: number; topicState: DerivedTopicState }>(
  (deal, { soldPrice, topicState }) => {
    if (topicState === 'state_seller_counter_offering') {
      return soldPrice === deal.price ? sellAtOwnOffer(deal) : sellAtNewPrice(deal, soldPrice, false)
    }
    // With a price it names the cash: the chat may have promised money by PayPal before.
    if (soldPrice === 0 && !deal.product.price) return sellOutright(deal)
    return sellAtNewPrice(deal, soldPrice, topicState === 'state_counter_offering')
  },
)
