import type { PersonCard } from '../../contract/people/social'
import type { RecordOf } from '../../contract/records'
import type { Call } from '../api/call'
import { sql } from '../database/sql'
import { IS_ON_SALE } from '../listings/onSale'

const LISTINGS_ON_A_CARD = 4

/** The people with their newest listings and the followers they share with the caller, in two statements. */
export async function cardsOf({ query, records, caller }: Call, people: RecordOf<'tolvane_user'>[]) {
  const ids = people.map(({ _id }) => _id)
  const listings = await records.select(
    'product',
    sql`
    select newest.* from unnest(${ids}::text[]) as seller, lateral (
      select * from product
      where owner = seller and ${IS_ON_SALE}
        and not exists (select from follow join priv_user on priv_user._id = followed_id
          where (follower_id, followed_id) = (${caller.id}, seller) and priv_user.fields->'hide_items_from_friends' = 'true')
      order by _created_at desc limit ${LISTINGS_ON_A_CARD}) newest
    order by _created_at desc`,
  )
  const shared = await query<{ id: string; count: number }>(sql`
    select theirs.followed_id as id, count(*) from follow theirs join follow mine using (follower_id)
    where theirs.followed_id = any(${ids}) and mine.followed_id = ${caller.id} group by 1`)
  const results = people.map(
    (person): PersonCard => ({
      tolvane_user: person,
      mutual_follower_count: shared.find(({ id }) => id === person._id)?.count ?? 0,
      products: listings.filter(({ owner }) => owner.id === person.id),
    }),
  )
  return { results }
}
