import { callFunction, camelKeys, passing, shaped } from './functionWrappers'

/** Gives the address of the page that links the account. */
export const paypalConnect = shaped(passing('tolvane:paypal_connect'), (reply) => reply.action_url)

export const paypalVerify = shaped(
  (merchantId?: string) => callFunction('tolvane:paypal_verify', { merchant_id: merchantId }),
  camelKeys,
)

export const paypalVerifyByTrackingId = shaped(passing('tolvane:paypal_verify_by_tracking_id'), camelKeys)
export const paypalDisconnect = shaped(passing('tolvane:paypal_disconnect'), camelKeys)

export const buyerCreatePaypalOrder = passing('tolvane:buyer_create_paypal_order')
export const buyerRefundAndCreatePaypalOrder = passing('tolvane:buyer_refund_and_create_paypal_order')
export const buyerRetrievePaypalOrderUrl = passing('tolvane:buyer_retrieve_paypal_order_url')

export const verifyPaypalOrderByUrl = (orderUrl: string) =>
  callFunction('tolvane:verify_order_by_url', { paypal_order_url: orderUrl })
