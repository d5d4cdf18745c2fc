import { z } from 'zod'
import type { PayPalFunctions } from '../../contract/deals/payPal'
import { unlinkAccount } from '../accounts/takingBack'
import type { Call } from '../api/call'
import { orderForAgreedPrice, orderForChangedOffer, orderForOffer } from '../deals/checkout'
import { beginLinking, linkAccount } from '../payPal/accounts'
import { isApprovedAt } from '../payPal/orders'
import { id, offeredPrice, optional, senderGeo, text, transactionMethod } from './checks'
import type { Family } from './family'

const terms = z.object({ counter_value: offeredPrice, transaction_method: transactionMethod, ...senderGeo })

const priceOf = ({ counter_value, transaction_method }: z.infer<typeof terms>) => ({
  amount: counter_value,
  method: transaction_method,
})

const order = async ({ records, caller }: Call, address: Promise<string | undefined>) => ({
  approve_url: await address,
  priv_user: await records.require('priv_user', caller.id),
})

export const payPalFunctions: Family<PayPalFunctions> = {
  'tolvane:paypal_connect': {
    access: 'account',
    args: [],
    run: async (call) => ({ action_url: await beginLinking(call) }),
  },
  'tolvane:paypal_verify': {
    access: 'account',
    args: [z.object({ merchant_id: optional(text(200)) })],
    run: (call, { merchant_id }) => linkAccount(call, merchant_id),
  },
  'tolvane:paypal_verify_by_tracking_id': {
    access: 'account',
    args: [],
    run: (call) => linkAccount(call),
  },
  'tolvane:paypal_disconnect': { access: 'account', args: [], run: unlinkAccount },

  'tolvane:buyer_create_paypal_order': {
    access: 'token',
    args: [terms.extend({ product_typeless_id: id })],
    run: (call, request) => order(call, orderForOffer(call, request.product_typeless_id, priceOf(request))),
  },
  'tolvane:buyer_refund_and_create_paypal_order': {
    access: 'token',
    args: [terms.extend({ topic_typeless_id: id })],
    run: (call, request) =>
      order(call, orderForChangedOffer(call, request.topic_typeless_id, priceOf(request))),
  },
  'tolvane:buyer_retrieve_paypal_order_url': {
    access: 'token',
    args: [z.object({ topic_typeless_id: id })],
    run: (call, request) => order(call, orderForAgreedPrice(call, request.topic_typeless_id)),
  },
  'tolvane:verify_order_by_url': {
    access: 'token',
    args: [z.object({ paypal_order_url: text(2000) })],
    run: async (call, request) => ({
      approved: await isApprovedAt(call, call.caller.id, request.paypal_order_url),
    }),
  },
}
