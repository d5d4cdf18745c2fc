/**
 * Holds the chat texts for the steps of a deal, from pickup request to cancellation, shipment and
 * confirmed exchange. In a key's ending, the role before `_sees_` is the reader:
 * `cancel_deal.buyer_sees_buyer` says "You cancelled this deal", while `seller_sees_buyer` names
 * the buyer. Some events have one `.label` for all readers, others one per view, so code that
 * builds keys must handle both shapes. In-person confirmations also depend on the other side: with
 * OWNER_CONFIRM_EXCHANGED `true`, the seller reads that the exchange is complete; otherwise they
 * are asked to confirm, and the accompanying body is empty.
 */
export const chatExchanges = {
  'page.chat.system_message.system:accept_cancel_deal.buyer_sees_buyer': 'You accepted cancel this deal',
  'page.chat.system_message.system:accept_cancel_deal.buyer_sees_seller':
    '{SELLER_FIRST_NAME} agreed to cancel this deal',
  'page.chat.system_message.system:accept_cancel_deal.label': 'Agreed to cancel this deal',
  'page.chat.system_message.system:accept_cancel_deal.member_sees_buyer':
    '{BUYER_FIRST_NAME} agreed to cancel this deal',
  'page.chat.system_message.system:accept_cancel_deal.member_sees_seller':
    '{SELLER_FIRST_NAME} agreed to cancel this deal',
  'page.chat.system_message.system:accept_cancel_deal.seller_sees_buyer':
    '{BUYER_FIRST_NAME} agreed to cancel this deal',
  'page.chat.system_message.system:accept_cancel_deal.seller_sees_seller': 'You agreed to cancel this deal',
  'page.chat.system_message.system:accept_pick_up.buyer_sees_seller':
    '{SELLER_FIRST_NAME} has accepted the pickup request - now arrange to meet and exchange 🏃',
  'page.chat.system_message.system:accept_pick_up.label': 'Deal',
  'page.chat.system_message.system:accept_pick_up.member_sees_seller':
    '{SELLER_FIRST_NAME} has accepted the pickup request',
  'page.chat.system_message.system:accept_pick_up.seller_sees_seller':
    'You have accepted the pickup request - now arrange to meet and exchange 🏃',
  'page.chat.system_message.system:auto_settlement.buyer_sees_seller':
    "As a successful exchange hasn't been confirmed yet, this deal has been cancelled - if you still want this deal to happen, make a new offer!",
  'page.chat.system_message.system:auto_settlement.label': 'Deal cancelled',
  'page.chat.system_message.system:auto_settlement.member_sees_seller':
    "As a successful exchange hasn't been confirmed yet, this deal has been cancelled - if you still want this deal to happen, make a new offer!",
  'page.chat.system_message.system:auto_settlement.seller_sees_seller':
    "As a successful exchange hasn't been confirmed yet, this deal has been cancelled - if you still want this deal to happen, make a new offer!",
  'page.chat.system_message.system:auto_settlement_shipment.buyer_sees_seller':
    "As the offer hasn't been accepted in 14 days, it's been cancelled - if you're still interested, make a new offer!",
  'page.chat.system_message.system:auto_settlement_shipment.label': 'Deal cancelled',
  'page.chat.system_message.system:auto_settlement_shipment.member_sees_seller':
    "As the offer hasn't been accepted in 14 days, it's been cancelled - if you're still interested, make a new offer!",
  'page.chat.system_message.system:auto_settlement_shipment.seller_sees_seller':
    "As the offer hasn't been accepted in 14 days, it's been cancelled - if you're still interested, make a new offer!",
  'page.chat.system_message.system:buyer_exchanged_in_person.buyer_sees_buyer':
    'Tolvane is about building trust - remember to give feedback to {SELLER_FIRST_NAME}',
  'page.chat.system_message.system:buyer_exchanged_in_person.label.buyer_sees_buyer':
    '{OWNER_CONFIRM_EXCHANGED, select, true {Congrats! Your Tolvane exchange is now complete!} other {You marked this exchange as successful! 🎉}}',
  'page.chat.system_message.system:buyer_exchanged_in_person.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} marked this exchange as successful! 🎉',
  'page.chat.system_message.system:buyer_exchanged_in_person.label.seller_sees_buyer':
    '{OWNER_CONFIRM_EXCHANGED, select, true {Congrats! Your Tolvane exchange is now complete!} other {{BUYER_FIRST_NAME} marked this exchange as successful - tap below to confirm?}}',
  'page.chat.system_message.system:buyer_exchanged_in_person.seller_sees_buyer':
    '{OWNER_CONFIRM_EXCHANGED, select, true {{BUYER_FIRST_NAME} confirmed a successful exchange} other {}}',
  'page.chat.system_message.system:buyer_received.buyer_sees_buyer':
    'Tolvane is all about building trust - remember to give feedback to {SELLER_FIRST_NAME}',
  'page.chat.system_message.system:buyer_received.label.buyer_sees_buyer':
    'Congrats! You confirmed receiving the shipment!',
  'page.chat.system_message.system:buyer_received.label.member_sees_buyer':
    'Congrats! {BUYER_FIRST_NAME} confirmed receiving the shipment!',
  'page.chat.system_message.system:buyer_received.label.seller_sees_buyer':
    'Congrats! {BUYER_FIRST_NAME} received your shipment!',
  'page.chat.system_message.system:cancel_deal.buyer_sees_buyer': 'You cancelled this deal',
  'page.chat.system_message.system:cancel_deal.buyer_sees_seller': '{SELLER_FIRST_NAME} cancelled this deal',
  'page.chat.system_message.system:cancel_deal.label': 'Deal cancelled',
  'page.chat.system_message.system:cancel_deal.member_sees_buyer': '{BUYER_FIRST_NAME} cancelled this deal',
  'page.chat.system_message.system:cancel_deal.member_sees_seller': '{SELLER_FIRST_NAME} cancelled this deal',
  'page.chat.system_message.system:cancel_deal.seller_sees_buyer': '{BUYER_FIRST_NAME} cancelled this deal',
  'page.chat.system_message.system:cancel_deal.seller_sees_seller': 'You cancelled this deal',
  'page.chat.system_message.system:cancel_exchange.buyer_sees_buyer': 'You didn’t confirm exchange',
  'page.chat.system_message.system:cancel_exchange.buyer_sees_seller':
    '{SELLER_FIRST_NAME} didn’t confirm exchange',
  'page.chat.system_message.system:cancel_exchange.label': 'Not exchanged yet',
  'page.chat.system_message.system:cancel_exchange.member_sees_buyer':
    '{BUYER_FIRST_NAME} didn’t confirm exchange',
  'page.chat.system_message.system:cancel_exchange.member_sees_seller':
    '{SELLER_FIRST_NAME} didn’t confirm exchange',
  'page.chat.system_message.system:cancel_exchange.seller_sees_buyer':
    '{BUYER_FIRST_NAME} didn’t confirm exchange',
  'page.chat.system_message.system:cancel_exchange.seller_sees_seller': 'You didn’t confirm exchange',
  'page.chat.system_message.system:cancel_pick_up.buyer_sees_buyer':
    'This request has been canceled. If you regret it, you can still send again',
  'page.chat.system_message.system:cancel_pick_up.label': 'Request canceled',
  'page.chat.system_message.system:cancel_pick_up.member_sees_buyer': 'This request has been canceled.',
  'page.chat.system_message.system:cancel_pick_up.seller_sees_buyer': 'This request has been canceled.',
  'page.chat.system_message.system:confirm_exchange.buyer_sees_buyer':
    'Tolvane is about building trust - remember to give feedback to {SELLER_FIRST_NAME}',
  'page.chat.system_message.system:confirm_exchange.label.buyer_sees_buyer':
    'You marked this exchange as successful! 🎉',
  'page.chat.system_message.system:confirm_exchange.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} marked this exchange as successful - tap below to confirm?',
  'page.chat.system_message.system:confirm_exchange.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} marked this exchange as successful! 🎉',
  'page.chat.system_message.system:confirm_exchange.label.member_sees_seller':
    '{SELLER_FIRST_NAME} marked this exchange as successful! 🎉',
  'page.chat.system_message.system:confirm_exchange.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} marked this exchange as successful - tap below to confirm?',
  'page.chat.system_message.system:confirm_exchange.label.seller_sees_seller':
    'You marked this exchange as successful! 🎉',
  'page.chat.system_message.system:confirm_exchange.seller_sees_seller':
    'Tolvane is about building trust - remember to give feedback to {BUYER_FIRST_NAME}',
  'page.chat.system_message.system:exchanged.buyer_sees_buyer':
    'Tolvane is all about building trust - remember to give feedback to {SELLER_FIRST_NAME}',
  'page.chat.system_message.system:exchanged.buyer_sees_seller':
    '{SELLER_FIRST_NAME} confirmed a successful exchange',
  'page.chat.system_message.system:exchanged.label.buyer_sees_buyer':
    'Congrats! Your Tolvane exchange is now complete!',
  'page.chat.system_message.system:exchanged.label.buyer_sees_seller':
    'Congrats! Your Tolvane exchange is now complete!',
  'page.chat.system_message.system:exchanged.label.member_sees_buyer':
    'Congrats! Their Tolvane exchange is now complete!',
  'page.chat.system_message.system:exchanged.label.member_sees_seller':
    'Congrats! Their Tolvane exchange is now complete!',
  'page.chat.system_message.system:exchanged.label.seller_sees_buyer':
    'Congrats! Your Tolvane exchange is now complete!',
  'page.chat.system_message.system:exchanged.label.seller_sees_seller':
    'Congrats! Your Tolvane exchange is now complete!',
  'page.chat.system_message.system:exchanged.member_sees_buyer':
    '{BUYER_FIRST_NAME} confirmed a successful exchange',
  'page.chat.system_message.system:exchanged.member_sees_seller':
    '{SELLER_FIRST_NAME} confirmed a successful exchange',
  'page.chat.system_message.system:exchanged.seller_sees_buyer':
    '{BUYER_FIRST_NAME} confirmed a successful exchange',
  'page.chat.system_message.system:exchanged.seller_sees_seller':
    'Tolvane is all about building trust - remember to give feedback to {BUYER_FIRST_NAME}',
  'page.chat.system_message.system:pre_auto_settlement_accepted.label':
    "A successful exchange hasn't been confirmed yet - this deal will be cancelled if a successful exchange hasn't been confirmed soon",
  'page.chat.system_message.system:pre_auto_settlement_pre_accept.label':
    "This offer hasn't been accepted yet - it will be cancelled if it hasn't been accepted soon",
  'page.chat.system_message.system:reject_cancel_deal.buyer_sees_buyer':
    'You rejected the request of deal cancellation',
  'page.chat.system_message.system:reject_cancel_deal.buyer_sees_seller':
    '{SELLER_FIRST_NAME} rejected the request of deal cancellation',
  'page.chat.system_message.system:reject_cancel_deal.label': 'Rejected cancel deal',
  'page.chat.system_message.system:reject_cancel_deal.member_sees_buyer':
    '{BUYER_FIRST_NAME} rejected the request of deal cancellation',
  'page.chat.system_message.system:reject_cancel_deal.member_sees_seller':
    '{SELLER_FIRST_NAME} rejected the request of deal cancellation',
  'page.chat.system_message.system:reject_cancel_deal.seller_sees_buyer':
    '{BUYER_FIRST_NAME} rejected the request of deal cancellation',
  'page.chat.system_message.system:reject_cancel_deal.seller_sees_seller':
    'You rejected the request of deal cancellation',
  'page.chat.system_message.system:reject_pick_up.buyer_sees_seller':
    '{SELLER_FIRST_NAME} rejected your pick up request',
  'page.chat.system_message.system:reject_pick_up.label': 'Request rejected',
  'page.chat.system_message.system:reject_pick_up.member_sees_seller':
    "{SELLER_FIRST_NAME} rejected {BUYER_FIRST_NAME}'s pick up request",
  'page.chat.system_message.system:reject_pick_up.seller_sees_seller':
    "You rejected {BUYER_FIRST_NAME}'s pick up request",
  'page.chat.system_message.system:request_cancel_deal.buyer_sees_buyer': 'You requested to cancel this deal',
  'page.chat.system_message.system:request_cancel_deal.buyer_sees_seller':
    'The seller requested to cancel this deal',
  'page.chat.system_message.system:request_cancel_deal.label': 'Request to cancel this deal',
  'page.chat.system_message.system:request_cancel_deal.member_sees_buyer':
    'The buyer requested to cancel this deal',
  'page.chat.system_message.system:request_cancel_deal.member_sees_seller':
    'The seller requested to cancel this deal',
  'page.chat.system_message.system:request_cancel_deal.seller_sees_buyer':
    'The buyer requested to cancel this deal',
  'page.chat.system_message.system:request_cancel_deal.seller_sees_seller':
    'You requested to cancel this deal',
  'page.chat.system_message.system:request_pick_up.buyer_sees_buyer':
    'Waiting for {SELLER_FIRST_NAME} to accept the pickup request',
  'page.chat.system_message.system:request_pick_up.label.buyer_sees_buyer': 'You have sent a pick up request',
  'page.chat.system_message.system:request_pick_up.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} has sent a pick up request',
  'page.chat.system_message.system:request_pick_up.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} has sent a pick up request',
  'page.chat.system_message.system:request_pick_up.member_sees_buyer':
    'Waiting for {SELLER_FIRST_NAME} to accept the pickup request',
  'page.chat.system_message.system:request_pick_up.seller_sees_buyer':
    'Waiting for you to accept the pickup request',
  'page.chat.system_message.system:seller_exchanged_in_person.buyer_sees_seller':
    '{BUYER_CONFIRM_EXCHANGED, select, true {{SELLER_FIRST_NAME} confirmed a successful exchange} other {}}',
  'page.chat.system_message.system:seller_exchanged_in_person.label.buyer_sees_seller':
    '{BUYER_CONFIRM_EXCHANGED, select, true {Congrats! Your Tolvane exchange is now complete!} other {{SELLER_FIRST_NAME} marked this exchange as successful - tap below to confirm?}}',
  'page.chat.system_message.system:seller_exchanged_in_person.label.member_sees_seller':
    '{SELLER_FIRST_NAME} marked this exchange as successful! 🎉',
  'page.chat.system_message.system:seller_exchanged_in_person.label.seller_sees_seller':
    '{BUYER_CONFIRM_EXCHANGED, select, true {Congrats! Your Tolvane exchange is now complete!} other {You marked this exchange as successful! 🎉}}',
  'page.chat.system_message.system:seller_exchanged_in_person.seller_sees_seller':
    "Remember to ask the buyer to tap to confirm a successful exchange as well and check you've received the payment in your PayPal account whilst you're still with them in person.\nTolvane is about building trust - remember to give feedback to {BUYER_FIRST_NAME}",
  'page.chat.system_message.system:seller_shipped.buyer_sees_seller':
    "You can keep up to date with the delivery status, if {SELLER_FIRST_NAME} has provided a tracking number on PayPal.\nRemember to tap below after received - that way you'll be able to give feedback and build trust! 👍",
  'page.chat.system_message.system:seller_shipped.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} marked the item as shipped',
  'page.chat.system_message.system:seller_shipped.label.member_sees_seller':
    '{SELLER_FIRST_NAME} marked the item as shipped',
  'page.chat.system_message.system:seller_shipped.label.seller_sees_seller': 'Item marked as shipped!',
  'page.chat.system_message.system:seller_shipped.seller_sees_seller':
    'To make sure you qualify for PayPal Seller Protection, add the shipping tracking number to the transaction on PayPal - this will also reassure {BUYER_FIRST_NAME} and let them keep up to date with the shipping status.\nTolvane is about building trust - remember to give feedback to {BUYER_FIRST_NAME}',
}
