import {
  STATUS_BUYER_EXCHANGED,
  STATUS_SELLER_EXCHANGED,
  STATUS_SOLD,
} from '../../contract/listings/listingRecords'
import type { Deal, Side } from './Deal'
import { revealWaitingRatings } from './ratings'

const MARKS = {
  buyer: { bit: STATUS_BUYER_EXCHANGED, date: 'buyer_exchanged_at' },
  owner: { bit: STATUS_SELLER_EXCHANGED, date: 'seller_exchanged_at' },
} as const

/** Notes the hand-over in the listing too: its owner's page reads it there, not in the chat. */
export async function markListing(deal: Deal, side: Side) {
  const { bit, date } = MARKS[side]
  if (deal.hasListing && !deal.listing[date])
    await deal.changeListing({ product_status: deal.listing.product_status | bit, [date]: deal.now })
}

export async function confirm(deal: Deal, side: Side) {
  deal.set({ [`${side}_confirm_exchanged`]: true })
  await markListing(deal, side)
  if (deal.isHandedOver) await revealWaitingRatings(deal)
}

/** A PayPal deal sets both flags at once, at its end. */
export async function confirmForBoth(deal: Deal) {
  deal.set({ state: 'both_confirm_exchanged' })
  await confirm(deal, 'buyer')
  await confirm(deal, 'owner')
}

export async function withdrawConfirmations(deal: Deal) {
  deal.set({ buyer_confirm_exchanged: false, owner_confirm_exchanged: false })
  if (deal.hasListing)
    await deal.changeListing({
      product_status: STATUS_SOLD,
      buyer_exchanged_at: null,
      seller_exchanged_at: null,
    })
}
