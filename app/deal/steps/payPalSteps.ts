import type { MessageData } from '../../../contract/deals/chatRecords'
import type { TransactionMethod } from '../../../contract/deals/deals'
import type { ReplyOf } from '../../../contract/functions'
import { type TypedId, typeless } from '../../../contract/values'
import { blockUserIfNotEmailVerified } from '../../account/gates/emailGate'
import * as server from '../../data/functions/dealFunctions'
import * as orders from '../../data/functions/payPalFunctions'
import type { AsyncThunk } from '../../store/action'
import { applyPrivUserFromReply, senderGeoArgs } from '../outgoing'
import { type Deal, nextOfferOf, type Side, sale } from './deal'
import { delivery, payment, prices, report, reportOffer, userType } from './dealEvents'
import { call, forgetWritten, plain, step } from './frame'
import { type Offer, type OfferSeen, offerSeenIn, payPalOfferType } from './offers'

type Terms = Offer & { transactionMethod: TransactionMethod }

const sayBenefits = (deal: Deal, side: Side, message_data?: MessageData) =>
  deal.say(
    side,
    'system:paypal_benefits',
    deal.state.options.paypalCommission,
    message_data && { message_data },
  )

function payPalOffer(deal: Deal, side: Side, { counterValue, transactionMethod }: Terms) {
  const isShipping = transactionMethod === 'shipping'
  return {
    offer: deal.say(side, payPalOfferType(isShipping), counterValue, nextOfferOf(deal, side)),
    benefits: sayBenefits(deal, side, { is_shipping: isShipping }),
    terms: { counterValue, transaction_method: transactionMethod },
    attributes: { ...delivery({ isShipping }), ...payment(false), ...userType(deal) },
  }
}

export const performBuyerProposePaypalOffer = step<Terms & { sellerOnboarded?: boolean }>((deal, args) => {
  const { offer, benefits, terms, attributes } = payPalOffer(deal, 'buyer', args)
  const paypal_offer_type = args.sellerOnboarded ? 'paypal_offer' : 'system_pre_onboarding_offer'
  return {
    messages: [offer, benefits],
    topic: deal.hasTopic ? { ...terms, state: 'buyer_offering_paypal' } : undefined,
    send: call(server.buyerProposePaypalOffer, {
      product_id: deal.product._id,
      counter_value: args.counterValue,
      transaction_method: args.transactionMethod,
      offer_system_message_id: offer._id,
      message_created_at: offer.createdAt.toISOString(),
      benefits_message_typeless_id: benefits._id,
      benefits_created_at: benefits.createdAt.toISOString(),
    }),
    onSuccess: [
      forgetWritten('offer', deal),
      reportOffer(deal, args.counterValue, { ...args.etAttributes, ...attributes, paypal_offer_type }),
    ],
  }
})

export const performSellerProposePaypalOffer = step<Terms>((deal, args) => {
  const { offer, benefits, terms, attributes } = payPalOffer(deal, 'owner', args)
  return {
    messages: [offer, benefits],
    topic: { ...terms, state: 'seller_offering_paypal' },
    send: call(server.sellerProposePaypalOffer, {
      productTypelessId: deal.product._id,
      topicTypelessId: deal.topic._id,
      counterValue: args.counterValue,
      transactionMethod: args.transactionMethod,
      messageTypelessId: offer._id,
      benefitsMessageTypelessId: benefits._id,
    }),
    showsRefusal: true,
    onSuccess: [forgetWritten('offer', deal), reportOffer(deal, args.counterValue, attributes)],
  }
})

/** The price is agreed once the buyer says yes, so it has to be the one that was on the screen. */
export const performSellerRequestPaypal = step<OfferSeen>((deal, args) => {
  const { counterValue, offerCount } = { ...offerSeenIn(deal.topic, 'owner'), ...args }
  const request = deal.say('owner', 'system:request_paypal', counterValue)
  const benefits = sayBenefits(deal, 'owner')
  return {
    messages: [request, benefits],
    topic: { state: 'seller_requested_paypal' },
    send: call(server.sellerRequestPaypal, {
      topicTypelessId: deal.topic._id,
      counterValue,
      offerCount,
      requestMessageTypelessId: request._id,
      benefitsMessageTypelessId: benefits._id,
    }),
  }
})

export const performBuyerDisagreePaypal = step((deal) => ({
  ...plain(deal, server.buyerDisagreePaypal, deal.say('buyer', 'system:disagree_paypal')),
  topic: { state: 'state_counter_offering' },
}))

export const performBuyerPayWithPaypal = step((deal) => {
  const { price, topic } = deal
  const variant = deal.isShipping ? '_shipping' : ''
  // The payment of an offer that the owner accepted is worded as the owner's step.
  const paid =
    topic.prev_state === 'buyer_offering_paypal'
      ? deal.say('owner', `system:seller_pay_with_paypal${variant}`, price)
      : deal.say('buyer', `system:pay_with_paypal${variant}`, price)
  return {
    ...plain(deal, server.buyerPayWithPaypal, paid),
    topic: { state: 'accepted_with_paypal', sold: true },
    product: sale(deal, price),
    onSuccess: [
      report(deal, 'EVENT_BUYER_PAID_WITH_PAYPAL_AFTER_SELLER_ONBOARDING', {
        ...prices({ actualPrice: price }),
        ...delivery(deal),
        ...payment(false),
      }),
    ],
  }
})

/** The page on which the buyer approves the order; null when there is none to approve. */
const approvalAddressOf =
  (order: AsyncThunk<ReplyOf<'tolvane:buyer_create_paypal_order'>>): AsyncThunk<string | null> =>
  async (dispatch) => {
    if (dispatch(blockUserIfNotEmailVerified())) return null
    const reply = await dispatch(order)
    dispatch(applyPrivUserFromReply(reply))
    return reply.approve_url || null
  }

export const performBuyerCreatePaypalOrder = (args: Terms & { productTypedId: TypedId<'product'> }) =>
  approvalAddressOf((dispatch, getState) =>
    dispatch(
      orders.buyerCreatePaypalOrder({
        product_typeless_id: typeless(args.productTypedId),
        counter_value: args.counterValue,
        transaction_method: args.transactionMethod,
        ...senderGeoArgs(getState()),
      }),
    ),
  )

export const performBuyerRefundAndCreatePaypalOrder = (args: Terms & { topicTypedId: TypedId<'topic'> }) =>
  approvalAddressOf((dispatch, getState) =>
    dispatch(
      orders.buyerRefundAndCreatePaypalOrder({
        topic_typeless_id: typeless(args.topicTypedId),
        counter_value: args.counterValue,
        transaction_method: args.transactionMethod,
        ...senderGeoArgs(getState()),
      }),
    ),
  )

export const performBuyerRetrievePaypalOrderUrl = ({ topicTypedId }: { topicTypedId: TypedId<'topic'> }) =>
  approvalAddressOf(orders.buyerRetrievePaypalOrderUrl({ topic_typeless_id: typeless(topicTypedId) }))
