import { newTopic } from '../../contract/deals/chatRecords'
import { STATUS_SOLD } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { sameIds, typeless } from '../../contract/values'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { notAllowed } from '../refusals'
import type { Topic } from './members'

type Listing = RecordOf<'product'>

export async function findTopic({ records }: Context, productId: string, buyerId: string) {
  const [topic] = await records.select(
    'topic',
    sql`select * from topic where product = ${typeless(productId)} and product_buyer = ${typeless(buyerId)}`.prepared(),
  )
  return topic
}

function firstStateOn(listing: Listing) {
  if (listing.disabled || listing.is_shutdown) return 'state_product_removed'
  return listing.product_status & STATUS_SOLD ? 'state_item_sold_to_other' : 'state_listing'
}

/** The buyer's chat about the listing. A new one has no message, and so stands in nobody's inbox. */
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
