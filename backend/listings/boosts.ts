import { z } from 'zod'
import { BOOST_FAR_AWAY, BOOST_NEARBY } from '../../contract/listings/listingRecords'
import type { BoostTier } from '../../contract/listings/listings'
import type { RecordOf } from '../../contract/records'
import { reference, sameIds, toLatLng, typeless } from '../../contract/values'
import { spendOwnAllowance } from '../api/allowances'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { metresBetween } from '../places/geometry'
import { including } from '../records/includes'
import { tellThePerson } from '../refusals'
import { afterWaitingDays } from '../settings'
import { requireOwnListing } from './audience'
import { countUnchattedInterest } from './interest'
import { isOnSale } from './onSale'

type Listing = RecordOf<'product'>

const DAY_MS = 86_400_000
const UNSOLD_DAYS = 14
/** How far ahead a listing can be boosted, so that nobody holds the first places for years. */
const LONGEST_BOOST_DAYS = 30
const PROMPTS_IN_ONE_RUN = 5000

/** The listings whose owner has been told once that they are not selling. */
export const boostTables = 'create table unsold_prompted (product_id text primary key)'

const boostAreas = z.array(z.object({ lat: z.number(), lng: z.number(), radius: z.number() }))

async function isEligible({ records, caller }: Call, { geo }: Listing) {
  if ((await records.require('priv_user', caller.id)).allow_boost_anywhere) return true
  const option = await records.findOne('options', { key: 'iapProductPromotionLocations' })
  const areas = boostAreas.parse(JSON.parse(option?.value ?? '[]'))
  return geo !== null && areas.some((area) => metresBetween(area, toLatLng(geo)) <= area.radius)
}

export async function boostTiers(call: Call, productId: string) {
  const eligible = await isEligible(call, await requireOwnListing(call, productId))
  const plans = await call.records.find('product_promotion_plan', {}, { orderBy: sql`fields->'plan_order'` })
  const tier = (type: BoostTier['type'], bit: number) => ({
    type,
    plans: plans.filter((plan) => plan.type === bit),
  })
  return { tiers: [tier('near', BOOST_NEARBY), tier('far', BOOST_FAR_AWAY)], eligible }
}

/** A listing has one promotion, which a further purchase prolongs. Nothing is charged: no shop is connected. */
export async function boost(call: Call, productId: string, planId: string, purchase_id?: string) {
  const { records } = call
  const listing = await requireOwnListing(call, productId)
  const product = reference('product', listing._id)
  const former = await records.findOne('product_promotion', { product })
  const repeated = purchase_id && former?.purchase_id === purchase_id ? former : undefined
  if (repeated && sameIds(repeated.plan.id, planId)) return repeated

  if (!isOnSale(listing)) throw tellThePerson('Only a listing that is for sale can be boosted')
  if (!(await isEligible(call, listing))) throw tellThePerson("Boosting isn't available in this area yet")
  const { _id, type, days } = await records.require('product_promotion_plan', planId)
  // The same purchase came before, but its answer was lost, and the person has chosen another plan since.
  const replaced = repeated ? (await records.require('product_promotion_plan', repeated.plan.id)).days : 0
  const paidUntil = (former?.expiry_date.getTime() ?? 0) - replaced * DAY_MS
  if (paidUntil > Date.now() && former?.type !== type)
    throw tellThePerson('This listing is already boosted with another plan')

  const expiry_date = new Date(Math.max(paidUntil, Date.now()) + days * DAY_MS)
  if (expiry_date.getTime() > Date.now() + LONGEST_BOOST_DAYS * DAY_MS)
    throw tellThePerson(`A listing can be boosted for the next ${LONGEST_BOOST_DAYS} days only`)
  await spendOwnAllowance(call, 'boosts', call.caller.id)
  const fields = { product, plan: reference('product_promotion_plan', _id), type, expiry_date, purchase_id }
  await records.deleteWhere('relist_prompt', { tolvane_user: listing.owner, product })
  return former ? records.update(former, fields) : records.insert('product_promotion', fields)
}

/** Clears away the boosts that have ended, and leaves a prompt for their owners and for those who don't sell. */
export async function writeBoostPrompts({ records, query, settings }: Context) {
  const ended = await records.deleteWhere('product_promotion', sql`ends_at <= ${new Date().toISOString()}`)
  const endedIds = new Set(ended.map(({ product }) => product.id))
  const unsold = await query<{ product_id: string }>(sql`
    insert into unsold_prompted
    select _id from product
    where _created_at < ${afterWaitingDays(settings, -UNSOLD_DAYS)}
      and not exists (select from unsold_prompted where product_id = product._id)
      and not exists (select from product_promotion boost where boost.product = product._id)
    limit ${PROMPTS_IN_ONE_RUN}
    on conflict do nothing returning product_id`)
  const listings = await records.getMany('product', [
    ...endedIds,
    ...unsold.map(({ product_id }) => product_id),
  ])
  await records.insertMany(
    'relist_prompt',
    listings.filter(isOnSale).map(({ id, owner }) => ({
      fields: {
        product: reference('product', id),
        tolvane_user: owner,
        interest_count: 0,
        reason: endedIds.has(id) ? 'boost_ended' : 'no_sale',
      },
    })),
  )
}

/** The prompts about boosts, which are read once and forgotten. Newest first, with the interest as it stands now. */
export async function takeBoostPrompts(call: Call) {
  const { records, caller } = call
  const taken = await records.deleteWhere('relist_prompt', {
    tolvane_user: reference('tolvane_user', caller.id),
  })
  const prompts = (await including(records, taken, ['product']))
    .filter(({ $transient }) => $transient?.product && isOnSale($transient.product))
    .sort((a, b) => b.createdAt.getTime() - a.createdAt.getTime())
  const ids = prompts.map(({ product }) => typeless(product.id))
  const interest = await countUnchattedInterest(call, ids)
  return {
    relist_prompts: prompts.map((prompt) => ({
      ...prompt,
      interest_count: interest.get(typeless(prompt.product.id)) ?? 0,
    })),
    product_promotions: await records.find('product_promotion', sql`product = any(${ids})`),
  }
}
