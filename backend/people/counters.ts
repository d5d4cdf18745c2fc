import { STATUS_ACTIVE } from '../../contract/listingRecords'
import type { TolvaneUser } from '../../contract/peopleRecords'
import type { Context } from '../context'
import { identifier, joinSql, type Sql, sql } from '../database/sql'

const followsBothWays = sql`follow one join follow back
  on (back.follower_id, back.followed_id) = (one.followed_id, one.follower_id) where one.follower_id = counted._id`

/** For each counter the rows that it counts. */
const COUNTED_ROWS = {
  selling_count: sql`product where owner = counted._id and product_status & ${STATUS_ACTIVE} <> 0
    and not product.disabled and not product.is_shutdown`,
  // Whatever its name says, the app means listings ever posted.
  product_sold_count: sql`product where owner = counted._id`,
  product_like_count: sql`product_like where tolvane_user = counted._id`,
  follower_count: sql`follow where followed_id = counted._id`,
  following_count: sql`follow where follower_id = counted._id`,
  friend_count: followsBothWays,
  real_friend_count: followsBothWays,
} satisfies Partial<Record<keyof TolvaneUser, Sql>>

type Counter = keyof typeof COUNTED_ROWS

const COUNTERS = Object.keys(COUNTED_ROWS) as Counter[]

/** Counters are counted from the records, never added up, so that no repeat can spoil them. */
export async function recountPeople(
  { query, records }: Context,
  personIds: readonly string[],
): Promise<void> {
  const columns = COUNTERS.map(
    (name) => sql`(select count(*) from ${COUNTED_ROWS[name]}) as ${identifier(name)}`,
  )
  for (const user of await records.getMany('tolvane_user', personIds)) {
    const [counts] = await query<Record<Counter, number>>(
      sql`select ${joinSql(columns, ', ')} from tolvane_user counted where _id = ${user._id}`,
    )
    if (counts && COUNTERS.some((name) => counts[name] !== user[name])) await records.update(user, counts)
  }
}
