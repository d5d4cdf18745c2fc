/**
 * Maps message keys to English ICU templates for the PayPal side of a chat deal: offers,
 * pre-approval, payment, failed capture, release and rejection. An event usually pairs a headline,
 * marked `.label`, with body text, and both vary by viewer and sender, though a few headlines
 * carry no role suffix and so have one wording for everyone. Placeholder names are case-sensitive
 * and must match the values passed at formatting, including the camelCase link ones. `select`
 * branches change wording by value: in `paypal_capture_failed`, a seller viewing gets text only
 * when CAPTURE_ERROR_ISSUE is PAYEE_ACCOUNT_NOT_VERIFIED, and any other issue formats to an empty
 * string.
 */
export const chatPayments = {
  'page.chat.system_message.system:accept_pay_with_paypal.buyer_sees_buyer':
    "Make sure you don't miss out on this deal - if someone else has an offer accepted before you make the PayPal payment, they'll win the deal instead\nYour payment will only be released when you confirm a successful exchange at the in person meeting",
  'page.chat.system_message.system:accept_pay_with_paypal.buyer_sees_seller':
    "Make sure you don't miss out on this deal - if someone else has an offer accepted before you make the PayPal payment, they'll win the deal instead\nYour payment will only be released when you confirm a successful exchange at the in person meeting",
  'page.chat.system_message.system:accept_pay_with_paypal.label.buyer_sees_buyer':
    '{SELLER_FIRST_NAME} has pre-approved your {FORMATTED_PRICE} offer - to secure the deal, tap below to make your PayPal payment now',
  'page.chat.system_message.system:accept_pay_with_paypal.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} has pre-approved your {FORMATTED_PRICE} offer - to secure the deal, tap below to make your PayPal payment now',
  'page.chat.system_message.system:accept_pay_with_paypal.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} agreed to make a {FORMATTED_PRICE} secure PayPal payment now',
  'page.chat.system_message.system:accept_pay_with_paypal.label.member_sees_seller':
    '{SELLER_FIRST_NAME} has pre-approved {FORMATTED_PRICE} offer',
  'page.chat.system_message.system:accept_pay_with_paypal.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} agreed to make a {FORMATTED_PRICE} secure PayPal payment now',
  'page.chat.system_message.system:accept_pay_with_paypal.label.seller_sees_seller':
    "You've pre-approved this {FORMATTED_PRICE} offer",
  'page.chat.system_message.system:accept_pay_with_paypal.seller_sees_buyer':
    'Once the buyer has made their PayPal payment, the deal is confirmed - in the meantime you can accept another offer instead, if you prefer it',
  'page.chat.system_message.system:accept_pay_with_paypal.seller_sees_seller':
    'Once the buyer has made their PayPal payment, the deal is confirmed - in the meantime you can accept another offer instead, if you prefer it',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping.buyer_sees_buyer':
    'You accepted to pay using PayPal with shipment. The seller guarantee is only covered to send to this address - {ADDRESS}. Make sure the fund is cleared on your PayPal before shipping with tracking, to make sure it is covered by PayPal seller guarantee.',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping.buyer_sees_seller':
    '{SELLER_FIRST_NAME} accepted to pay using PayPal with shipment. The seller guarantee is only covered to send to this address - {ADDRESS}. Make sure the fund is cleared on your PayPal before shipping with tracking, to make sure it is covered by PayPal seller guarantee.',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping.member_sees_buyer':
    '{BUYER_FIRST_NAME} accepted to pay using PayPal with shipment. The seller guarantee is only covered to send to this address - {ADDRESS}. Make sure the fund is cleared on your PayPal before shipping with tracking, to make sure it is covered by PayPal seller guarantee.',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping.member_sees_seller':
    '{SELLER_FIRST_NAME} accepted to pay using PayPal with shipment. The seller guarantee is only covered to send to this address - {ADDRESS}. Make sure the fund is cleared on your PayPal before shipping with tracking, to make sure it is covered by PayPal seller guarantee.',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping.seller_sees_buyer':
    '{BUYER_FIRST_NAME} accepted to pay using PayPal with shipment. The seller guarantee is only covered to send to this address - {ADDRESS}. Make sure the fund is cleared on your PayPal before shipping with tracking, to make sure it is covered by PayPal seller guarantee.',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping.seller_sees_seller':
    'You accepted to pay using PayPal with shipment. The seller guarantee is only covered to send to this address - {ADDRESS}. Make sure the fund is cleared on your PayPal before shipping with tracking, to make sure it is covered by PayPal seller guarantee.',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.buyer_sees_buyer':
    "Tap below to pay securely and benefit from PayPal's Buyer & Fraud Protection if eligible (see above).\nMake sure you don't miss out on this deal - if someone else has an offer accepted before you make the PayPal payment, they'll win the deal instead",
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.buyer_sees_seller':
    "Tap below to pay securely and benefit from PayPal's Buyer & Fraud Protection if eligible (see above).\nMake sure you don't miss out on this deal - if someone else has an offer accepted before you make the PayPal payment, they'll win the deal instead",
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.label.buyer_sees_buyer':
    '{SELLER_FIRST_NAME} has pre-approved your {FORMATTED_PRICE} offer - to secure the deal, make your PayPal payment now',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} has pre-approved your {FORMATTED_PRICE} offer - to secure the deal, make your PayPal payment now',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.label.member_sees_buyer':
    "{SELLER_FIRST_NAME} has pre-approved {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} offer - to secure the deal, make your PayPal payment now",
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.label.member_sees_seller':
    "{SELLER_FIRST_NAME} has pre-approved {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} offer - to secure the deal, make your PayPal payment now",
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.label.seller_sees_buyer':
    "You've pre-approved this {FORMATTED_PRICE} offer",
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.label.seller_sees_seller':
    "You've pre-approved this {FORMATTED_PRICE} offer",
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.seller_sees_buyer':
    'Once the buyer has made their PayPal payment, the deal is confirmed - in the meantime you can accept another offer instead, if you prefer it',
  'page.chat.system_message.system:accept_pay_with_paypal_shipping_no_address.seller_sees_seller':
    'Once the buyer has made their PayPal payment, the deal is confirmed - in the meantime you can accept another offer instead, if you prefer it',
  'page.chat.system_message.system:disagree_paypal.buyer_sees_buyer':
    '{SELLER_FIRST_NAME} can still accept your cash offer',
  'page.chat.system_message.system:disagree_paypal.label.buyer_sees_buyer': 'You rejected using PayPal',
  'page.chat.system_message.system:disagree_paypal.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} rejected using PayPal',
  'page.chat.system_message.system:disagree_paypal.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} rejected using PayPal',
  'page.chat.system_message.system:disagree_paypal.member_sees_buyer':
    "{SELLER_FIRST_NAME} can still accept {BUYER_FIRST_NAME}'s cash offer",
  'page.chat.system_message.system:disagree_paypal.seller_sees_buyer':
    "You can still accept {BUYER_FIRST_NAME}'s cash offer",
  'page.chat.system_message.system:pay_with_paypal.buyer_sees_buyer':
    'Now arrange to meet - your PayPal payment will only be released when you tap the ‘Tap here after successful exchange’ button at the in person meeting',
  'page.chat.system_message.system:pay_with_paypal.label.buyer_sees_buyer':
    'Congrats! You secured the deal with your payment 🎉',
  'page.chat.system_message.system:pay_with_paypal.label.member_sees_buyer':
    "Congrats! {BUYER_FIRST_NAME} accepted {SELLER_FIRST_NAME}'s {FORMATTED_PRICE} offer 🎉",
  'page.chat.system_message.system:pay_with_paypal.label.seller_sees_buyer':
    'Congrats! {BUYER_FIRST_NAME} accepted your {FORMATTED_PRICE} offer 🎉',
  'page.chat.system_message.system:pay_with_paypal.seller_sees_buyer':
    "They've already made a secure PayPal payment - now arrange to meet\nRemember to ask the buyer to tap to confirm a successful exchange and check you've received the payment in your PayPal account whilst you're still with them in person.",
  'page.chat.system_message.system:pay_with_paypal_shipping.buyer_sees_buyer':
    "They'll notify you when it's shipped it to the address you provided PayPal: {ADDRESS}.",
  'page.chat.system_message.system:pay_with_paypal_shipping.label.buyer_sees_buyer':
    'Congrats! You secured the deal with your payment 🎉',
  'page.chat.system_message.system:pay_with_paypal_shipping.label.member_sees_buyer':
    "Congrats! {BUYER_FIRST_NAME} accepted {SELLER_FIRST_NAME}'s offer 🎉",
  'page.chat.system_message.system:pay_with_paypal_shipping.label.seller_sees_buyer':
    'Congrats! {BUYER_FIRST_NAME} accepted your offer 🎉',
  'page.chat.system_message.system:pay_with_paypal_shipping.seller_sees_buyer':
    "To benefit from PayPal's Seller Protection, check your transaction is eligible in PayPal's [Activity]({paypalActivityUrl}) page, follow PayPal's guidelines, and then ship it tracked to: {ADDRESS} ([Learn more]({paypalSellerProtectionUrl}))",
  'page.chat.system_message.system:paypal_benefits.label': 'PayPal Benefits',
  'page.chat.system_message.system:paypal_capture_failed.buyer_sees_seller':
    "PayPal shared the following error message: \"{CAPTURE_ERROR_DESCRIPTION}\"\nTap below to pay securely and benefit from PayPal's Buyer & Fraud Protection if eligible (see above).\nMake sure you don't miss out on this deal - if someone else has an offer accepted before you make the PayPal payment, they'll win the deal instead",
  'page.chat.system_message.system:paypal_capture_failed.label.buyer_sees_seller':
    'PayPal was unable to process your payment - tap below to try again!',
  'page.chat.system_message.system:paypal_capture_failed.label.seller_sees_seller':
    '{CAPTURE_ERROR_ISSUE, select, PAYEE_ACCOUNT_NOT_VERIFIED {PayPal was unable to process your payment - tap below to try again!} other {}}',
  'page.chat.system_message.system:paypal_capture_failed.seller_sees_seller':
    "{CAPTURE_ERROR_ISSUE, select, PAYEE_ACCOUNT_NOT_VERIFIED {PayPal shared the following error message: \"{CAPTURE_ERROR_DESCRIPTION}\"\nTap below to pay securely and benefit from PayPal's Buyer & Fraud Protection if eligible (see above).\nMake sure you don't miss out on this deal - if someone else has an offer accepted before you make the PayPal payment, they'll win the deal instead} other {}}",
  'page.chat.system_message.system:paypal_offer.buyer_sees_buyer':
    "Once {SELLER_FIRST_NAME} has accepted, you'll be able to pay securely here with Paypal (see benefits below) - you never need to share your PayPal account details with {SELLER_FIRST_NAME} directly.\nYour payment will only be released when you confirm a successful exchange at the in person meeting",
  'page.chat.system_message.system:paypal_offer.buyer_sees_seller':
    "If you accept, you'll be able to pay securely here with Paypal (see benefits below) - you never need to share your PayPal account details with {SELLER_FIRST_NAME} directly.\nYour payment will only be released when you confirm a successful exchange at the in person meeting",
  'page.chat.system_message.system:paypal_offer.label.buyer_sees_buyer':
    'You offered {FORMATTED_PRICE} with a secure PayPal payment, meeting in person',
  'page.chat.system_message.system:paypal_offer.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} offered to sell for {FORMATTED_PRICE} with a secure PayPal payment, meeting in person',
  'page.chat.system_message.system:paypal_offer.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} offered {FORMATTED_PRICE} with a secure PayPal payment, meeting in person',
  'page.chat.system_message.system:paypal_offer.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} offered {FORMATTED_PRICE} with a secure PayPal payment, meeting in person',
  'page.chat.system_message.system:paypal_offer.label.seller_sees_seller':
    'You offered to sell for {FORMATTED_PRICE} with a secure PayPal payment, meeting in person',
  'page.chat.system_message.system:paypal_offer.seller_sees_buyer':
    'Using PayPal is a safer way to sell - see PayPal benefits below.\n{SELLER_CONNECTED, select, true {They have already authorised a secure PayPal payment - your money will be instantly in your PayPal account at the in person meeting when the buyer confirms a successful exchange} other {If you accept, the buyer will be able to make their PayPal payment now before your meeting - your money will instantly be in your PayPal account when the buyer confirms a successful exchange at the in person meeting}}',
  'page.chat.system_message.system:paypal_offer.seller_sees_seller':
    'Your money will be instantly in your PayPal account at the in person meeting when the buyer confirms a successful exchange',
  'page.chat.system_message.system:paypal_offer_shipping.buyer_sees_buyer':
    "{SELLER_CONNECTED, select, true {If {SELLER_FIRST_NAME} doesn't accept your offer, your payment will be returned to you} other {Once {SELLER_FIRST_NAME} has accepted, you'll be able to pay securely here and benefit from PayPal's Buyer & Fraud Protection if eligible (see below) - you never need to share your PayPal account details with {SELLER_FIRST_NAME} directly.}}",
  'page.chat.system_message.system:paypal_offer_shipping.buyer_sees_seller':
    "If you accept, you'll be able to pay securely here with Paypal and benefit from Paypal's Buyer & Fraud Protection if eligible (see more benefits below) - you never need to share your PayPal account details with {SELLER_FIRST_NAME} directly",
  'page.chat.system_message.system:paypal_offer_shipping.label.buyer_sees_buyer':
    'You offered {FORMATTED_PRICE} with a secure PayPal payment, including shipping',
  'page.chat.system_message.system:paypal_offer_shipping.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} offered to sell for {FORMATTED_PRICE} with a secure PayPal payment, including shipping',
  'page.chat.system_message.system:paypal_offer_shipping.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} offered {FORMATTED_PRICE} with a secure PayPal payment, including shipping',
  'page.chat.system_message.system:paypal_offer_shipping.label.member_sees_seller':
    '{SELLER_FIRST_NAME} offered to sell for {FORMATTED_PRICE} with a secure PayPal payment, including shipping',
  'page.chat.system_message.system:paypal_offer_shipping.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} offered {FORMATTED_PRICE} with a secure PayPal payment, including shipping',
  'page.chat.system_message.system:paypal_offer_shipping.label.seller_sees_seller':
    'You offered to sell for {FORMATTED_PRICE} with a secure PayPal payment, including shipping',
  'page.chat.system_message.system:paypal_offer_shipping.seller_sees_buyer':
    "{SELLER_CONNECTED, select, true {They've already authorised the payment - so if you accept, you'll instantly receive money in your PayPal account.\nStay safe with PayPal Seller Protection on eligible sales - see below for additional PayPal benefits. Remember to consider shipping costs} other {Sell safely with PayPal Seller Protection on eligible sales - see below for additional PayPal benefits. Remember to consider shipping costs}}",
  'page.chat.system_message.system:paypal_offer_shipping.seller_sees_seller':
    'Stay safe with PayPal Seller Protection on eligible sales - see additional PayPal benefits. Remember to consider shipping costs',
  'page.chat.system_message.system:paypal_reject.buyer_sees_seller':
    '{SELLER_FIRST_NAME} rejected {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer - offer a higher price?',
  'page.chat.system_message.system:paypal_reject.label': 'Offer rejected',
  'page.chat.system_message.system:paypal_reject.member_sees_seller':
    '{SELLER_FIRST_NAME} rejected {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer',
  'page.chat.system_message.system:paypal_reject.seller_sees_seller':
    'You rejected {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer',
  'page.chat.system_message.system:paypal_transferred.buyer_sees_buyer':
    "The payment has been sent to the seller's PayPal account",
  'page.chat.system_message.system:paypal_transferred.label.buyer_sees_buyer':
    'Your PayPal payment has been released to the seller',
  'page.chat.system_message.system:paypal_transferred.label.member_sees_buyer':
    "{BUYER_FIRST_NAME}'s PayPal payment has been released to the seller",
  'page.chat.system_message.system:paypal_transferred.label.seller_sees_buyer':
    "{BUYER_FIRST_NAME}'s PayPal payment has been released to you",
  'page.chat.system_message.system:paypal_transferred.seller_sees_buyer':
    "Check you've received the payment in your PayPal account whilst you’re still with them in person",
  'page.chat.system_message.system:request_paypal.buyer_sees_seller':
    'Your payment will only be released when you confirm a successful exchange at the in person meeting',
  'page.chat.system_message.system:request_paypal.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} will accept your {FORMATTED_PRICE} in person offer if you make it as a secure PayPal payment',
  'page.chat.system_message.system:request_paypal.label.member_sees_seller':
    '{SELLER_FIRST_NAME} pre-approved this {FORMATTED_PRICE} offer if the buyer makes a secure PayPal payment now',
  'page.chat.system_message.system:request_paypal.label.seller_sees_seller':
    "You've pre-approved this {FORMATTED_PRICE} offer if the buyer makes a secure PayPal payment now",
  'page.chat.system_message.system:request_paypal.seller_sees_seller':
    'Your money will instantly be in your PayPal account when the buyer confirms a successful exchange at the in person meeting',
  'page.chat.system_message.system:seller_pay_with_paypal.buyer_sees_seller':
    'Now arrange to meet - your PayPal payment will only be released when you tap the ‘Tap here after successful exchange’ button at the in person meeting',
  'page.chat.system_message.system:seller_pay_with_paypal.label.buyer_sees_seller':
    'Congrats! You secured the deal with your payment 🎉',
  'page.chat.system_message.system:seller_pay_with_paypal.label.member_sees_seller':
    "{SELLER_FIRST_NAME} has accepted {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} offer 🎉",
  'page.chat.system_message.system:seller_pay_with_paypal.label.seller_sees_seller':
    "Congrats! You accepted {BUYER_FIRST_NAME}'s  {FORMATTED_PRICE} offer 🎉",
  'page.chat.system_message.system:seller_pay_with_paypal.seller_sees_seller':
    "They've already made a secure PayPal payment - now arrange to meet\nRemember to ask the buyer to tap to confirm a successful exchange and check you've received the payment in your PayPal account whilst you're still with them in person.",
  'page.chat.system_message.system:seller_pay_with_paypal_shipping.buyer_sees_seller':
    "{SELLER_FIRST_NAME} will notify you when it's shipped it to the address you provided PayPal: {ADDRESS}",
  'page.chat.system_message.system:seller_pay_with_paypal_shipping.label.buyer_sees_seller':
    'Congrats! You secured the deal with your payment 🎉',
  'page.chat.system_message.system:seller_pay_with_paypal_shipping.label.member_sees_seller':
    'Congrats! {BUYER_FIRST_NAME} made their Paypal payment - the deal is confirmed!',
  'page.chat.system_message.system:seller_pay_with_paypal_shipping.label.seller_sees_seller':
    'Congrats! {BUYER_FIRST_NAME} made their Paypal payment - the deal is confirmed!',
  'page.chat.system_message.system:seller_pay_with_paypal_shipping.seller_sees_seller':
    "To benefit from PayPal's Seller Protection, check your transaction is eligible in PayPal's [Activity]({paypalActivityUrl}) page, follow PayPal's guidelines, and then ship it tracked to: {ADDRESS} ([Learn more]({paypalSellerProtectionUrl}))",
  'page.chat.system_message.system:update_paypal_offer.buyer_sees_buyer':
    'You updated your offer to {FORMATTED_PRICE}',
  'page.chat.system_message.system:update_paypal_offer.buyer_sees_seller':
    '{SELLER_FIRST_NAME} updated their offer to {FORMATTED_PRICE}',
  'page.chat.system_message.system:update_paypal_offer.label': 'PayPal offer updated',
  'page.chat.system_message.system:update_paypal_offer.member_sees_buyer':
    '{BUYER_FIRST_NAME} updated their offer to {FORMATTED_PRICE}',
  'page.chat.system_message.system:update_paypal_offer.member_sees_seller':
    '{SELLER_FIRST_NAME} updated their offer to {FORMATTED_PRICE}',
  'page.chat.system_message.system:update_paypal_offer.seller_sees_buyer':
    '{BUYER_FIRST_NAME} updated their offer to {FORMATTED_PRICE}',
  'page.chat.system_message.system:update_paypal_offer.seller_sees_seller':
    'You updated your offer to {FORMATTED_PRICE}',
}
