/**
 * Texts for PayPal orders, the PayPal settings and the choice of a payment method, where many keys
 * end in the role of the reader, and the paypal_secure ones also in the kind of exchange. Those
 * variants promise different things, so they can't be swapped: face to face the payment waits for
 * the buyer's confirmation, with shipping the seller has it before sending. Links are written as
 * [Learn more]({paypalFeesUrl}), the address being an argument and the outer round brackets part
 * of the sentence. Argument names are case-sensitive: FEE_STRING and paypalFeesUrl stand in the
 * same text. Keys must stay flat, since 'info.payment' is both a text and a prefix of others.
 */
export const payments = {
  'page.paypal_order_status.info.address': 'Shipping address',
  'page.paypal_order_status.info.payment': 'Payment info',
  'page.paypal_order_status.info.payment.item_subtotal': 'Offer',
  'page.paypal_order_status.info.payment.order_income': 'You Earn',
  'page.paypal_order_status.info.payment.order_total': 'Total Payment',
  'page.paypal_order_status.info.payment.paypal_fee': 'PayPal fee',
  'page.paypal_order_status.info.payment.platform_fee': 'Tolvane fee',
  'page.paypal_order_status.paypal_transaction_id': 'PayPal Transaction ID',
  'page.paypal_order_status.title': 'Transaction Details',
  'page.paypal_settings.button': 'Connect to PayPal',
  'page.paypal_settings.info.edit': 'Edit',
  'page.paypal_settings.info.paypal': 'PayPal',
  'page.paypal_settings.info.remove_paypal_account': 'Remove this PayPal account',
  'page.paypal_settings.subtitle':
    'A more reliable way to sell - connect with PayPal now to make the most of the benefits!\n😃',
  'page.paypal_settings.title': 'PayPal Settings',
  'page.paypal_webview.title': 'PayPal.com',
  'view.payment_method.cash': 'Cash',
  'view.payment_method.continue': 'Continue',
  'view.payment_method.fraud.buyer': 'Fraud Protection - PayPal monitors every transaction',
  'view.payment_method.fraud.seller': 'Fraud Protection - PayPal screens every payment',
  'view.payment_method.paypal': 'PayPal',
  'view.payment_method.paypal_benefits': 'PayPal Benefits',
  'view.payment_method.paypal_benefits.buyer.shipping': 'PayPal Buyer & Fraud Protection',
  'view.payment_method.paypal_fee.buyer': 'Free - no fees for buyers',
  'view.payment_method.paypal_fee.seller':
    'Standard PayPal fees & {FEE_STRING} to Tolvane ([Learn more]({paypalFeesUrl}))',
  'view.payment_method.paypal_payment_method.buyer': 'Pay with your PayPal balance or by card',
  'view.payment_method.paypal_payment_method.seller': 'Buyers can pay with their PayPal balance or by card',
  'view.payment_method.paypal_protect.buyer':
    "Full Refunds - if your eligible purchase doesn't arrive, or doesn't match the seller's description ([Learn more]({paypalSafetyUrl}))",
  'view.payment_method.paypal_protect.seller':
    'Seller Protection - PayPal covers you 100% on eligible sales if you ship tracked ([Learn more]({paypalSafetyUrl}))',
  'view.payment_method.paypal_secure.buyer.face_to_face':
    'Secure - your payment is only released when you confirm a successful exchange',
  'view.payment_method.paypal_secure.buyer.shipping':
    'Secure - your financial details are never shared with the seller',
  'view.payment_method.paypal_secure.seller.face_to_face':
    "Secure - no cash to handle, and you're paid as soon as the buyer confirms the exchange",
  'view.payment_method.paypal_secure.seller.shipping':
    'Secure - the money is in your PayPal account before you ship',
  'view.payment_method.reassure.buyer': "Reassure the seller - show them you're serious about buying",
  'view.payment_method.reassure.seller': 'Reassure buyers - a trusted way to pay helps you sell faster',
  'view.payment_method.title': 'Choose Payment Method',
  'view.payment_method.title.paypal_only.buyer': 'Pay with PayPal',
  'view.payment_method.title.paypal_only.seller': 'PayPal Seller Protection',
  'view.paypal_connect.button.done': 'Done',
  'view.paypal_connect.middle.description': 'You can now receive secure PayPal payments on Tolvane',
  'view.paypal_connect.middle.email_label': 'PayPal account',
  'view.paypal_connect.title': 'PayPal connected 🎉',
}
