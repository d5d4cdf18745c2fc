import { blurred, LISTING_BLUR_METRES } from '../../contract/blur'
import {
  BOOST_FAR_AWAY,
  BOOST_NEARBY,
  type Product,
  STATUS_ACTIVE,
  STATUS_SOLD,
} from '../../contract/listings/listingRecords'
import { geoPoint, type LatLng, reference } from '../../contract/values'
import type { Context } from '../context'
import { json, sql } from '../database/sql'
import { type Dice, diceFor } from '../dice'
import { giveWebName } from '../links/webNames'
import { noteInterest } from '../listings/interest'
import { writeKeywords } from '../listings/keywords'
import { mediaFields } from '../listings/posting'
import { recountPeople } from '../people/counters'
import { addressInGazetteer } from '../places/gazetteer'
import { pointFrom } from '../places/geometry'
import { boostPlanId, categoryId } from './basics'
import { type ExampleListing, exampleListings } from './exampleListings'
import { buyer, type ExamplePerson, examplePeople, personId, seller } from './examplePeople'
import { fixedId } from './fixedId'
import type { StoredPicture } from './pictures/storePicture'

export const DAY_MS = 86_400_000

const BOOST_TYPES = { near: BOOST_NEARBY, far: BOOST_FAR_AWAY }
const BOOST_DAYS = 7
const SEEN_BY_THE_BUYER = 20

/** The pictures of each listing, by its name, the cover first. */
export type ListingPictures = Map<string, StoredPicture[]>

export const listingId = ({ name }: Pick<ExampleListing, 'name'>) => fixedId(`listing ${name}`)

/** Four in five are within a walk or a short ride, and so is every boosted or new one. */
const metresAway = ({ boost, isNew }: ExampleListing, dice: Dice) =>
  boost || isNew || dice.chance(0.8) ? 200 + 4200 * dice.between(0, 1) ** 1.5 : dice.between(5500, 19_500)

function ageInDays({ isNew, state }: ExampleListing, owner: ExamplePerson, dice: Dice) {
  if (isNew) return dice.between(0.02, 0.4)
  if (owner.absence) return dice.between(27, 29.5)
  return state ? dice.between(3, 12) : 0.5 + 29 * dice.between(0, 1) ** 2
}

/** How often a listing was viewed on each day: much on the first, less after. */
function viewsByDay(dice: Dice, postedAt: number, now: number) {
  const appeal = dice.between(6, 40)
  return Array.from({ length: Math.floor((now - postedAt) / DAY_MS) + 1 }, (_, age) => {
    const glance_count = Math.ceil((appeal * dice.between(0.5, 1.5)) / Math.sqrt(age + 1))
    const day = new Date(postedAt + age * DAY_MS).toISOString().slice(0, 10)
    return { day, glance_count, detail_count: Math.ceil(glance_count / 5) }
  })
}

const sum = (counts: number[]) => counts.reduce((total, count) => total + count, 0)

/** All that chance decides about a listing; the same at every place. */
function plan(listing: ExampleListing, pictures: StoredPicture[], centre: LatLng, now: number) {
  const { name, description, price, category, state, stock, details } = listing
  const dice = diceFor(`listing ${name}`)
  const owner: ExamplePerson = examplePeople.find(({ sells }) => sells.includes(category)) ?? seller
  const postedAt = now - ageInDays(listing, owner, dice) * DAY_MS
  const sincePosted = () => new Date(dice.between(postedAt, now))
  const point = pointFrom(centre, metresAway(listing, dice), dice.between(0, 360))
  const { name: location, formattedAddress: _, ...addressParts } = addressInGazetteer(point)
  const others = examplePeople.filter((person) => person !== owner && !person.absence)
  const likes = dice
    .shuffled(others)
    .slice(0, dice.pick([0, 0, 1, 1, 2, 2, 3, 4, 6]))
    .map((person) => ({ by: personId(person), at: sincePosted() }))
  const views = viewsByDay(dice, postedAt, now)

  const fields: Product = {
    name,
    description,
    price,
    currency: 'GBP',
    category: reference('category', categoryId(category)),
    owner: reference('tolvane_user', personId(owner)),
    seller: reference('tolvane_user', personId(owner)),
    product_status: state === 'sold' ? STATUS_SOLD : STATUS_ACTIVE,
    disabled: state === 'removed',
    is_shutdown: false,
    inventory_state: typeof stock === 'number' ? 'quantity' : (stock ?? 'disabled'),
    inventory: typeof stock === 'number' ? stock : undefined,
    geo: geoPoint(point),
    display_geo: blurred(geoPoint(point), LISTING_BLUR_METRES),
    location,
    grg_addr_components: addressParts,
    specific_data: details,
    ...mediaFields(pictures),
    likeCount: likes.length,
    topic_count: 0,
    offer_count: 0,
    glance_view: sum(views.map((day) => day.glance_count)),
    detail_view: sum(views.map((day) => day.detail_count)),
  }
  const id = listingId(listing)
  const envelope = { ownerId: personId(owner), createdAt: new Date(postedAt) }
  return {
    listing,
    id,
    product: reference('product', id),
    envelope,
    fields,
    pictures,
    likes,
    views,
    seenAt: sincePosted(),
  }
}

/** The fields that say where a listing lies when the examples are around this point. */
export function placeOf(listing: ExampleListing, centre: LatLng) {
  const { geo, display_geo, location, grg_addr_components } = plan(listing, [], centre, Date.now()).fields
  return { geo, display_geo, location, grg_addr_components }
}

/** The example listings around a point, with all that belongs to them. The example people must exist. */
export async function insertListings(context: Context, pictures: ListingPictures, centre: LatLng) {
  const { records, query } = context
  const now = Date.now()
  const plans = exampleListings.map((listing) => plan(listing, pictures.get(listing.name) ?? [], centre, now))

  const products = await records.insertMany(
    'product',
    plans.map(({ id, envelope, fields }) => ({ id, ...envelope, fields })),
  )
  await writeKeywords(context, products)
  await records.insertMany(
    'productImage',
    plans.flatMap(({ id, product, envelope, pictures }) =>
      pictures.map((picture, order) => ({
        id: fixedId(`picture ${order} of ${id}`),
        ...envelope,
        fields: { product, order, ...picture },
      })),
    ),
  )
  await records.insertMany(
    'product_like',
    plans.flatMap(({ id, product, likes }) =>
      likes.map(({ by, at }) => ({
        id: fixedId(`like of ${id} by ${by}`),
        ownerId: by,
        createdAt: at,
        fields: { product, tolvane_user: reference('tolvane_user', by) },
      })),
    ),
  )

  await noteInterest(
    context,
    plans.flatMap(({ id, likes }) => likes.map(({ by }) => ({ product_id: id, person_id: by }))),
  )

  for (const { id, product, listing } of plans) {
    if (listing.hasWebName) await giveWebName(context, { recordType: 'product', _id: id }, listing.name)
    if (!listing.boost) continue
    const type = BOOST_TYPES[listing.boost]
    const boostPlan = reference('product_promotion_plan', boostPlanId(type, BOOST_DAYS))
    const expiry_date = new Date(now + BOOST_DAYS * DAY_MS)
    await records.insert(
      'product_promotion',
      { product, plan: boostPlan, type, expiry_date },
      { id: fixedId(`boost of ${id}`) },
    )
  }

  const days = plans.flatMap(({ id, views }) => views.map((day) => ({ product_id: id, ...day })))
  await query(
    sql`insert into product_view_day select * from jsonb_populate_recordset(null::product_view_day, ${json(days)})`,
  )

  const seen = diceFor('view history')
    .shuffled(plans.filter(({ listing, envelope }) => !listing.state && envelope.ownerId !== personId(buyer)))
    .slice(0, SEEN_BY_THE_BUYER)
    .map(({ id, seenAt }) => ({ person_id: personId(buyer), product_id: id, viewed_at: seenAt }))
  await query(
    sql`insert into product_view select * from jsonb_populate_recordset(null::product_view, ${json(seen)})`,
  )
  await recountPeople(context, examplePeople.map(personId))
}
