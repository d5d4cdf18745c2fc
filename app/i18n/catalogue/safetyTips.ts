/** The tips pages are built from these keys alone: sections and their bullets are numbered from 0. */
export const safetyTips = {
  'page.tips_on_in_person_exchanges.section_0.content_0':
    "Take your time to look the item over and try it out before you pay or confirm the exchange. If it isn't as described, it's fine to walk away.",
  'page.tips_on_in_person_exchanges.section_0.title': 'Check the item when you meet',
  'page.tips_on_in_person_exchanges.section_1.content_0':
    'Choose somewhere bright and busy, like a café or a station, and meet in daylight if you can.',
  'page.tips_on_in_person_exchanges.section_1.content_1':
    "If an item has to be collected from a home, bring someone along and tell a friend where you're going.",
  'page.tips_on_in_person_exchanges.section_1.content_2':
    'You can add a friend or family member to any chat to keep track of the arrangements, chip in with answers, sense-check the transaction and help coordinate or do the exchange - just tap the [add person in chat icon] button in any chat.',
  'page.tips_on_in_person_exchanges.section_1.title': 'Meet in well-lit public places',
  'page.tips_on_in_person_exchanges.section_2.content_0':
    'Choose PayPal when you make your offer - your payment is only released once you confirm a successful exchange.',
  'page.tips_on_in_person_exchanges.section_2.content_1':
    'For something expensive, like a car, ask for a certified cheque and check it with the bank before handing anything over.',
  'page.tips_on_in_person_exchanges.section_2.title': "Don't carry large sums of cash",
  'page.tips_on_in_person_exchanges.title': 'Tips on In-Person Exchanges',
  'page.tips_on_payments.section_0.content_0':
    "Paying with PayPal inside Tolvane gives you PayPal's Buyer & Seller Protection where eligible",
  'page.tips_on_payments.section_0.content_0.learn_more': ' ([Learn more]({paypalSafetyUrl}))',
  'page.tips_on_payments.section_0.content_1':
    'You never need to leave Tolvane to pay - just use the offer buttons in the chat.',
  'page.tips_on_payments.section_0.content_2':
    'When you meet in person, the payment is only released once the buyer confirms a successful exchange.',
  'page.tips_on_payments.section_0.title': "Only pay through Tolvane's PayPal integration",
  'page.tips_on_payments.section_1.content_0':
    "Never pay by bank transfer or another money-transfer service - you're unlikely to get your money back if something goes wrong.",
  'page.tips_on_payments.section_1.content_1': "Don't make a down payment to hold an item you haven't seen.",
  'page.tips_on_payments.section_1.content_2':
    "If someone shares their PayPal email or asks for yours, they're attempting an insecure transaction - please flag them.",
  'page.tips_on_payments.section_1.title': 'Payments outside Tolvane are insecure',
  'page.tips_on_payments.section_2.content_0':
    'Nobody needs your bank details, card number or passwords to buy from you or sell to you.',
  'page.tips_on_payments.section_2.content_1':
    'Tolvane will never ask you for them in a chat, an email or a text.',
  'page.tips_on_payments.section_2.title': 'Keep your bank details confidential',
  'page.tips_on_payments.section_3.content_0':
    'Emails and screenshots can be faked. Before you ship an item or part with it for good, check the payment in your own PayPal account.',
  'page.tips_on_payments.section_3.content_1':
    "While you're there, check that the transaction is eligible for Seller Protection",
  'page.tips_on_payments.section_3.content_1.learn_more': ' ([Learn more]({paypalSafetyUrl}))',
  'page.tips_on_payments.section_3.title': 'Log in to PayPal to confirm a payment',
  'page.tips_on_payments.section_4.content_0':
    'Agree the shipping cost in the chat and include it in the offer.',
  'page.tips_on_payments.section_4.content_1': 'Only ship to the address shown on the PayPal transaction.',
  'page.tips_on_payments.section_4.content_2':
    'Add the tracking number to the transaction on PayPal, so the buyer can follow the delivery.',
  'page.tips_on_payments.section_4.content_3':
    "Keep your proof of postage and delivery - you'll need it for Seller Protection.",
  'page.tips_on_payments.section_4.title': 'Use tracked shipping',
  'page.tips_on_payments.title': 'Tips on Payments & Shipping',
  'page.tips_on_trust_safety.section_0.content_0':
    'Tolvane is a community built on trust, and we all help to keep it that way.',
  'page.tips_on_trust_safety.section_0.content_1':
    'These simple habits will help you buy and sell with confidence.',
  'page.tips_on_trust_safety.section_1.content_0':
    "Tap someone's name to see their shop, what they've verified and any followers you have in common.",
  'page.tips_on_trust_safety.section_1.content_1':
    'Read the feedback from people who have already bought from them or sold to them.',
  'page.tips_on_trust_safety.section_1.title': 'Check their profile and feedback',
  'page.tips_on_trust_safety.section_2.content_0':
    "Ask about the item's condition and history, and for more photos if you need them.",
  'page.tips_on_trust_safety.section_2.content_1':
    "Keep the conversation in Tolvane, so there's a record of what you agreed.",
  'page.tips_on_trust_safety.section_2.content_2':
    'You never need to share your phone number or email address to make a deal.',
  'page.tips_on_trust_safety.section_2.content_3':
    'You can add a friend or family member to any chat to keep track of the arrangements, chip in with answers, sense-check the transaction and help coordinate or do the exchange - just tap the [add person in chat icon] button in any chat.',
  'page.tips_on_trust_safety.section_2.title': 'Ask questions and keep chatting in Tolvane',
  'page.tips_on_trust_safety.section_3.content_0': 'If a deal looks too good to be true, it probably is.',
  'page.tips_on_trust_safety.section_3.content_1':
    'Be wary of anyone who rushes you, or offers more than you asked for.',
  'page.tips_on_trust_safety.section_3.content_2': 'Trust your instincts - you can always say no.',
  'page.tips_on_trust_safety.section_3.title': 'Use common sense',
  'page.tips_on_trust_safety.section_4.content_0':
    "Benefit from PayPal's Buyer & Seller Protection where eligible",
  'page.tips_on_trust_safety.section_4.content_0.learn_more': ' ([Learn more]({paypalSafetyUrl}))',
  'page.tips_on_trust_safety.section_4.content_1':
    'Use the offer buttons in the chat - you never need to share your PayPal details with anyone.',
  'page.tips_on_trust_safety.section_4.content_2':
    'Never send money by bank transfer or another money-transfer service.',
  'page.tips_on_trust_safety.section_4.title': "Pay through Tolvane's PayPal integration",
  'page.tips_on_trust_safety.section_5.content_0':
    'Give feedback after every exchange - it helps the next person decide.',
  'page.tips_on_trust_safety.section_5.content_1':
    'Ask for feedback in return, and pin the best of it to your profile.',
  'page.tips_on_trust_safety.section_5.content_2':
    "Adding your Tolvane Team to your listings builds trust and sells faster, because its members socially verify the listing. Every chat includes all of them, so they can sense-check, chip in and help coordinate or do an exchange. It's also a great way to help a less technical family member. Just add your team at the bottom of your listing.",
  'page.tips_on_trust_safety.section_5.title': 'Build trust with feedback and a team',
  'page.tips_on_trust_safety.section_6.content_0':
    "If a listing or a person doesn't seem right, flag them straight away from the menu of the listing, chat or profile. It protects the whole community.",
  'page.tips_on_trust_safety.section_6.title': 'Flag issues promptly',
  'page.tips_on_trust_safety.title': 'Tips on Trust & Safety',
}
