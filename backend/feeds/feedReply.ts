import type { RecordOf } from '../../contract/records'
import { type LatLng, sameIds, toLatLng } from '../../contract/values'
import type { Call } from '../api/call'
import { sql } from '../database/sql'
import { metresBetween } from '../places/geometry'
import { PACKED_ROW, type PackedRow, unpack } from '../records/rows'

interface Extras {
  liked: string[]
  teams: Record<string, number> | null
  boosts: PackedRow[] | null
}

/** The freshly read listings of a page, completed with all that the grid shows about them. */
export async function feedReply({ query, caller }: Call, listings: RecordOf<'product'>[], from: LatLng) {
  const [extras] = await query<Extras>(
    sql`
    with page as (select unnest(${listings.map(({ _id }) => _id)}::text[]) as id)
    select
      array(select id from page join product_like on product = id where tolvane_user = ${caller.id}) as liked,
      (select json_object_agg('product/' || product, people) from (
        select team.product, 1 + count(distinct member.tolvane_user) as people
        from page join product_team team on team.product = id join product listing on listing._id = id
        left join group_tolvane_user member on member."group" = team."group" and member.tolvane_user <> listing.owner
        group by team.product) counted) as teams,
      (select json_agg(${PACKED_ROW}) from page join product_promotion on product = id
        where ends_at > ${new Date().toISOString()}) as boosts`.prepared(),
  )
  const liked = new Set(extras?.liked)

  const records = listings.map((listing) => {
    const point = sameIds(listing.owner.id, caller.id) ? listing.geo : listing.display_geo
    return Object.assign(listing, {
      isLikedByMe: liked.has(listing._id),
      $transient: { distance: point ? metresBetween(from, toLatLng(point)) : undefined },
    })
  })
  return {
    records,
    product_like_map: Object.fromEntries(
      records.flatMap(({ id, _id }) => [id, _id].map((key) => [key, liked.has(_id)])),
    ),
    product_promotion_records: (extras?.boosts ?? []).map((packed) => unpack('product_promotion', packed)),
    product_team_member_count_map: extras?.teams ?? {},
  }
}
