import type { TopicState } from '../../contract/deals/topicStates'
import { typeless } from '../../contract/values'
import { publishRows } from '../chats/inboxRows'
import { type Draft, postMessages } from '../chats/postMessages'
import { IS_UNBEGUN } from '../chats/topics'
import type { Context } from '../context'
import { allOf, type Sql, sql } from '../database/sql'
import { voidOrders } from '../payPal/orders'
import { withdrawApproval } from '../payPal/payments'
import { blockBetween, hasBlocked } from '../people/people'
import { TOUCHED } from '../records/rows'
import { SUPPORT_ID } from '../seed/basics'
import { UNPAID } from './clock'
import { Deal, type Listing } from './Deal'
import { hasTakenPart } from './notices'

// What happens to a listing is told in its chats. Chats without a message only change their state: most were made by
// opening the listing, and a message would put them into two inboxes. So do those between people of whom one has
// blocked the other, but for edits.

export type News = Omit<Draft, 'id' | 'senderId'>

const chatsOf = ({ records }: Context, listing: Listing, condition: Sql) =>
  records.find('topic', allOf([sql`product = ${listing._id}`, condition]))

const IS_BLOCKED = blockBetween(sql`product_owner`, sql`product_buyer`)
const IS_UNWANTED = hasBlocked(sql`product_buyer`, sql`product_owner`)

async function blockedChatsOf(context: Context, listing: Listing) {
  const chats = await chatsOf(context, listing, IS_BLOCKED)
  return new Set(chats.map(({ _id }) => _id))
}

/** For an edit: the owner's news in the chats about the listing. Without any, the inbox rows are only refreshed. */
export async function postToListingChats(context: Context, listing: Listing, ...news: News[]) {
  const chats = await chatsOf(
    context,
    listing,
    sql`fields->>'last_message_id' is not null and not ${IS_UNWANTED}`,
  )
  if (news.length === 0) {
    const ids = chats.map(({ _id }) => _id)
    return publishRows(context, ids)
  }
  const senderId = typeless(listing.owner.id)
  const drafts = news.map((draft) => ({ ...draft, senderId }))
  // Owners must not write to somebody whom they have blocked, nor hide an edit behind a block that ends again.
  const inOurWords: Draft[] = [{ type: 'system:edit_multiple', content: '', senderId }]
  const blocked = await blockedChatsOf(context, listing)
  for (const chat of chats) await postMessages(context, chat, blocked.has(chat._id) ? inOurWords : drafts)
}

const ASKING_FOR_A_GIFT: TopicState[] = ['requested_for_pick_up']
const BARGAINING: TopicState[] = ['state_counter_offering', 'state_seller_counter_offering', ...UNPAID]

/**
 * Support tells both, since neither has rejected anything. An offer to somebody who has never answered ends in silence.
 */
async function endOffers(context: Context, listing: Listing, states: readonly TopicState[]) {
  const outdated = sql`state = any(${states}) and fields->'sold' is distinct from 'true'`
  for (const chat of await chatsOf(context, listing, outdated)) {
    const deal = new Deal(context, chat, listing)
    await deal.voidOrders()
    deal.set({ state: 'state_listing', counterValue: 0 })
    await deal.save()
    if (!(await hasTakenPart(deal, deal.idOf('buyer')))) continue
    const what = ASKING_FOR_A_GIFT.includes(chat.state) ? 'request' : 'offer'
    const content = `The listing has changed, so the ${what} that stood here has ended. A new one can be made at any time.`
    const news = { senderId: SUPPORT_ID, type: 'normal', content } as const
    await postMessages(context, deal.chat, [news], { byTimer: true })
  }
}

/** What has a price is no longer given away, and nobody pays for what is free. */
export const endOutdatedOffers = (context: Context, listing: Listing) =>
  endOffers(context, listing, listing.price ? ASKING_FOR_A_GIFT : BARGAINING)

/** Nobody pays by PayPal for what now is something else, which they would not see before paying. */
export async function endPayPalOffers(context: Context, listing: Listing) {
  const product_id = listing._id
  await endOffers(context, listing, UNPAID)
  for (const { buyer_id } of await voidOrders(context, { product_id }))
    await withdrawApproval(context, { product_id, buyer_id })
}

/** A change of a listing and, if it came about in one, the chat where it did. */
export interface Occasion {
  context: Context
  listing: Listing
  chat?: { _id: string }
  now?: Date
}

/**
 * Moves the other chats about the listing, and answers those that have begun. The rest may be thousands, and move in
 * one statement.
 */
async function moveOtherChats(
  { context, listing, chat: own, now }: Occasion,
  condition: Sql,
  state: TopicState,
  { type, content }: News,
) {
  const others = allOf([condition, own && sql`_id <> ${own._id}`])
  await context.query(sql`
    update topic set fields = fields || jsonb_build_object('state', ${state}::text, 'prev_state', state),
      ${TOUCHED}
    where product = ${listing._id} and ${others} and state <> ${state} and ${IS_UNBEGUN}`)
  const begun = await chatsOf(context, listing, sql`${others} and not (${IS_UNBEGUN})`)
  const blocked = await blockedChatsOf(context, listing)
  const moved = begun.map((chat) => new Deal(context, chat, listing, now))
  for (const deal of moved) {
    deal.set({ state, counterValue: 0, has_paypal_order: false })
    if (deal.chat.last_message_id && !blocked.has(deal.chat._id)) deal.say('owner', type, { content })
    await deal.save({ at: now })
  }
  return moved.map(({ chat }) => chat)
}

/** The listing is no longer to be had: offers and unpaid orders end, agreed deals run on. Returns the changed chats. */
export async function closeOtherChats(occasion: Occasion, state: TopicState, news: News) {
  await voidOrders(occasion.context, { product_id: occasion.listing._id })
  return moveOtherChats(occasion, sql`fields->'sold' is distinct from 'true'`, state, news)
}

/** Returns the changed chats. */
export const reopenOtherChats = (occasion: Occasion) =>
  moveOtherChats(
    occasion,
    sql`state in ('state_item_sold_to_other', 'state_product_removed')`,
    'state_listing',
    { type: 'system:relist' },
  )
