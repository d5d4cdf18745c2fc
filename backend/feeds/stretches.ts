import type { FeedOrder } from '../../contract/listings/feeds'
import { STATUS_ACTIVE } from '../../contract/listings/listingRecords'
import { allOf, type Sql, sql } from '../database/sql'
import { isBeyond, isWithin } from '../places/areas'
import type { Asked, Feed } from './feeds'
import { ORDERS, type Order, type Reading, SHOWN_POINT } from './orders'

export const RADIUS_METRES = { near: 5000, far: 100_000 }
const SOLD_STAYS_MS = 2 * 86_400_000

/** A run of listings in one order. A feed is some of these, one after the other, with no listing in two. */
export interface Stretch {
  where: Sql
  order: Order
  /** Whether it may well hold most of all listings. */
  isBroad?: boolean
}

export const IS_ON_SALE = sql`product_status & ${STATUS_ACTIVE} <> 0`

/** What anybody may be shown, whatever the feed and whether or not it is sold. */
const isShown = ({ readerId, asOf }: Reading) =>
  allOf([
    sql`not listing.disabled and not listing.is_shutdown and listing._created_at <= ${asOf}`,
    // `offset 0` keeps this a look-up for each row; as a join it takes longer to plan than to run.
    sql`not exists (select from priv_user where _id = listing.owner and active_state <> 'active' offset 0)`,
    sql`listing.owner not in (
      select block_user from blocked_user where block_by = ${readerId}
      union all select block_by from blocked_user where block_user = ${readerId})`,
  ])

/** What a feed shows in its order, and the sold that come after all of that. */
function bySale(sold: Feed['sold'], { asOf }: Reading): { inOrder: Sql; afterwards?: Sql } {
  if (sold === 'never') return { inOrder: IS_ON_SALE }
  if (sold === 'for good') return { inOrder: sql`${IS_ON_SALE} or sold_at is not null` }
  const since = sold === 'for good behind' ? 0 : asOf.getTime() - SOLD_STAYS_MS
  return {
    // What is sold while somebody reads on keeps its place.
    inOrder: sql`${IS_ON_SALE} or sold_at > ${asOf}`,
    afterwards: sql`sold_at between ${new Date(since)} and ${asOf}`,
  }
}

/** The stretches of one section. A far feed has section 0 only; in a near one, 1 is what lies further out. */
export function stretchesOf<Request extends Asked>(
  feed: Feed<Request>,
  request: Request,
  reading: Reading,
  orderName: FeedOrder,
  section: number,
): Stretch[] {
  const { geo_radius_type: type = 'near', category_keys: categories = [], country_code } = request
  const order = feed.orders?.(request, reading)[orderName] ?? ORDERS[orderName](reading)
  const { inOrder, afterwards } = bySale(request.include_sold ? feed.sold : 'never', reading)
  const belongs = allOf([
    isShown(reading),
    feed.where?.(request, reading),
    categories.length > 0 && sql`category in (select _id from category where key = any(${categories}))`,
  ])
  const lastly = (...conditions: Sql[]) =>
    afterwards ? [{ where: allOf([belongs, afterwards, ...conditions]), order }] : []
  if (feed.anywhere) return section === 0 ? [{ where: allOf([belongs, inOrder]), order }, ...lastly()] : []

  const first = feed.first?.(reading)
  const stretch = (order: Order, ...conditions: Sql[]) => ({
    where: allOf([belongs, inOrder, first && sql`not (${first})`, ...conditions]),
    order,
  })
  const within = (metres: number) => isWithin(SHOWN_POINT, reading.centre, metres)
  const beyond = (metres: number) => isBeyond(SHOWN_POINT, reading.centre, metres)

  /** Nobody's first visit finds an empty feed: the rest of the country follows, then the world. */
  function restOfTheWorld(metres: number) {
    if (!request.should_use_global_feed) return []
    const nearest = ORDERS.nearest(reading)
    if (!country_code) return [stretch(nearest, beyond(metres))]
    const country = sql`listing.fields->'grg_addr_components'->>'countryCode'`
    return [sql`=`, sql`is distinct from`].map((is) =>
      stretch(nearest, beyond(metres), sql`${country} ${is} ${country_code.toUpperCase()}`),
    )
  }

  const radius = request.custom_radius || RADIUS_METRES[type]
  if (section === 1) {
    const outer = Math.max(radius, RADIUS_METRES.far)
    const ring = [beyond(radius), within(outer)]
    return [stretch(order, ...ring), ...restOfTheWorld(outer), ...lastly(...ring)]
  }
  return [
    ...(first ? [{ where: allOf([belongs, inOrder, first]), order }] : []),
    { ...stretch(order, within(radius)), isBroad: !feed.source && !feed.where && categories.length === 0 },
    ...(type === 'far' ? restOfTheWorld(radius) : []),
    ...lastly(within(radius)),
  ]
}
