import { randomUUID } from 'node:crypto'
import type { Context, Services } from '../../backend/context'
import { sql } from '../../backend/database/sql'
import { diceFor } from '../../backend/dice'
import { createPerson } from '../../backend/people/people'
import { openSession } from '../../backend/people/sessions'
import { pointFrom } from '../../backend/places/geometry'
import { boostPlanId, categoryId } from '../../backend/seed/basics'
import { exampleListings } from '../../backend/seed/exampleListings'
import { DAY_MS } from '../../backend/seed/insertListings'
import { blurred, LISTING_BLUR_METRES } from '../../contract/blur'
import { newTopic } from '../../contract/deals/chatRecords'
import {
  BOOST_FAR_AWAY,
  BOOST_NEARBY,
  NEW_LISTING,
  type Product,
  STATUS_ACTIVE,
  STATUS_SOLD,
} from '../../contract/listings/listingRecords'
import { asset, geoPoint, type LatLng, reference } from '../../contract/values'

const CITY_METRES = 30_000
const SELLERS = 2000
const BATCH = 2000

const dice = diceFor('city')
const oneOf = <Item>(items: readonly Item[]) => items[dice.whole(0, items.length - 1)] as Item
const picture = () => asset({ name: `${randomUUID()}.jpg`, url: '', contentType: 'image/jpeg' })

/** A listing made from one of the examples, with every field that a posted one has. */
function listing(centre: LatLng, ownerId: string): Product {
  const { name, description, price, category, details } = oneOf(exampleListings)
  const geo = geoPoint(pointFrom(centre, CITY_METRES * Math.sqrt(dice.between(0, 1)), dice.between(0, 360)))
  const [owner, cover, small] = [reference('tolvane_user', ownerId), picture(), picture()]
  return {
    ...NEW_LISTING,
    name,
    description,
    price,
    currency: 'GBP',
    category: reference('category', categoryId(category)),
    owner,
    seller: owner,
    product_status: dice.chance(0.1) ? STATUS_SOLD : STATUS_ACTIVE,
    disabled: dice.chance(0.03),
    geo,
    display_geo: blurred(geo, LISTING_BLUR_METRES),
    location: 'Bow, London',
    grg_addr_components: { countryCode: 'GB', city: 'London', locality: 'Bow', postalCode: 'E3' },
    specific_data: details,
    firstProductImage: cover,
    thumbnail: small,
    thumnail: small,
    firstImageWidth: 900,
    firstImageHeight: 1200,
  }
}

async function insertSellers(context: Context) {
  const ids: string[] = []
  while (ids.length < SELLERS) {
    const { priv_user } = await createPerson(context, {
      anonymous: false,
      profile: { display_full_name: 'Robin T.', display_first_name: 'Robin', profilePic: picture() },
      account: { active_state: dice.chance(0.02) ? 'deactivated' : 'active' },
    })
    ids.push(priv_user._id)
  }
  return ids
}

/** Of the listings one in 500 is boosted, one in 100 liked by the reader, and one in 5 by somebody else. */
async function insertBatch({ records }: Context, centre: LatLng, sellers: string[], readerId: string) {
  const inserted = await records.insertMany(
    'product',
    Array.from({ length: BATCH }, () => {
      const ownerId = oneOf(sellers)
      return {
        ownerId,
        createdAt: new Date(Date.now() - dice.between(0, 90) * DAY_MS),
        fields: listing(centre, ownerId),
      }
    }),
  )
  const some = (share: number) =>
    inserted.filter(() => dice.chance(share)).map(({ _id }) => reference('product', _id))
  const likes = (share: number, by: () => string) =>
    some(share).map((product) => ({ fields: { product, tolvane_user: reference('tolvane_user', by()) } }))
  await records.insertMany('product_like', [
    ...likes(1 / 100, () => readerId),
    ...likes(1 / 5, () => oneOf(sellers)),
  ])
  await records.insertMany(
    'product_promotion',
    some(1 / 500).map((product) => {
      const type = dice.pick([BOOST_NEARBY, BOOST_FAR_AWAY])
      const plan = reference('product_promotion_plan', boostPlanId(type, 7))
      return { fields: { product, plan, type, expiry_date: new Date(Date.now() + DAY_MS) } }
    }),
  )
}

/** Adds earlier chats, some of them about each listing. */
export async function fillChats(services: Services, buyersOfEach: number) {
  const listings = await services.database.query<{ _id: string; owner: string }>(
    sql`select _id, owner from product order by owner, _id`,
  )
  for (let round = 1; round <= buyersOfEach; round++) {
    // The listings are in order of their owners. So a hundred places further on stands somebody else's, and in each
    // round another's.
    const buyerOf = (index: number) => listings[(index + round * 100) % listings.length]?.owner ?? ''
    await services.transaction(async ({ records }) => {
      const chats = await records.insertMany(
        'topic',
        listings.map(({ _id, owner }, index) => ({
          fields: { ...newTopic(_id, owner, buyerOf(index)), state: 'state_listing' },
        })),
      )
      await records.insertMany(
        'message',
        chats.flatMap(({ _id, product_owner, product_buyer }) =>
          [product_buyer, product_owner, product_buyer].map((sender) => ({
            fields: {
              topic: reference('topic', _id),
              topic_id: _id,
              sender,
              type: 'normal',
              content: 'Hello',
            },
          })),
        ),
      )
      await records.insertMany(
        'chat_feed',
        chats.flatMap(({ _id, product, product_owner, product_buyer }) =>
          [product_owner, product_buyer].map((tolvane_user) => ({
            createdAt: new Date(Date.now() - dice.between(1, 90) * DAY_MS),
            fields: {
              ...{
                feed_type: 'normal',
                topic: reference('topic', _id),
                product,
                product_owner,
                product_buyer,
              },
              ...{ tolvane_user, cached_message_count: 0, is_archived: false },
            },
          })),
        ),
      )
    })
  }
  await services.database.query(sql`vacuum analyze`)
}

/** Fills a back end with a city's listings, and returns the token of a reader who has blocked five sellers. */
export async function fillCity(services: Services, centre: LatLng, listings: number): Promise<string> {
  const sellers = await services.transaction(insertSellers)
  const reader = await services.transaction(async (context) => {
    const { priv_user } = await createPerson(context, { anonymous: false })
    const blocks = sellers
      .slice(0, 5)
      .map((block_user) => ({ fields: { block_by: priv_user._id, block_user } }))
    await context.records.insertMany('blocked_user', blocks)
    return (await openSession(context, priv_user._id)).auth_response
  })
  for (let count = 0; count < listings; count += BATCH) {
    await services.transaction((context) => insertBatch(context, centre, sellers, reader.user_id))
  }
  await services.database.query(sql`vacuum analyze`)
  return reader.access_token
}
