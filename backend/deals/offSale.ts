import { STATUS_ACTIVE } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { reference, sameIds, typeless } from '../../contract/values'
import { tellAlertHolders } from '../alerts/matching'
import type { Call } from '../api/call'
import { findRepeat } from '../chats/postMessages'
import { findTopic } from '../chats/topics'
import type { Context } from '../context'
import { requireOwnListing } from '../listings/audience'
import { isOf } from '../payPal/orderRows'
import { demandNotBeingPaid } from '../payPal/orders'
import { recountDeals } from '../people/counters'
import { isBlockBetween } from '../people/people'
import { namedRefusal, notAllowed, tellThePerson } from '../refusals'
import { SHIPPED } from './clock'
import { changeListing, Deal, isSold, type Listing } from './Deal'
import { closeOtherChats, reopenOtherChats } from './listingChats'
import { notifyOfStep } from './notices'
import { BACK_ON_SALE, undo } from './sale'

/** Returns the changed chats. */
export async function takeOffSale(context: Context, onSale: Listing, now?: Date) {
  const listing = await changeListing(context, onSale, { disabled: true })
  return closeOtherChats({ context, listing, now }, 'state_product_removed', { type: 'system:item_removed' })
}

/** Takes down all that a person has on sale. What is sold stays, since a deal hangs on it. */
export async function removeListingsOf(context: Context, personId: string) {
  const owner = reference('tolvane_user', personId)
  for (const listing of await context.records.find('product', { owner }))
    if (listing.product_status & STATUS_ACTIVE && !listing.disabled) await takeOffSale(context, listing)
  await recountDeals(context, [personId])
}

/** Returns the changed chats, or nothing for a listing that was removed already. */
export async function removeListing(call: Call, productId: string) {
  const listing = await requireOwnListing(call, productId)
  if (listing.disabled) return undefined
  if (isSold(listing)) throw namedRefusal('product_sold')
  await demandNotBeingPaid(call, isOf({ product_id: productId }))
  const chats = await takeOffSale(call, listing)
  await recountDeals(call, [call.caller.id])
  return chats
}

/** The agreed deal of the named chat, else that of the listing's buyer. One that is handed over stays. */
async function dealToUndo(call: Call, listing: Listing, named: RecordOf<'topic'> | undefined) {
  const chat = named?.sold ? named : listing.buyer && (await findTopic(call, listing._id, listing.buyer.id))
  if (!chat?.sold) return undefined
  const deal = new Deal(call, chat, listing)
  // Many buyers never press "Received", and a stock is filled up meanwhile.
  const isSent = listing.inventory_state === 'quantity' && SHIPPED.includes(chat.state)
  return deal.isHandedOver || isSent ? undefined : deal
}

/** The listing's page says nothing of money, and the item may be with the buyer. */
const PAID_BY_PAYPAL =
  'This one was paid for by PayPal. To sell another, list it anew. To undo the deal, cancel it in its chat.'

/** Puts a sold or removed listing back on sale, or calls off the cash deal of the named chat. Returns the changed chats. */
export async function relist(call: Call, productId: string, topicId: string | undefined, messageId: string) {
  const { records } = call
  const before = await requireOwnListing(call, productId)
  const named = topicId ? await records.require('topic', topicId) : undefined
  if (named && !sameIds(named.product.id, productId)) throw notAllowed()
  if (named && (await findRepeat(call, messageId, named))) return [named]
  if (before.is_shutdown) throw namedRefusal('product_disabled')
  if (!isSold(before) && !before.disabled) {
    if (!named) return []
    if (new Deal(call, named, before).seenBy('owner') !== 'state_sold')
      throw namedRefusal('unexpected_topic_state')
  }

  const undone = await dealToUndo(call, before, named)
  if (undone?.payment) throw tellThePerson(PAID_BY_PAYPAL)
  const isEmpty = before.inventory_state === 'quantity' && !before.inventory && !undone?.chat.took_from_stock
  const listing = await changeListing(call, before, { ...BACK_ON_SALE, ...(isEmpty && { inventory: 1 }) })
  const isBlocked = named && (await isBlockBetween(call, call.caller.id, typeless(named.product_buyer.id)))
  const here = isBlocked ? undefined : named
  const reopened = await reopenOtherChats({ context: call, listing, chat: here })
  const told = [undone, here && here._id !== undone?.chat._id && new Deal(call, here, listing)].filter(
    (it) => !!it,
  )
  for (const deal of told) {
    const before = deal.chat
    deal.listing = listing
    if (deal === undone) await undo(deal)
    else if (!deal.chat.sold) deal.set({ state: 'state_listing' })
    const id = deal.chat._id === named?._id ? messageId : undefined
    if (deal.chat.last_message_id) deal.say('owner', 'system:relist', { id })
    const messages = await deal.save({ callerId: typeless(listing.owner.id) })
    if (deal === undone) await notifyOfStep(deal, 'owner', messages, before)
  }
  await recountDeals(call, [call.caller.id])
  if (isSold(before) || before.disabled)
    call.afterCommit((services) => services.transaction((context) => tellAlertHolders(context, listing)))
  return [...told.map(({ chat }) => chat), ...reopened]
}
