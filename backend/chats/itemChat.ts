import type { ChatFunctions, ItemChatReply } from '../../contract/deals/chats'
import { CATEGORY_IDS } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { reference, sameIds, toLatLng, typeless } from '../../contract/values'
import type { Call } from '../api/call'
import { sql } from '../database/sql'
import { requireOwnListing } from '../listings/audience'
import { isInterested } from '../listings/interest'
import { findKeywords } from '../listings/keywords'
import { likedAmong } from '../listings/likes'
import { isOnSale } from '../listings/onSale'
import { metresBetween } from '../places/geometry'
import { including } from '../records/includes'
import { notAllowed, notFound } from '../refusals'
import { extraMembersOf } from './extraMembers'
import { findRow } from './inbox'
import { addRows } from './inboxRows'
import { requireTopicOf, sidesOf } from './members'
import { teamsOf } from './teams'
import { ensureTopic, findTopic } from './topics'

type Listing = RecordOf<'product'>
type Request = Parameters<ChatFunctions['tolvane:fetch_item_chat']>[0]

const MOST_LIKES_SHOWN = 50

const canBePickedUp = (listing: Listing) =>
  listing.price === 0 && isOnSale(listing) && !sameIds(listing.category.id, CATEGORY_IDS.jobs)

async function topicAskedFor(call: Call, listing: Listing, { topic_id, skip_ensure_topic }: Request) {
  if (topic_id) {
    const named = await requireTopicOf(call, topic_id)
    if (named.product.id !== listing.id) throw notFound()
    return named
  }
  if (sameIds(listing.owner.id, call.caller.id)) return undefined
  // The request for a pick-up needs a chat.
  return !skip_ensure_topic && canBePickedUp(listing)
    ? ensureTopic(call, listing, call.caller.id)
    : findTopic(call, listing._id, call.caller.id)
}

function withDistance({ caller }: Call, listing: Listing, { lat, lng }: Request): Listing {
  const point = sameIds(listing.owner.id, caller.id) ? listing.geo : listing.display_geo
  if (!point || lat === undefined || lng === undefined) return listing
  return { ...listing, $transient: { distance: metresBetween({ lat, lng }, toLatLng(point)) } }
}

/** A listing with everything that its page and its chat show. */
export async function fetchItemChat(call: Call, request: Request): Promise<ItemChatReply> {
  const { records, caller } = call
  const listing = await records.require('product', request.product_id)
  const product = reference('product', listing._id)
  const topic = await topicAskedFor(call, listing, request)
  const sides = topic ? sidesOf(topic) : [typeless(listing.owner.id)]
  const members = await extraMembersOf(call, topic ? [topic._id] : [])
  const likes = await records.find(
    'product_like',
    { product },
    { orderBy: sql`_created_at desc`, limit: MOST_LIKES_SHOWN },
  )
  const product_promotion = await records.findOne(
    'product_promotion',
    sql`product = ${listing._id} and ends_at > ${new Date().toISOString()}`,
  )
  return {
    ...(await teamsOf(call, listing._id)),
    product: withDistance(call, listing, request),
    topic,
    product_images: await records.find('productImage', { product }, { orderBy: sql`"order"` }),
    product_likes: await including(records, likes, ['tolvane_user']),
    product_keywords: await findKeywords(call, listing),
    product_promotion,
    is_promoted: !!product_promotion,
    is_liked_by_me: (await likedAmong(call, [listing._id])).size > 0,
    chat_feed_branch_path: (topic && (await findRow(call, topic))?.branch_path) ?? null,
    tolvane_users: await records.getMany('tolvane_user', [
      ...sides,
      ...members.tolvane_users.map(({ id }) => id),
    ]),
    blocked_users: await records.find(
      'blocked_user',
      sql`(block_by = ${caller.id} and block_user = any(${sides})) or (block_user = ${caller.id} and block_by = any(${sides}))`,
    ),
  }
}

export async function fetchTopicMembers(call: Call, topicId: string) {
  const topic = await requireTopicOf(call, topicId)
  const { groups, group_tolvane_users } = await teamsOf(call, topic.product.id)
  return { ...(await extraMembersOf(call, [topic._id])), groups, group_tolvane_users }
}

/**
 * The owner may write first to people who are interested and accept that, and may always go on with a chat that has
 * begun.
 */
export async function openChatWithBuyer(call: Call, productId: string, buyerId: string) {
  const listing = await requireOwnListing(call, productId)
  const existing = await findTopic(call, productId, buyerId)
  if (!existing?.last_message_id && !(await isInterested(call, productId, buyerId))) throw notAllowed()
  const topic = existing ?? (await ensureTopic(call, listing, buyerId))
  await addRows(call, topic, [call.caller.id])
  return topic
}
