import type { RecordOf } from '../../contract/records'
import { typeless } from '../../contract/values'
import type { Paging } from '../../contract/wire/arguments'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { json, sql } from '../database/sql'
import { blockBetween } from '../people/people'

// Who has opened a listing or got an alert about it. Its owner may start a chat with these people.

/** Views arrive late and out of order, so `turn` is the order of arrival: an offset into it stays true. */
export const interestTables = `
  create table product_interest (
    product_id text not null,
    person_id text not null,
    turn bigint generated always as identity,
    primary key (product_id, person_id)
  );
  create index on product_interest (person_id);
  insert into product_interest (product_id, person_id)
    select product_id, person_id from product_view group by 1, 2 order by min(viewed_at);
`

/** Ids are typeless. */
export async function noteInterest(
  { query }: Queries,
  interests: readonly { product_id: string; person_id: string }[],
) {
  await query(sql`
    insert into product_interest (product_id, person_id)
    select * from jsonb_to_recordset(${json(interests)}) as given (product_id text, person_id text)
    on conflict do nothing`)
}

/** The interest that an owner may know of: that of people who accept messages from sellers. */
const openInterestIn = (productIds: readonly string[]) => sql`
  product_interest
  join product on product._id = product_id
  join priv_user on priv_user._id = person_id
  where product_id = any(${productIds}) and person_id <> product.owner
    and priv_user.fields->'receive_messages_and_offer_from_seller' = 'true'
    and priv_user.fields->>'active_state' = 'active'
    and not ${blockBetween(sql`person_id`, sql`product.owner`)}`

export async function isInterested({ query }: Queries, productId: string, personId: string) {
  const rows = await query(
    sql`select from ${openInterestIn([typeless(productId)])} and person_id = ${typeless(personId)}`,
  )
  return rows.length > 0
}

/** Counts, for each listing, the interested people without a chat about it in which a word was said. */
export async function countUnchattedInterest({ query }: Queries, productIds: readonly string[]) {
  if (productIds.length === 0) return new Map<string, number>()
  const rows = await query<{ product_id: string; count: number }>(sql`
    select product_id, count(*) from ${openInterestIn(productIds)} and not exists (
      select from topic
      where topic.product = product_id and product_buyer = person_id and topic.fields->'last_message_id' <> 'null')
    group by product_id`)
  return new Map(rows.map(({ product_id, count }) => [product_id, count]))
}

export async function interestedPeople(
  { query, records }: Context,
  listing: RecordOf<'product'>,
  { limit, offset }: Paging,
) {
  const rows = await query<{ person_id: string }>(
    sql`select person_id from ${openInterestIn([listing._id])} order by turn limit ${limit} offset ${offset}`,
  )
  const ids = rows.map(({ person_id }) => person_id)
  return {
    tolvane_users: await records.getMany('tolvane_user', ids),
    topics: await records.find('topic', sql`product = ${listing._id} and product_buyer = any(${ids})`),
  }
}
