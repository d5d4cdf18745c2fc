import { type LatLng, sameIds, toLatLng } from '../../contract/values'
import type { Call } from '../api/call'
import { sql } from '../database/sql'
import { likedAmong } from '../listings/likes'
import { metresBetween } from '../places/geometry'
import { RECORD_COLUMNS, type RecordRow, recordFromRow } from '../records/rows'

/** The listings of a page with all that the grid shows about them. */
export async function feedReply(call: Call, rows: RecordRow[], from: LatLng) {
  const ids = rows.map(({ _id }) => _id)
  const liked = await likedAmong(call, ids)
  const teams = await call.query<{ product: string; count: number }>(
    sql`
    select team.product, 1 + count(distinct member.tolvane_user) as count
    from product_team team join product listing on listing._id = team.product
    left join group_tolvane_user member on member."group" = team."group" and member.tolvane_user <> listing.owner
    where team.product = any(${ids}) group by team.product`.prepared(),
  )
  const records = rows.map((row) => {
    const listing = recordFromRow('product', row)
    const point = sameIds(listing.owner.id, call.caller.id) ? listing.geo : listing.display_geo
    return Object.assign(listing, {
      isLikedByMe: liked.has(row._id),
      $transient: { distance: point ? metresBetween(from, toLatLng(point)) : undefined },
    })
  })
  return {
    records,
    product_like_map: Object.fromEntries(
      records.flatMap(({ id, _id }) => [id, _id].map((key) => [key, liked.has(_id)])),
    ),
    product_promotion_records: await call.records.select(
      'product_promotion',
      sql`select ${RECORD_COLUMNS} from product_promotion
        where product = any(${ids}) and ends_at > ${new Date().toISOString()}`.prepared(),
    ),
    product_team_member_count_map: Object.fromEntries(
      teams.map(({ product, count }) => [`product/${product}`, count]),
    ),
  }
}
