const LATER_OFFERS = new Map([
  ['system:offer', 'system:update_offer'],
  ['system:paypal_offer', 'system:update_paypal_offer'],
])

/** The type under which a message is worded: every offer of a side but its first reads as an update. */
export const asLaterOffer = (type: string, offerCount = 1): string =>
  (offerCount > 1 && LATER_OFFERS.get(type)) || type
