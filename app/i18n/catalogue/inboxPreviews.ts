/** The last message of an item chat as its inbox row tells it, by message type and the viewer's role. */
export const inboxPreviews = {
  'page.inbox.message.system:accept.buyer':
    "Congrats! {SENDER_ROLE, select, myself {You accepted {SELLER_FIRST_NAME}'s {FORMATTED_PRICE} cash in person offer 🎉.} other {{SELLER_FIRST_NAME} accepted your {FORMATTED_PRICE} cash in person offer 🎉.}} Now arrange to meet - only pay the cash when you meet in person for the exchange\nRemember to tap below after successful exchange - that way you’ll be able to give feedback and build trust! 👍",
  'page.inbox.message.system:accept.member':
    "Congrats! {SENDER_ROLE, select, seller {{SELLER_FIRST_NAME} accepted {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} cash in person offer 🎉} other {{BUYER_FIRST_NAME} accepted {SELLER_FIRST_NAME}'s {FORMATTED_PRICE} cash in person offer 🎉}}",
  'page.inbox.message.system:accept.seller':
    "Congrats! {SENDER_ROLE, select, myself {You accepted {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} cash in person offer 🎉.} other {{BUYER_FIRST_NAME} accepted your {FORMATTED_PRICE} cash in person offer 🎉.}} Now arrange to meet - {BUYER_FIRST_NAME} to give you the cash when you meet in person for the exchange\nRemember to tap below after successful exchange - that way you'll be able to give feedback and build trust! 👍",
  'page.inbox.message.system:accept_cancel_deal.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} agreed to cancel this deal',
  'page.inbox.message.system:accept_cancel_deal.member': '{SENDER_FIRST_NAME} agreed to cancel this deal',
  'page.inbox.message.system:accept_cancel_deal.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} agreed to cancel this deal',
  'page.inbox.message.system:accept_pay_with_paypal.buyer':
    "{SELLER_FIRST_NAME} has pre-approved your {FORMATTED_PRICE} offer - to secure the deal, tap below to make your PayPal payment now. Make sure you don’t miss out on this deal - if someone else has an offer accepted before you make the PayPal payment, they'll win the deal instead. Your payment will only be released when you confirm a successful exchange at the in person meeting",
  'page.inbox.message.system:accept_pay_with_paypal.seller':
    "{SENDER_ROLE, select, myself {You've pre-approved this {FORMATTED_PRICE} offer} other {{BUYER_FIRST_NAME} agreed to make a {FORMATTED_PRICE} secure PayPal payment now}}. Once the buyer has made their PayPal payment, the deal is confirmed - in the meantime you can accept another offer instead, if you prefer it",
  'page.inbox.message.system:accept_pay_with_paypal_shipping.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} accepted to pay using PayPal with shipment',
  'page.inbox.message.system:accept_pay_with_paypal_shipping.member':
    '{SENDER_FIRST_NAME} accepted to pay using PayPal with shipment',
  'page.inbox.message.system:accept_pay_with_paypal_shipping.seller':
    'You accepted to pay using PayPal with shipment',
  'page.inbox.message.system:accept_pay_with_paypal_shipping_no_address.buyer':
    "{SELLER_FIRST_NAME} has pre-approved your {FORMATTED_PRICE} offer - to secure the deal, make your PayPal payment now. Tap below to pay securely and benefit from PayPal's Buyer & Fraud Protection if eligible (see above). Make sure you don't miss out on this deal - if someone else has an offer accepted before you make the PayPal payment, they'll win the deal instead",
  'page.inbox.message.system:accept_pay_with_paypal_shipping_no_address.member':
    '{SELLER_FIRST_NAME} has pre-approved {BUYER_FIRST_NAME} {FORMATTED_PRICE} offer',
  'page.inbox.message.system:accept_pay_with_paypal_shipping_no_address.seller':
    "You've pre-approved this {FORMATTED_PRICE} offer. Once the buyer has made their PayPal payment, the deal is confirmed - in the meantime you can accept another offer instead, if you prefer it",
  'page.inbox.message.system:accept_pick_up.buyer':
    '{SELLER_FIRST_NAME} has accepted the pickup request - now arrange to meet and exchange 🏃',
  'page.inbox.message.system:accept_pick_up.member': '{SELLER_FIRST_NAME} has accepted the pickup request',
  'page.inbox.message.system:accept_pick_up.seller':
    'You have accepted the pickup request - now arrange to meet and exchange 🏃',
  'page.inbox.message.system:add_photo.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} added {NUM_PHOTOS} new photos',
  'page.inbox.message.system:add_photo.member':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} added {NUM_PHOTOS} new photos',
  'page.inbox.message.system:add_photo.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} added {NUM_PHOTOS} new photos',
  'page.inbox.message.system:auto_settlement.buyer':
    "As a successful exchange hasn't been confirmed yet, this deal has been cancelled - if you still want this deal to happen, make a new offer!",
  'page.inbox.message.system:auto_settlement.member':
    "As a successful exchange hasn't been confirmed yet, this deal has been cancelled - if you still want this deal to happen, make a new offer!",
  'page.inbox.message.system:auto_settlement.seller':
    "As a successful exchange hasn't been confirmed yet, this deal has been cancelled - if you still want this deal to happen, make a new offer!",
  'page.inbox.message.system:auto_settlement_shipment.buyer':
    "As the offer hasn't been accepted in 14 days, it's been cancelled - if you're still interested, make a new offer!",
  'page.inbox.message.system:auto_settlement_shipment.member':
    "As the offer hasn't been accepted in 14 days, it's been cancelled - if you're still interested, make a new offer!",
  'page.inbox.message.system:auto_settlement_shipment.seller':
    "As the offer hasn't been accepted in 14 days, it's been cancelled - if you're still interested, make a new offer!",
  'page.inbox.message.system:buyer_exchanged_in_person.buyer':
    '{OWNER_CONFIRM_EXCHANGED, select, true {Congrats! Your Tolvane exchange is now complete!} other {You marked this exchange as successful! 🎉}} Tolvane is about building trust - remember to give feedback to {SELLER_FIRST_NAME}',
  'page.inbox.message.system:buyer_exchanged_in_person.seller':
    '{OWNER_CONFIRM_EXCHANGED, select, true {Congrats! Your Tolvane exchange is now complete! {BUYER_FIRST_NAME} confirmed a successful exchange} other {{BUYER_FIRST_NAME} marked this exchange as successful - tap below to confirm?}}',
  'page.inbox.message.system:buyer_received.buyer':
    'Congrats! You confirmed receiving the shipment!. Tolvane is all about building trust - remember to give feedback to {SELLER_FIRST_NAME}',
  'page.inbox.message.system:buyer_received.member':
    'Congrats! {BUYER_FIRST_NAME} confirmed receiving the shipment!',
  'page.inbox.message.system:buyer_received.seller': 'Congrats! {BUYER_FIRST_NAME} received your shipment!',
  'page.inbox.message.system:cancel_deal.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} cancelled this deal',
  'page.inbox.message.system:cancel_deal.member': '{SENDER_FIRST_NAME} didn’t confirm exchange',
  'page.inbox.message.system:cancel_deal.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} cancelled this deal',
  'page.inbox.message.system:cancel_exchange.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} didn’t confirm exchange',
  'page.inbox.message.system:cancel_exchange.member': '{SENDER_FIRST_NAME} didn’t confirm exchange',
  'page.inbox.message.system:cancel_exchange.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} didn’t confirm exchange',
  'page.inbox.message.system:cancel_offer.buyer':
    '{SENDER_ROLE, select, myself {You cancelled your {FORMATTED_PRICE} offer - maybe offer {SELLER_FIRST_NAME} another price? 😃} other {{SENDER_FIRST_NAME} - maybe make them an offer? 😃}}',
  'page.inbox.message.system:cancel_offer.member': '{SENDER_FIRST_NAME} cancelled their offer',
  'page.inbox.message.system:cancel_offer.seller':
    '{SENDER_ROLE, select, myself {You cancelled your {FORMATTED_PRICE} offer - maybe offer {BUYER_FIRST_NAME} another price? 😃} other {{SENDER_FIRST_NAME} - maybe make them an offer? 😃}}',
  'page.inbox.message.system:cancel_pick_up.buyer':
    'This request has been canceled. If you regret it, you can still send again',
  'page.inbox.message.system:cancel_pick_up.member': 'This request has been canceled.',
  'page.inbox.message.system:cancel_pick_up.seller': 'This request has been canceled.',
  'page.inbox.message.system:confirm_exchange.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} marked this exchange as successful{SENDER_ROLE, select, myself {! 🎉} other { - tap below to confirm?}}',
  'page.inbox.message.system:confirm_exchange.member':
    '{SENDER_FIRST_NAME} marked this exchange as successful! 🎉',
  'page.inbox.message.system:confirm_exchange.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} marked this exchange as successful{SENDER_ROLE, select, myself {! 🎉} other { - tap below to confirm?}}',
  'page.inbox.message.system:deal.buyer':
    'Congrats! {SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} agreed to {SENDER_ROLE, select, myself {buy} other {sell}} this item for {FORMATTED_PRICE}. Arrange a time so you can meet and exchange as soon as possible.',
  'page.inbox.message.system:deal.member':
    'Congrats! {SENDER_FIRST_NAME} agreed to {SENDER_ROLE, select, seller {sell} other {buy}} this item for {FORMATTED_PRICE}.',
  'page.inbox.message.system:deal.seller':
    'Congrats! {SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} agreed to {SENDER_ROLE, select, myself {sell} other {buy}} this item for {FORMATTED_PRICE}. Arrange a time so you can meet and exchange as soon as possible.',
  'page.inbox.message.system:disagree_paypal.buyer':
    'You rejected using PayPal. {SELLER_FIRST_NAME} can still accept your cash offer',
  'page.inbox.message.system:disagree_paypal.member': '{BUYER_FIRST_NAME} rejected using PayPal',
  'page.inbox.message.system:disagree_paypal.seller':
    "{BUYER_FIRST_NAME} rejected using PayPal. You can still accept {BUYER_FIRST_NAME}'s cash offer",
  'page.inbox.message.system:edit_category.buyer':
    "{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} updated this item's category",
  'page.inbox.message.system:edit_category.member': "{SENDER_FIRST_NAME} updated this item's category",
  'page.inbox.message.system:edit_category.seller':
    "{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} updated this item's category",
  'page.inbox.message.system:edit_description.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} updated the item description to {NEW_ITEM_DESCRIPTION}',
  'page.inbox.message.system:edit_description.member':
    '{SENDER_FIRST_NAME} updated the item description to {NEW_ITEM_DESCRIPTION}',
  'page.inbox.message.system:edit_description.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} updated the item description to {NEW_ITEM_DESCRIPTION}',
  'page.inbox.message.system:edit_increase_price.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} increased the price from {OLD_FORMATTED_PRICE}',
  'page.inbox.message.system:edit_increase_price.member':
    '{SENDER_FIRST_NAME} increased the price from {OLD_FORMATTED_PRICE}',
  'page.inbox.message.system:edit_increase_price.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} increased the price from {OLD_FORMATTED_PRICE}',
  'page.inbox.message.system:edit_location.buyer':
    "{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} updated this item's location",
  'page.inbox.message.system:edit_location.member': "{SENDER_FIRST_NAME} updated this item's location",
  'page.inbox.message.system:edit_location.seller':
    "{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} updated this item's location",
  'page.inbox.message.system:edit_multiple.buyer':
    '{SENDER_ROLE, select, myself {You have} other {{SENDER_FIRST_NAME} has}} updated the item info about {ITEM_NAME}',
  'page.inbox.message.system:edit_multiple.member':
    '{SENDER_FIRST_NAME} has updated the item info about {ITEM_NAME}',
  'page.inbox.message.system:edit_multiple.seller':
    '{SENDER_ROLE, select, myself {You have} other {{SENDER_FIRST_NAME} has}} updated the item info about {ITEM_NAME}',
  'page.inbox.message.system:edit_price.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} reduced the price from {OLD_FORMATTED_PRICE}',
  'page.inbox.message.system:edit_price.member':
    '{SENDER_FIRST_NAME} reduced the price from {OLD_FORMATTED_PRICE}',
  'page.inbox.message.system:edit_price.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} reduced the price from {OLD_FORMATTED_PRICE}',
  'page.inbox.message.system:edit_title.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} updated the item title to {NEW_ITEM_NAME}',
  'page.inbox.message.system:edit_title.member':
    '{SENDER_FIRST_NAME} updated the item title to {NEW_ITEM_NAME}',
  'page.inbox.message.system:edit_title.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} updated the item title to {NEW_ITEM_NAME}',
  'page.inbox.message.system:exchanged.buyer':
    'Congrats! Your Tolvane exchange is now complete! {SENDER_ROLE, select, myself {{SELLER_FIRST_NAME} confirmed a successful exchange} other {Tolvane is all about building trust - remember to give feedback to {SELLER_FIRST_NAME}}}',
  'page.inbox.message.system:exchanged.member': 'Congrats! Your Tolvane exchange is now complete!',
  'page.inbox.message.system:exchanged.seller':
    'Congrats! Your Tolvane exchange is now complete! {SENDER_ROLE, select, myself {Tolvane is all about building trust - remember to give feedback to {BUYER_FIRST_NAME}} other {{BUYER_FIRST_NAME} confirmed a successful exchange}}',
  'page.inbox.message.system:item_removed.buyer':
    'Sorry, {SENDER_FIRST_NAME} just removed this item\n- ask them if they have any more like this, or check out their other items 😊',
  'page.inbox.message.system:item_removed.member':
    'Sorry, {SENDER_FIRST_NAME} just removed this item\n- ask them if they have any more like this, or check out their other items 😊',
  'page.inbox.message.system:item_removed.seller':
    'You just removed this item\n- have an extra one like this? Add it! Or suggest to {BUYER_FIRST_NAME} to check out your other items 😊',
  'page.inbox.message.system:item_sold.buyer':
    'Sorry, someone else just bought this item\n- ask {SENDER_FIRST_NAME} if they have any more like this, or check out their other items 😊',
  'page.inbox.message.system:item_sold.member':
    'Sorry, someone else just bought this item\n- ask {SENDER_FIRST_NAME} if they have any more like this, or check out their other items 😊',
  'page.inbox.message.system:item_sold.seller':
    'You just sold this item to {ACTUAL_BUYER_NAME}\n- have an extra one like this? Add it! Or suggest to {BUYER_FIRST_NAME} to check out your other items 😊',
  'page.inbox.message.system:join_chat.buyer': '{SENDER_FIRST_NAME} added {ADDED_USER_NAME} to the chat!',
  'page.inbox.message.system:join_chat.member': '{SENDER_FIRST_NAME} added {ADDED_USER_NAME} to the chat!',
  'page.inbox.message.system:join_chat.seller': '{SENDER_FIRST_NAME} added {ADDED_USER_NAME} to the chat!',
  'page.inbox.message.system:leave_chat.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} left',
  'page.inbox.message.system:leave_chat.member':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} left',
  'page.inbox.message.system:leave_chat.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} left',
  'page.inbox.message.system:offer.buyer':
    '{SENDER_ROLE, select, myself {You offered} other {{SENDER_FIRST_NAME} offered to sell for}} {FORMATTED_PRICE} cash in person. Only pay when you meet in person for the exchange',
  'page.inbox.message.system:offer.member': '{SENDER_FIRST_NAME} offered {FORMATTED_PRICE} cash in person',
  'page.inbox.message.system:offer.seller':
    '{SENDER_ROLE, select, myself {You offered to sell for} other {{SENDER_FIRST_NAME} offered}} {FORMATTED_PRICE} cash in person. Only to be paid when you meet in person for the exchange{PAYPAL_OFFERED, select, true {. Or request a secure payment via PayPal (Learn more)} other {}}',
  'page.inbox.message.system:pay_with_paypal.buyer':
    'Congrats! You secured the deal with your payment 🎉. Now arrange to meet - your PayPal payment will only be released when you tap the ‘Tap here after successful exchange’ button at the in person meeting.',
  'page.inbox.message.system:pay_with_paypal.member':
    "Congrats! {BUYER_FIRST_NAME} accepted {SELLER_FIRST_NAME}'s {FORMATTED_PRICE} offer 🎉",
  'page.inbox.message.system:pay_with_paypal.seller':
    "Congrats! {BUYER_FIRST_NAME} accepted your {FORMATTED_PRICE} offer 🎉. They've already made a secure PayPal payment - now arrange to meet.Remember to ask the buyer to tap to confirm a successful exchange and check you've received the payment in your PayPal account whilst you're still with them in person.",
  'page.inbox.message.system:pay_with_paypal_shipping.buyer':
    "Congrats! You secured the deal with your payment 🎉. They'll notify you when it's shipped it to the address you provided PayPal: {ADDRESS}.",
  'page.inbox.message.system:pay_with_paypal_shipping.member':
    "Congrats! {BUYER_FIRST_NAME} accepted {SELLER_FIRST_NAME}'s offer 🎉",
  'page.inbox.message.system:pay_with_paypal_shipping.seller':
    "Congrats! {BUYER_FIRST_NAME} accepted your offer 🎉. To benefit from PayPal's Seller Protection, check your transaction is eligible in PayPal's Activity page, follow PayPal's guidelines, and then ship it tracked to: {ADDRESS} (Learn more)",
  'page.inbox.message.system:paypal_capture_failed.buyer':
    'PayPal was unable to process your payment - tap below to try again!',
  'page.inbox.message.system:paypal_capture_failed.seller':
    '{CAPTURE_ERROR_ISSUE, select, PAYEE_ACCOUNT_NOT_VERIFIED {PayPal was unable to process your payment - tap below to try again!} other {}}',
  'page.inbox.message.system:paypal_offer.buyer':
    "{SENDER_ROLE, select, myself {Once {SELLER_FIRST_NAME} has accepted, you'll be able to pay securely here with Paypal (see benefits below) - you never need to share your PayPal account details with {SELLER_FIRST_NAME} directly.\nYour payment will only be released when you confirm a successful exchange at the in person meeting} other {{SENDER_FIRST_NAME} offered to sell for {FORMATTED_PRICE} with a secure PayPal payment, meeting in person. If you accept, you'll be able to pay securely here with Paypal (see benefits below) - you never need to share your PayPal account details with {SELLER_FIRST_NAME} directly.\nYour payment will only be released when you confirm a successful exchange at the in person meeting}}",
  'page.inbox.message.system:paypal_offer.member':
    '{SENDER_ROLE, select, seller {{SENDER_FIRST_NAME} offered to sell} other {{SENDER_FIRST_NAME} offered}} {FORMATTED_PRICE} with a secure PayPal payment, meeting in person',
  'page.inbox.message.system:paypal_offer.seller':
    '{SENDER_ROLE, select, myself {You offered to sell for} other {{SENDER_FIRST_NAME} offered}} {FORMATTED_PRICE} with a secure PayPal payment, meeting in person',
  'page.inbox.message.system:paypal_offer_shipping.buyer':
    "{SENDER_ROLE, select, myself {You offered {FORMATTED_PRICE} with a secure PayPal payment, including shipping. Benefit from PayPal's Buyer & Fraud Protection if eligible} other {{SENDER_FIRST_NAME} offered to sell for {FORMATTED_PRICE} with a secure PayPal payment, including shipping. If you accept, you'll be able to pay securely here with Paypal and benefit from Paypal's Buyer & Fraud Protection if eligible (see more benefits below) - you never need to share your PayPal account details with {SELLER_FIRST_NAME} directly}}",
  'page.inbox.message.system:paypal_offer_shipping.member':
    '{SENDER_FIRST_NAME} offered {FORMATTED_PRICE} with a secure PayPal payment, including shipping',
  'page.inbox.message.system:paypal_offer_shipping.seller':
    "{SENDER_ROLE, select, myself {You offered to sell for} other {{SENDER_FIRST_NAME} offered}} {FORMATTED_PRICE} with a secure PayPal payment, including shipping. {SELLER_CONNECTED, select, true {They've already authorised the payment - so if you accept, you'll instantly receive money in your PayPal account.\nStay safe with PayPal Seller Protection on eligible sales - see below for additional PayPal benefits. Remember to consider shipping costs} other {Sell safely with PayPal Seller Protection on eligible sales - see below for additional PayPal benefits. Remember to consider shipping costs}}",
  'page.inbox.message.system:paypal_reject.buyer':
    '{SENDER_FIRST_NAME} rejected {FORMATTED_PRICE} offer - offer a higher price?',
  'page.inbox.message.system:paypal_reject.member': '{SENDER_FIRST_NAME} rejected {FORMATTED_PRICE} offer',
  'page.inbox.message.system:paypal_reject.seller': 'You rejected {FORMATTED_PRICE} offer',
  'page.inbox.message.system:paypal_transferred.buyer':
    "Your PayPal payment has been released to the seller. The payment has been sent to the seller's PayPal account",
  'page.inbox.message.system:paypal_transferred.member':
    "{BUYER_FIRST_NAME}'s PayPal payment has been released to the seller",
  'page.inbox.message.system:paypal_transferred.seller':
    "{BUYER_FIRST_NAME}'s PayPal payment has been released to you. Check you've received the payment in your PayPal account whilst you’re still with them in person",
  'page.inbox.message.system:pre_auto_settlement_accepted.buyer':
    "A successful exchange hasn't been confirmed yet - this deal will be cancelled if a successful exchange hasn't been confirmed soon",
  'page.inbox.message.system:pre_auto_settlement_accepted.seller':
    "A successful exchange hasn't been confirmed yet - this deal will be cancelled if a successful exchange hasn't been confirmed soon",
  'page.inbox.message.system:pre_auto_settlement_pre_accept.buyer':
    "This offer hasn't been accepted yet - it will be cancelled if it hasn't been accepted soon",
  'page.inbox.message.system:pre_auto_settlement_pre_accept.seller':
    "This offer hasn't been accepted yet - it will be cancelled if it hasn't been accepted soon",
  'page.inbox.message.system:rated.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} gave {SENDER_ROLE, select, myself {{MY_ROLE, select, seller {{BUYER_FIRST_NAME}} other {{SELLER_FIRST_NAME}}}} other {you}} a {RATING_TYPE, select, thumb {thumbs up!} other {suggestion}}',
  'page.inbox.message.system:rated.member':
    '{SENDER_FIRST_NAME} gave {SENDER_ROLE, select, seller {{BUYER_FIRST_NAME}} other {{SELLER_FIRST_NAME}}} a {RATING_TYPE, select, thumb {thumbs up!} other {suggestion}}',
  'page.inbox.message.system:rated.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} gave {SENDER_ROLE, select, myself {{MY_ROLE, select, seller {{BUYER_FIRST_NAME}} other {{SELLER_FIRST_NAME}}}} other {you}} a {RATING_TYPE, select, thumb {thumbs up!} other {suggestion}}',
  'page.inbox.message.system:reject.buyer':
    "{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} rejected {SENDER_ROLE, select, myself {{SELLER_FIRST_NAME}'s} other {your}} offer{SENDER_ROLE, select, myself {} other { - offer a higher price? 😃}}",
  'page.inbox.message.system:reject.member': '{SENDER_FIRST_NAME} rejected {FORMATTED_PRICE} offer',
  'page.inbox.message.system:reject.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} rejected {SENDER_ROLE, select, myself {their} other {your}} offer',
  'page.inbox.message.system:reject_cancel_deal.buyer':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} rejected the request of deal cancellation',
  'page.inbox.message.system:reject_cancel_deal.member':
    '{SENDER_FIRST_NAME} rejected the request of deal cancellation',
  'page.inbox.message.system:reject_cancel_deal.seller':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FIRST_NAME}}} rejected the request of deal cancellation',
  'page.inbox.message.system:reject_pick_up.buyer': '{SELLER_FIRST_NAME} rejected your pick up request',
  'page.inbox.message.system:reject_pick_up.member':
    "{SELLER_FIRST_NAME} rejected {BUYER_FIRST_NAME}'s pick up request",
  'page.inbox.message.system:reject_pick_up.seller': "You rejected {BUYER_FIRST_NAME}'s pick up request",
  'page.inbox.message.system:relist.buyer':
    "{SENDER_FIRST_NAME} has added back this item for sale - if you're still interested, make sure you agree faster this time!",
  'page.inbox.message.system:relist.member': '{SENDER_FIRST_NAME} added back this item for sale',
  'page.inbox.message.system:relist.seller':
    "You've added back this item for sale - continue chatting to people who were interested previously and share it with friends to sell it quicker!",
  'page.inbox.message.system:remove_user.buyer':
    '{SENDER_FIRST_NAME} removed {MEMBER_FULL_NAME} to the chat!',
  'page.inbox.message.system:remove_user.member':
    '{SENDER_FIRST_NAME} removed {MEMBER_FULL_NAME} to the chat!',
  'page.inbox.message.system:remove_user.seller':
    '{SENDER_FIRST_NAME} removed {MEMBER_FULL_NAME} to the chat!',
  'page.inbox.message.system:request_cancel_deal.buyer':
    '{SENDER_ROLE, select, myself {You} other {The seller}} requested to cancel this deal',
  'page.inbox.message.system:request_cancel_deal.member': '{SENDER_FIRST_NAME} requested to cancel this deal',
  'page.inbox.message.system:request_cancel_deal.seller':
    '{SENDER_ROLE, select, myself {You} other {The buyer}} requested to cancel this deal',
  'page.inbox.message.system:request_paypal.buyer':
    '{SELLER_FIRST_NAME} will accept your {FORMATTED_PRICE} in person offer if you make it as a secure PayPal payment. Your payment will only be released when you confirm a successful exchange at the in person meeting',
  'page.inbox.message.system:request_paypal.member':
    '{SENDER_FIRST_NAME} pre-approved this {FORMATTED_PRICE} offer if the buyer makes a secure PayPal payment now',
  'page.inbox.message.system:request_paypal.seller':
    "You've pre-approved this {FORMATTED_PRICE} offer if the buyer makes a secure PayPal payment now. Your money will instantly be in your PayPal account when the buyer confirms a successful exchange at the in person meeting",
  'page.inbox.message.system:request_pick_up.buyer':
    'You have sent a pick up request. Waiting for {SELLER_FIRST_NAME} to accept the pickup request',
  'page.inbox.message.system:request_pick_up.member': '{BUYER_FIRST_NAME} has sent a pick up request',
  'page.inbox.message.system:request_pick_up.seller':
    '{BUYER_FIRST_NAME} has sent a pick up request. Waiting for you to accept the pickup request',
  'page.inbox.message.system:seller_exchanged_in_person.buyer':
    '{BUYER_CONFIRM_EXCHANGED, select, true {Congrats! Your Tolvane exchange is now complete! {SELLER_FIRST_NAME} confirmed a successful exchange} other {{SELLER_FIRST_NAME} marked this exchange as successful - tap below to confirm?}}',
  'page.inbox.message.system:seller_exchanged_in_person.seller':
    "{BUYER_CONFIRM_EXCHANGED, select, true {Congrats! Your Tolvane exchange is now complete!} other {You marked this exchange as successful! 🎉}} Remember to ask the buyer to tap to confirm a successful exchange as well and check you've received the payment in your PayPal account whilst you're still with them in person.\nTolvane is about building trust - remember to give feedback to {BUYER_FIRST_NAME}",
  'page.inbox.message.system:seller_pay_with_paypal.buyer':
    'Congrats! You secured the deal with your payment 🎉. Now arrange to meet - your PayPal payment will only be released when you tap the ‘Tap here after successful exchange’ button at the in person meeting.',
  'page.inbox.message.system:seller_pay_with_paypal.member':
    "{SELLER_FIRST_NAME} accepted {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} offer 🎉",
  'page.inbox.message.system:seller_pay_with_paypal.seller':
    "Congrats! You accepted {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} offer 🎉. They've already made a secure PayPal payment - now arrange to meet. Remember to ask the buyer to tap to confirm a successful exchange and check you've received the payment in your PayPal account whilst you're still with them in person.",
  'page.inbox.message.system:seller_pay_with_paypal_shipping.buyer':
    'Congrats! You secured the deal with your payment',
  'page.inbox.message.system:seller_pay_with_paypal_shipping.member':
    'Congrats! {BUYER_FIRST_NAME} made their Paypal payment - the deal is confirmed!',
  'page.inbox.message.system:seller_pay_with_paypal_shipping.seller':
    'Congrats! {BUYER_FIRST_NAME} made their Paypal payment - the deal is confirmed!',
  'page.inbox.message.system:seller_shipped.buyer':
    "{SELLER_FIRST_NAME} marked the item as shipped. You can keep up to date with the delivery status, if {SELLER_FIRST_NAME} has provided a tracking number on PayPal. Remember to tap below after received - that way you'll be able to give feedback and build trust! 👍",
  'page.inbox.message.system:seller_shipped.member': '{SELLER_FIRST_NAME} marked the item as shipped',
  'page.inbox.message.system:seller_shipped.seller':
    'Item marked as shipped!. To make sure you qualify for PayPal Seller Protection, add the shipping tracking number to the transaction on PayPal - this will also reassure {BUYER_FIRST_NAME} and let them keep up to date with the shipping status. Tolvane is about building trust - remember to give feedback to {BUYER_FIRST_NAME}',
  'page.inbox.message.system:snoozed_reminder.buyer':
    '{SENDER_ROLE, select, myself {} other {{SENDER_FIRST_NAME} just received a reminder about your message}}',
  'page.inbox.message.system:snoozed_reminder.seller':
    '{SENDER_ROLE, select, myself {} other {{SENDER_FIRST_NAME} just received a reminder about your message}}',
  'page.inbox.message.system:thanks_using_tolvane.buyer':
    '{SENDER_ROLE, select, myself {Thank you for using Tolvane!} other {}}',
  'page.inbox.message.system:thanks_using_tolvane.seller':
    '{SENDER_ROLE, select, myself {Thank you for using Tolvane!} other {}}',
  'page.inbox.message.system:update_offer.buyer':
    '{SENDER_ROLE, select, myself {You updated your offer to {FORMATTED_PRICE} cash in person} other {{SELLER_FIRST_NAME} updated their offer to {FORMATTED_PRICE} cash in person}}',
  'page.inbox.message.system:update_offer.member':
    '{SENDER_FIRST_NAME} updated their offer to {FORMATTED_PRICE} cash in person',
  'page.inbox.message.system:update_offer.seller':
    '{SENDER_ROLE, select, myself {You updated your offer to {FORMATTED_PRICE} cash in person} other {{BUYER_FIRST_NAME} updated their offer to {FORMATTED_PRICE} cash in person}}',
  'page.inbox.message.system:update_paypal_offer.buyer':
    '{SENDER_ROLE, select, myself {You updated your} other {{SENDER_FIRST_NAME} updated their}} offer to {FORMATTED_PRICE}',
  'page.inbox.message.system:update_paypal_offer.member':
    '{SENDER_FIRST_NAME} updated their offer to {FORMATTED_PRICE}',
  'page.inbox.message.system:update_paypal_offer.seller':
    '{SENDER_ROLE, select, myself {You updated your} other {{SENDER_FIRST_NAME} updated their}} offer to {FORMATTED_PRICE}',
}
