import type { TolvaneUser } from '../../contract/people/peopleRecords'
import { typeless } from '../../contract/values'
import type { Context } from '../context'
import { joinSql, type Sql, sql } from '../database/sql'
import { IS_ON_SALE } from '../listings/onSale'
import { TOUCHED } from '../records/rows'

const followsBothWays = sql`follow one join follow back
  on (back.follower_id, back.followed_id) = (one.followed_id, one.follower_id) where one.follower_id = counted._id`

type CountedRows = Partial<Record<keyof TolvaneUser, Sql>>

const COUNTED_ROWS = {
  selling_count: sql`product where owner = counted._id and ${IS_ON_SALE}`,
  // Whatever its name says, the app means listings ever posted.
  product_sold_count: sql`product where owner = counted._id`,
  product_like_count: sql`product_like where tolvane_user = counted._id`,
  follower_count: sql`follow where followed_id = counted._id`,
  following_count: sql`follow where follower_id = counted._id`,
  friend_count: followsBothWays,
  real_friend_count: followsBothWays,
} satisfies CountedRows

const handedOver = sql`topic.fields @> '{"buyer_confirm_exchanged": true, "owner_confirm_exchanged": true}'`

/** Apart from the others, so that a like or a follow does not read, and collide with, the person's chats. */
const DEAL_ROWS = {
  selling_count: COUNTED_ROWS.selling_count,
  preexchange_product_count: sql`topic
    where product_owner = counted._id and topic.fields->'sold' = 'true' and not ${handedOver}`,
  dealCount: sql`topic where counted._id in (product_owner, product_buyer) and ${handedOver}`,
  thumbsUpCount: sql`rating
    where owner = counted._id and rating.fields->>'ratingType' = 'thumb' and rating.fields ? 'counted_at'`,
} satisfies CountedRows

/** Counters are counted from the records, never added up, so that no repeat can spoil them. In one statement. */
const recount =
  (rows: Record<string, Sql>) =>
  async ({ query }: Context, personIds: readonly string[]): Promise<void> => {
    const members = Object.entries(rows).map(
      ([name, counted]) => sql`${name}::text, (select count(*) from ${counted})`,
    )
    await query(sql`
      with fresh as materialized (
        select _id as id, jsonb_build_object(${joinSql(members, ', ')}) as counts
        from tolvane_user counted where _id = any(${personIds.map((id) => typeless(id))}))
      update tolvane_user set fields = fields || counts,
        ${TOUCHED}
      from fresh where _id = id and not fields @> counts`)
  }

export const recountPeople = recount(COUNTED_ROWS)

export const recountDeals = recount(DEAL_ROWS)

export const recountAlerts = recount({
  search_alert_count: sql`search_alert where (owner = counted._id or a_owner = counted._id) and enabled`,
})
