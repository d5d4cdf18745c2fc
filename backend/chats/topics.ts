import { newTopic } from '../../contract/deals/chatRecords'
import { STATUS_SOLD } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { sameIds, typeless } from '../../contract/values'
import type { Context } from '../context'
import { rawSql, sql } from '../database/sql'
import { notAllowed } from '../refusals'
import type { Topic } from './members'

type Listing = RecordOf<'product'>

/**
 * Somebody who has agreed on a deal, and as a visitor writes about another piece of the same listing, has two chats about
 * it after the login. The one with the deal, or with the later of two, is the main one. In the other nothing is agreed on.
 */
const IS_MAIN = "not fields ? 'is_earlier_deal'"

export const earlierDeals = `
  drop index topic_product_product_buyer_idx;
  create unique index on topic (product, product_buyer) where ${IS_MAIN};
  create index on topic (product);
`

/** A condition on the table `topic`: somebody has only opened the listing, and its owner must not learn of that. */
export const IS_UNBEGUN = sql`fields->>'last_message_id' is null and not exists (select from chat_feed where topic = topic._id)`

/** The buyer's chat about the listing. */
export async function findTopic({ records }: Context, productId: string, buyerId: string) {
  const [topic] = await records.select(
    'topic',
    sql`select * from topic where product = ${typeless(productId)} and product_buyer = ${typeless(buyerId)}
      and ${rawSql(IS_MAIN)}`.prepared(),
  )
  return topic
}

function firstStateOn(listing: Listing) {
  if (listing.disabled || listing.is_shutdown) return 'state_product_removed'
  return listing.product_status & STATUS_SOLD ? 'state_item_sold_to_other' : 'state_listing'
}

/** A new one has no message, and so stands in nobody's inbox. */
export async function ensureTopic(
  context: Context,
  listing: Listing,
  buyerId: string,
  envelope?: { id?: string; createdAt?: Date },
): Promise<Topic> {
  if (sameIds(listing.owner.id, buyerId)) throw notAllowed()
  return (
    (await findTopic(context, listing._id, buyerId)) ??
    context.records.insert(
      'topic',
      {
        ...newTopic(listing._id, listing.owner.id, buyerId),
        state: firstStateOn(listing),
        has_paypal_order: false,
        sent_normal_message: false,
        buyer_message_count: 0,
        owner_message_count: 0,
        active: 1,
        disabled: false,
      },
      envelope,
    )
  )
}
