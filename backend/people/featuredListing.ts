import { STATUS_ACTIVE, STATUS_SOLD } from '../../contract/listings/listingRecords'
import { reference } from '../../contract/values'
import type { Call } from '../api/call'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { isBlockBetween } from './people'

export const featuredListingTable =
  'create table featured_listing (person_id text primary key, product_id text not null)'

/** Null leaves the person without one. */
export async function featureListing({ query }: Queries, personId: string, productId: string | null) {
  await query(
    productId
      ? sql`insert into featured_listing values (${personId}, ${productId})
          on conflict (person_id) do update set product_id = excluded.product_id`
      : sql`delete from featured_listing where person_id = ${personId}`,
  )
}

/**
 * The person's featured listing, if the caller would find it among the person's listings. So it shows even once it is
 * sold.
 */
export async function featuredListingOf(call: Call, personId: string) {
  const { records, caller } = call
  const listing = await records.findOne(
    'product',
    sql`_id = (select product_id from featured_listing where person_id = ${personId})
      and product_status & ${STATUS_ACTIVE | STATUS_SOLD} <> 0 and not disabled and not is_shutdown
      and exists (select from priv_user where _id = ${personId} and active_state = 'active')`,
  )
  if (!listing || (await isBlockBetween(call, caller.id, personId))) return {}
  return {
    featured_product: listing,
    product_promotion: await records.findOne('product_promotion', {
      product: reference('product', listing._id),
    }),
  }
}
