import { z } from 'zod'
import { RATING_TYPES } from '../../contract/deals/chatRecords'
import { type DealFunctions, REMOVAL_REASONS } from '../../contract/deals/deals'
import type { Call } from '../api/call'
import type { Topic } from '../chats/members'
import { relist, removeListing } from '../deals/offSale'
import { type StepRequest, takeStep } from '../deals/takeStep'
import { needsAccount, type StepName } from '../deals/transitions'
import { keepRemovalReason } from '../listings/removal'
import { id, offeredPrice, price, senderGeo, text, transactionMethod } from './checks'
import type { Check, Family } from './family'

const ratingType = z.enum(RATING_TYPES)
const ratingContent = text(10_000)
const time = z.iso.datetime()

const request = <Shape extends z.ZodRawShape>(shape: Shape) =>
  z.object({ ...shape, ...senderGeo, pressed_at: time.optional() })
const inTopic = <Shape extends z.ZodRawShape>(shape: Shape) => request({ topic_id: id, ...shape })

const offer = { counter_value: offeredPrice, offer_system_message_id: id }
const reject = { reject_system_message_id: id }
const accept = { accept_system_message_id: id }
const deal = { deal_system_message_id: id }
const offerAndAccept = { ...accept, sold_price: price, offer_system_message_id: id }
const payPalTerms = { transaction_method: transactionMethod, benefits_message_typeless_id: id }

const plain = request({ topic_typeless_id: id, message_typeless_id: id })
const cancelOffer = inTopic({ cancel_system_message_id: id })
const countSeen = { offer_count: z.int().optional() }
const offerSeen = { ...countSeen, counter_value: price.optional() }
const acceptOffer = inTopic({ ...accept, ...offerSeen })
const exchange = <const Type extends string>(...types: Type[]) =>
  inTopic({ exchanged_system_message_id: id, message_type: z.literal(types) })
const rate = inTopic({
  rating_id: id,
  rating_rating_type: ratingType,
  rating_content: ratingContent,
  rated_system_message_id: id,
  thanks_system_message_id: id,
})
const rateEarly = request({
  topic_typeless_id: id,
  rating_type: ratingType,
  rating_content: ratingContent,
  thanks_message_typeless_id: id,
})

type RequestOf<Name extends StepName> = Parameters<DealFunctions[`tolvane:${Name}`]>[0]

// biome-ignore format: one line for each function
const REQUESTS: { [Name in StepName]: Check<RequestOf<Name>> } = {
  buyerProposeOffer_v2: request({ product_id: id, ...offer }),
  sellerProposeOffer_v2: inTopic(offer),
  buyer_reject_and_offer: request({ ...countSeen, topic_typeless_id: id, counter_value: offeredPrice, reject_system_message_typeless_id: id, offer_system_message_typeless_id: id }),
  sellerRejectAndOffer_v2: inTopic({ ...countSeen, ...reject, ...offer }),
  buyerRejectOffer_v2: inTopic(reject),
  sellerRejectOffer_v2: inTopic(reject),
  seller_reject_paypal_offer: inTopic(reject),
  buyerCancelOffer_v2: cancelOffer,
  sellerCancelOffer_v2: cancelOffer,
  buyerAcceptOffer_v2: acceptOffer,
  sellerAcceptOffer_v2: acceptOffer,
  buyerQuickBuy_v2: request({ product_id: id, ...deal }),

  buyer_propose_paypal_offer: request({ product_id: id, ...offer, ...payPalTerms, message_created_at: time, benefits_created_at: time }),
  seller_propose_paypal_offer: plain.extend({ product_typeless_id: id, counter_value: offeredPrice, ...payPalTerms }),
  seller_request_paypal: request({ ...offerSeen, topic_typeless_id: id, request_message_typeless_id: id, benefits_message_typeless_id: id }),
  buyer_disagree_paypal: plain,
  buyer_pay_with_paypal: plain,

  request_pick_up: plain,
  cancel_pick_up: plain,
  reject_pick_up: plain,
  accept_pick_up: plain,

  cancel_deal: plain,
  request_cancel_deal: plain,
  accept_cancel_deal: plain,
  reject_cancel_deal: plain,

  buyerConfirmItemExchanged_v3: exchange('system:confirm_exchange', 'system:exchanged'),
  sellerConfirmItemExchanged_v3: exchange('system:confirm_exchange', 'system:exchanged'),
  buyerCancelItemExchanged_v3: exchange('system:cancel_exchange'),
  sellerCancelItemExchanged_v3: exchange('system:cancel_exchange'),
  buyer_exchanged_in_person: plain,
  seller_exchanged_in_person: plain,
  seller_shipped: plain,
  buyer_received: plain,

  buyerRate_v3: rate,
  sellerRate_v3: rate,
  buyer_exchanged_rate: rateEarly,
  seller_exchanged_rate: rateEarly,
  seller_shipped_rate: rateEarly,

  sellerQuickBuy_v2: inTopic(deal),
  sellerOfferAndBuyerAccept_v2: inTopic(offerAndAccept),
  sellerMakeBuyerAccept_v2: inTopic(accept),
  sellerRejectAndQuickBuy_v2: inTopic({ ...reject, ...deal }),
  sellerRejectAndOfferAndBuyerAccept_v2: inTopic({ ...reject, ...offerAndAccept }),
}

type KeyOf<Union> = Union extends unknown ? keyof Union : never
type ValueOf<Union, Key> = Union extends unknown ? Union[Key & keyof Union] : never

/** Any key of any step, each with its own kind of value. */
type AnyRequest = { [Key in KeyOf<RequestOf<StepName>>]?: ValueOf<RequestOf<StepName>, Key> }

/** The functions call the same things by many names. */
function inOneForm(it: AnyRequest): StepRequest {
  const topicId = it.topic_id ?? it.topic_typeless_id
  const type = it.rating_rating_type ?? it.rating_type
  return {
    place: topicId ? { topicId } : { productId: it.product_id ?? '' },
    ids: {
      reject: it.reject_system_message_id ?? it.reject_system_message_typeless_id,
      offer: it.offer_system_message_id ?? it.offer_system_message_typeless_id,
      main:
        it.message_typeless_id ??
        it.accept_system_message_id ??
        it.cancel_system_message_id ??
        it.deal_system_message_id ??
        it.request_message_typeless_id ??
        it.exchanged_system_message_id ??
        it.thanks_system_message_id ??
        it.thanks_message_typeless_id,
      benefits: it.benefits_message_typeless_id,
      rated: it.rated_system_message_id,
    },
    price: it.counter_value ?? it.sold_price,
    offerCount: it.offer_count,
    method: it.transaction_method,
    verdict: type && { id: it.rating_id, type, content: it.rating_content ?? '' },
    geo: { sender_geo: it.sender_geo, sender_shared_location: it.sender_shared_location },
    writtenAt: it.message_created_at ? new Date(it.message_created_at) : undefined,
    pressedAt: it.pressed_at ? new Date(it.pressed_at) : undefined,
  }
}

/** Everything that a step has changed. By it the app also corrects what it guessed ahead of the answer. */
async function changed({ records, caller }: Call, productId: string, topics: Topic[]) {
  const product = await records.require('product', productId)
  return { priv_user: await records.require('priv_user', caller.id), products: [product], topics }
}

async function answerStep(call: Call, name: StepName, request: AnyRequest) {
  const { chat, listing } = await takeStep(call, call.caller.id, name, inOneForm(request))
  const reply = await changed(call, listing._id, [chat])
  return {
    ...reply,
    topic_id: chat._id,
    product: request.message_type && reply.products[0],
    topic: request.rating_id && chat,
  }
}

const stepFunctions = Object.fromEntries(
  (Object.keys(REQUESTS) as StepName[]).map((name) => [
    `tolvane:${name}`,
    {
      access: needsAccount(name) ? 'account' : 'token',
      args: [REQUESTS[name]],
      run: (call: Call, request: AnyRequest) => answerStep(call, name, request),
    },
  ]),
) as unknown as Family<Pick<DealFunctions, `tolvane:${StepName}`>>

export const dealFunctions: Family<DealFunctions> = {
  ...stepFunctions,

  'tolvane:removeListedProduct_v2': {
    access: 'account',
    args: [
      request({
        product_typeless_id: id,
        reason: z.enum(REMOVAL_REASONS),
        remark: z.object({ remark: text(10_000).optional() }),
      }),
    ],
    async run(call, removal) {
      const chats = await removeListing(call, removal.product_typeless_id)
      if (chats) await keepRemovalReason(call, removal)
      const reply = await changed(call, removal.product_typeless_id, chats ?? [])
      return { ...reply, product: await call.records.require('product', removal.product_typeless_id) }
    },
  },

  'tolvane:relistProduct_v2': {
    access: 'account',
    args: [request({ product_id: id, ctx_topic_id: id.nullable(), ctx_relist_system_message_id: id })],
    async run(call, { product_id, ctx_topic_id, ctx_relist_system_message_id }) {
      const chats = await relist(call, product_id, ctx_topic_id ?? undefined, ctx_relist_system_message_id)
      return { ...(await changed(call, product_id, chats)), topic_ids: chats.map(({ _id }) => _id) }
    },
  },
}
