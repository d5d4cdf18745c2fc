import { setTimeout as sleep } from 'node:timers/promises'
import type { ProductView } from '../../contract/listings/listings'
import type { Call, Checked } from '../api/call'
import type { Services } from '../context'
import type { Queries } from '../database/database'
import { identifier, json, sql } from '../database/sql'
import { TOUCHED } from '../records/rows'
import { noteInterest } from './interest'

const GATHER_GLANCES_MS = 2000
/**
 * How many glances are gathered at most. They are written in one go, for which everybody else who writes has to wait.
 */
const MOST_GATHERED = 5000

/**
 * How many days back views are counted, since a phone may be without a network for a while. Earlier ones only enter the
 * person's history.
 */
export const OLDEST_COUNTED_DAYS = 7

export const countedViewTable = `
  create table counted_view (
    person_id text not null,
    product_id text not null,
    kind text not null,
    day date not null,
    created_at timestamptz not null default now(),
    primary key (person_id, product_id, kind, day)
  )`

interface View {
  person_id: string
  product_id: string
  viewed_at: Date
}

const COUNTERS = {
  glance: { total: 'glance_view', daily: identifier('glance_count') },
  detail: { total: 'detail_view', daily: identifier('detail_count') },
}

/** The time of a view on the owner's clock. `timezone_offset` is in minutes, universal time less the owner's. */
const OWN_TIME = sql`viewed_at at time zone 'UTC' - interval '1 minute' * coalesce(timezone_offset, 0)`

/**
 * Adds to the listings' totals and to the days that their owners have. A person counts once a day, and never for
 * their own listing.
 */
async function countViews({ query }: Queries, kind: keyof typeof COUNTERS, views: readonly View[]) {
  const { total, daily } = COUNTERS[kind]
  await query(sql`
    with seen as (
      insert into counted_view (person_id, product_id, kind, day)
      select person_id, product_id, ${kind}::text, (${OWN_TIME})::date
      from jsonb_populate_recordset(null::product_view, ${json(views)})
      join product on _id = product_id and owner <> person_id
      left join person on id = owner
      where viewed_at > now() - interval '1 day' * ${OLDEST_COUNTED_DAYS}::integer
      on conflict do nothing returning product_id, day
    ), days as (
      insert into product_view_day (product_id, day, ${daily})
      select product_id, day, count(*) from seen group by product_id, day
      on conflict (product_id, day) do update set ${daily} = product_view_day.${daily} + excluded.${daily}
    )
    update product
    set fields = fields || jsonb_build_object(${total}::text, coalesce((fields->>${total}::text)::bigint, 0) + count),
      ${TOUCHED}
    from (select product_id, count(*) from seen group by product_id) added where _id = product_id`)
}

/** Of several views of a listing on one day the history keeps the last. */
export async function saveViews({ query, caller }: Call, views: readonly Checked<ProductView>[]) {
  const given = views.map(({ product_typed_id, viewed_at }) => ({
    person_id: caller.id,
    product_id: product_typed_id,
    // A phone whose clock runs ahead would keep a listing on top of the history.
    viewed_at: new Date(Math.min(viewed_at, Date.now())),
  }))
  const added = await query<View>(sql`
    insert into product_view
    select person_id, product_id, max(viewed_at)
    from jsonb_populate_recordset(null::product_view, ${json(given)})
    where product_id in (select _id from product)
    group by person_id, product_id, (viewed_at at time zone 'UTC')::date
    on conflict do nothing returning *`)
  if (added.length === 0) return
  await countViews({ query }, 'detail', added)
  await noteInterest({ query }, added)
}

/** The glances still to be written, by person and listing, so that the repeat of a call adds nothing. */
const gatheredGlances = new WeakMap<Services, Map<string, View>>()

function gatherGlances(services: Services): Map<string, View> {
  const glances = new Map<string, View>()
  gatheredGlances.set(services, glances)
  services.inBackground('Counting glances', async () => {
    await sleep(GATHER_GLANCES_MS)
    gatheredGlances.delete(services)
    await services.transaction((context) => countViews(context, 'glance', [...glances.values()]))
  })
  return glances
}

/**
 * Everybody in a town scrolls past the same listings. Written with each page, their glances would queue
 * for the same rows, so those of a moment are gathered and written together.
 */
export function noteGlances({ afterCommit, caller }: Call, productIds: readonly string[]) {
  if (productIds.length === 0) return
  afterCommit(async (services) => {
    const glances = gatheredGlances.get(services) ?? gatherGlances(services)
    const viewed_at = new Date()
    for (const product_id of productIds.slice(0, MOST_GATHERED - glances.size)) {
      glances.set(`${caller.id} ${product_id}`, { person_id: caller.id, product_id, viewed_at })
    }
  })
}
