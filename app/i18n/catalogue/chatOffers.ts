/** Keys end in `<viewer>_sees_<sender>`; a pair of roles without an entry is shown nothing. */
export const chatOffers = {
  'page.chat.system_message.system:accept.buyer_sees_buyer':
    'Now arrange to meet - only pay the cash when you meet in person for the exchange\nRemember to tap below after successful exchange - that way you’ll be able to give feedback and build trust! 👍',
  'page.chat.system_message.system:accept.buyer_sees_seller':
    'Now arrange to meet - only pay the cash when you meet in person for the exchange\nRemember to tap below after successful exchange - that way you’ll be able to give feedback and build trust! 👍',
  'page.chat.system_message.system:accept.label.buyer_sees_buyer':
    "Congrats! You accepted {SELLER_FIRST_NAME}'s {FORMATTED_PRICE} cash in person offer 🎉",
  'page.chat.system_message.system:accept.label.buyer_sees_seller':
    'Congrats! {SELLER_FIRST_NAME} accepted your {FORMATTED_PRICE} cash in person offer 🎉',
  'page.chat.system_message.system:accept.label.member_sees_buyer':
    "Congrats! {BUYER_FIRST_NAME} accepted {SELLER_FIRST_NAME}'s {FORMATTED_PRICE} cash in person offer 🎉",
  'page.chat.system_message.system:accept.label.member_sees_seller':
    "Congrats! {SELLER_FIRST_NAME} accepted {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} cash in person offer 🎉",
  'page.chat.system_message.system:accept.label.seller_sees_buyer':
    'Congrats! {BUYER_FIRST_NAME} accepted your {FORMATTED_PRICE} cash in person offer 🎉',
  'page.chat.system_message.system:accept.label.seller_sees_seller':
    "Congrats! You accepted {BUYER_FIRST_NAME}'s {FORMATTED_PRICE} cash in person offer 🎉",
  'page.chat.system_message.system:accept.seller_sees_buyer':
    "Now arrange to meet - {BUYER_FIRST_NAME} to give you the cash when you meet in person for the exchange\nRemember to tap below after successful exchange - that way you'll be able to give feedback and build trust! 👍",
  'page.chat.system_message.system:accept.seller_sees_seller':
    "Now arrange to meet - {BUYER_FIRST_NAME} to give you the cash when you meet in person for the exchange\nRemember to tap below after successful exchange - that way you'll be able to give feedback and build trust! 👍",
  'page.chat.system_message.system:cancel_offer.buyer_sees_buyer':
    'You cancelled your {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer - maybe offer {SELLER_FIRST_NAME} another price? 😃',
  'page.chat.system_message.system:cancel_offer.buyer_sees_seller':
    '{SELLER_FULL_NAME} cancelled their {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer - maybe make them an offer? 😃',
  'page.chat.system_message.system:cancel_offer.label': 'Offer cancelled',
  'page.chat.system_message.system:cancel_offer.member_sees_buyer':
    '{BUYER_FULL_NAME} cancelled their {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer',
  'page.chat.system_message.system:cancel_offer.member_sees_seller':
    '{SELLER_FULL_NAME} cancelled their {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer',
  'page.chat.system_message.system:cancel_offer.seller_sees_buyer':
    '{BUYER_FULL_NAME} cancelled their {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer - maybe make them an offer? 😃',
  'page.chat.system_message.system:cancel_offer.seller_sees_seller':
    'You cancelled your {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer - maybe offer {BUYER_FIRST_NAME} another price? 😃',
  'page.chat.system_message.system:deal.buyer_sees_buyer':
    'Congrats! 🎉🎉🎉!\n{PRICE, select, 0 {You agreed to take it for free} job {You got the job} other {You made a quick deal for {FORMATTED_PRICE}}}\n- now arrange to meet and exchange 🏃',
  'page.chat.system_message.system:deal.buyer_sees_seller':
    'Congrats! 🎉🎉🎉!\n{PRICE, select, 0 {You agreed to take it for free} job {You got the job} other {You agreed to buy for {FORMATTED_PRICE}}}\n- now arrange to meet and exchange 🏃',
  'page.chat.system_message.system:deal.label': 'Deal 🎉🎉🎉',
  'page.chat.system_message.system:deal.member_sees_buyer':
    'Congrats! 🎉🎉🎉!\n{PRICE, select, 0 {{BUYER_FIRST_NAME} agreed to take it for free} job {{BUYER_FIRST_NAME} got the job} other {{BUYER_FIRST_NAME} agreed to buy for {FORMATTED_PRICE}}}',
  'page.chat.system_message.system:deal.member_sees_seller':
    'Congrats! 🎉🎉🎉!\n{PRICE, select, 0 {{SELLER_FIRST_NAME} agreed to take it for free} job {{BUYER_FIRST_NAME} got the job} other {{SELLER_FIRST_NAME} made {FORMATTED_PRICE}}}',
  'page.chat.system_message.system:deal.seller_sees_buyer':
    "Congrats! 🎉🎉🎉!\n{PRICE, select, 0 {{BUYER_FIRST_NAME} agreed to take it for free} job {{BUYER_FIRST_NAME} got the job} other {You've made {FORMATTED_PRICE}}}\n- now arrange to meet and exchange 🏃",
  'page.chat.system_message.system:deal.seller_sees_seller':
    "Congrats! 🎉🎉🎉!\n{PRICE, select, 0 {{BUYER_FIRST_NAME} agreed to take it for free} job {{BUYER_FIRST_NAME} got the job} other {You've made {FORMATTED_PRICE}}}\n- now arrange to meet and exchange 🏃",
  'page.chat.system_message.system:offer.buyer_sees_buyer':
    'Only pay when you meet in person for the exchange',
  'page.chat.system_message.system:offer.buyer_sees_seller':
    'Only pay when you meet in person for the exchange',
  'page.chat.system_message.system:offer.label.buyer_sees_buyer':
    'You offered {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:offer.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} offered to sell for {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:offer.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} offered {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:offer.label.member_sees_seller':
    '{SELLER_FIRST_NAME} offered {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:offer.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} offered {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:offer.label.seller_sees_seller':
    'You offered to sell for {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:offer.seller_sees_buyer':
    'Only to be paid when you meet in person for the exchange{PAYPAL_OFFERED, select, true {. Or request a secure payment via PayPal ([Learn more]({PAYPAL_SETTINGS_IN_APP_LINK}))} other {}}',
  'page.chat.system_message.system:offer.seller_sees_seller':
    'Only to be paid when you meet in person for the exchange{PAYPAL_OFFERED, select, true {. Or request a secure payment via PayPal ([Learn more]({PAYPAL_SETTINGS_IN_APP_LINK}))} other {}}',
  'page.chat.system_message.system:reject.buyer_sees_buyer':
    'You rejected this {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer - maybe offer {SELLER_FIRST_NAME} another price? 😃',
  'page.chat.system_message.system:reject.buyer_sees_seller':
    '{SELLER_FIRST_NAME} rejected your offer - offer a higher price? 😃',
  'page.chat.system_message.system:reject.label': 'Offer rejected',
  'page.chat.system_message.system:reject.member_sees_buyer':
    '{BUYER_FIRST_NAME} rejected this {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer',
  'page.chat.system_message.system:reject.member_sees_seller':
    "{SELLER_FIRST_NAME} rejected {BUYER_FIRST_NAME}'s offer",
  'page.chat.system_message.system:reject.seller_sees_buyer':
    '{BUYER_FIRST_NAME} rejected your {PRICE, select, 0 {} other {{FORMATTED_PRICE}}} offer - maybe offer another price? 😃',
  'page.chat.system_message.system:reject.seller_sees_seller': 'You rejected their offer',
  'page.chat.system_message.system:update_offer.buyer_sees_buyer':
    'Only pay when you meet in person for the exchange',
  'page.chat.system_message.system:update_offer.buyer_sees_seller':
    'Only pay when you meet in person for the exchange',
  'page.chat.system_message.system:update_offer.label.buyer_sees_buyer':
    'You updated your offer to {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:update_offer.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} updated their offer to {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:update_offer.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} updated their offer to {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:update_offer.label.member_sees_seller':
    '{SELLER_FIRST_NAME} updated their offer to {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:update_offer.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} updated their offer to {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:update_offer.label.seller_sees_seller':
    'You updated your offer to {FORMATTED_PRICE} cash in person',
  'page.chat.system_message.system:update_offer.seller_sees_buyer':
    'Only to be paid when you meet in person for the exchange.',
  'page.chat.system_message.system:update_offer.seller_sees_seller':
    'Only to be paid when you meet in person for the exchange',
}
