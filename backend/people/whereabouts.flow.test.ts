import { expect, test } from 'vitest'
import { blurred, LISTING_BLUR_METRES, PERSON_BLUR_METRES } from '../../contract/blur'
import type { FeedFunctionName } from '../../contract/listings/feeds'
import { geoPoint, type LatLng, NO_ID, toLatLng } from '../../contract/values'
import { chatFeedChannel } from '../../contract/wire/channels'
import { saveAlert } from '../../testing/alerts'
import { records } from '../../testing/backstage'
import { inboxOf, messagesOf, outgoing, writingAbout } from '../../testing/chats'
import { foundedGroup } from '../../testing/groups'
import { outboxOf, ownPlace, type Person, registeredPerson } from '../../testing/people'
import { sellerWithForm, uploadPhoto } from '../../testing/selling'
import { referenceTo, storedListing } from '../../testing/storedRecords'
import { metresBetween, pointFrom } from '../places/geometry'

const cellAt = (place: LatLng) => toLatLng(blurred(geoPoint(place), LISTING_BLUR_METRES))

const moveTo = (person: Person, geo: LatLng) => person.call('tolvane:update_user', { geo })

/** What a seller learns of somebody at `home` whose neighbour lives 200 metres away. */
const measurements: Record<string, (home: LatLng, cell: LatLng) => Promise<unknown>> = {
  async 'how many people are around a listing'(home, cell) {
    const [person, seller] = await Promise.all([registeredPerson(), registeredPerson()])
    await moveTo(person, home)
    const point = geoPoint(pointFrom(cell, 5000, 0))
    const { id } = await storedListing(seller, { geo: point, display_geo: point })
    const count = await seller.call('tolvane:queryNumberOfPeopleNearbyProduct', { product_typed_id: id })
    await moveTo(person, await ownPlace())
    return count
  },

  async 'how far a buyer is, however often they write and the seller moves the listing'(home, cell) {
    const [buyer, seller] = await Promise.all([registeredPerson(), registeredPerson()])
    const listing = await storedListing(seller)
    const distances = []
    for (const metres of [4000, 5000, 6000]) {
      const point = geoPoint(pointFrom(cell, metres, 0))
      await records.update(listing, { geo: point, display_geo: point })
      await buyer.call('tolvane:itemchat_send_message_v2', {
        ...outgoing('normal', 'Hello'),
        product_id: listing._id,
        buyer_id: buyer.id,
        owner_id: seller.id,
        sender_geo: home,
        sender_shared_location: true,
      })
      const [topic] = await seller.query('topic', { product: referenceTo(listing) })
      distances.push(Number(topic?.buyer_distance))
    }
    expect(Math.abs(Number(distances[0]) - 4000)).toBeLessThan(1500)
    expect(new Set(distances).size).toBe(1)
    return distances
  },

  async 'whose search alert a listing meets'(home, cell) {
    const { sell, seller } = await sellerWithForm()
    const [near, far] = await Promise.all([registeredPerson(), registeredPerson()])
    await saveAlert(near, cell, { search_keyword: 'bicycle' })
    await saveAlert(far, home, { search_keyword: 'bicycle', custom_radius: 5000 })
    const spot = cellAt(pointFrom(cell, 5000, 0))
    const { product } = await sell({ item_geo_lat: spot.lat, item_geo_lng: spot.lng })
    await expect.poll(() => outboxOf(near.id)).not.toEqual([])
    const page = { product_typed_id: product.id, limit: 20, offset: 0 }
    const { tolvane_users } = await seller.call('tolvane:fetch_product_interest_tolvane_users', page)
    return tolvane_users.some(({ _id }) => _id === far.id)
  },
}

test.each(Object.entries(measurements))('%s is the same for neighbours', async (_, measure) => {
  const cell = cellAt(await ownPlace())
  expect(await measure(pointFrom(cell, 100, 0), cell)).toEqual(await measure(pointFrom(cell, 100, 180), cell))
})

test('a buyer who writes from another town has no distance any more', async () => {
  const [buyer, seller, home] = [await registeredPerson(), await registeredPerson(), await ownPlace()]
  const listing = await storedListing(seller, { geo: geoPoint(home), display_geo: geoPoint(home) })
  const distances = []
  for (const sender_geo of [home, pointFrom(home, 90_000, 0), home]) {
    const ids = { product_id: listing._id, buyer_id: buyer.id, owner_id: seller.id }
    const where = { sender_geo, sender_shared_location: true }
    await buyer.call('tolvane:itemchat_send_message_v2', { ...outgoing('normal', 'Hello'), ...ids, ...where })
    const [topic] = await seller.query('topic', { product: referenceTo(listing) })
    distances.push(topic?.buyer_distance)
  }
  expect(distances).toEqual([expect.any(Number), null, null])
})

test('what somebody posts from one place shows one point, however the phone wavers between cells', async () => {
  const { sell } = await sellerWithForm()
  const corner = pointFrom(cellAt(await ownPlace()), 550, 45)
  const shown = []
  for (const bearing of [0, 90, 180, 270]) {
    const spot = pointFrom(corner, 60, bearing)
    const { product } = await sell({ item_geo_lat: spot.lat, item_geo_lng: spot.lng })
    shown.push(product.display_geo)
  }
  expect(shown).toEqual(Array(4).fill(shown[0]))
})

/** Every pair of numbers that looks like a place, however it is written. */
function pointsIn(value: unknown): LatLng[] {
  if (typeof value !== 'object' || value === null) return []
  const { lat, latitude = lat, lng, longitude = lng } = value as Record<string, unknown>
  const own = typeof latitude === 'number' && typeof longitude === 'number'
  return [...(own ? [{ lat: latitude, lng: longitude }] : []), ...Object.values(value).flatMap(pointsIn)]
}

/** A home away from the middles of both its cells, so that no point comes near it by chance. */
async function ownHome(): Promise<LatLng> {
  const home = pointFrom(cellAt(await ownPlace()), 130, 45)
  const middle = toLatLng(blurred(geoPoint(home), PERSON_BLUR_METRES))
  return metresBetween(home, middle) > 110 ? home : ownHome()
}

test('nothing that a stranger is sent about somebody holds a point nearer than the blur', async () => {
  const { sell, seller: person, reader: stranger } = await sellerWithForm()
  const home = await ownHome()
  await moveTo(person, home)
  const listener = await stranger.subscribe(stranger.channel, chatFeedChannel(stranger.id), person.id)

  const { product } = await sell({ item_geo_lat: home.lat, item_geo_lng: home.lng })
  const { image_asset_name: picture } = await uploadPhoto(person)
  const { mutual_aid } = await person.call('tolvane:mutual_aid:submit_mutual_aid', {
    geo: home,
    country_code: 'GB',
    city: 'London',
    screenshot: picture,
    screenshot_share: picture,
    help_with_shopping: true,
    help_with_mail: false,
    help_with_chat: false,
    help_with_supplies: false,
    detailed_location: { postal_code: 'E3 4SS', location: 'Marsh Lane', street: '5 Marsh Lane' },
  })
  const group = await foundedGroup([person], { is_public: true, name: 'Home', geolocation: home })
  const write = writingAbout(product, stranger.id)
  const { message_record } = await write(stranger, 'Hello')
  await write(person, 'Hello back')
  const chat_typed_id = message_record.topic?.id ?? NO_ID

  const around = { geo_location: pointFrom(home, 900, 90), limit: 48 }
  const feed = (name: FeedFunctionName) =>
    stranger.call(name, {
      ...around,
      tolvane_user_typed_id: person.reference.id,
      sort_order: ['nearest'],
    })
  const page = { limit: 20, offset: 0 }
  const geo = around.geo_location
  const replies = await Promise.all([
    feed('tolvane:queryProductsNearby'),
    feed('tolvane:queryProductsOfUser'),
    feed('tolvane:mutual_aid:query_nearby_mutual_aids'),
    stranger.call('tolvane:searchProducts', {
      ...around,
      keywords: ['bicycle'],
      category_ids: [],
      optional_category_ids: [],
      excluded_product_ids: [],
      start_price: null,
      end_price: null,
    }),
    stranger.call('tolvane:nearby_users', { tolvane_user_typeless_id: null, ...geo, ...page }),
    stranger.call('tolvane:queryUsersByIds', { tolvaneUserTypedIds: [person.reference.id] }),
    stranger.call('tolvane:query_popular_groups', { geo, ...page }),
    stranger.call('tolvane:query_nearby_groups', { type: 'normal', geo, ...page }),
    stranger.call('tolvane:join_group_v2', { group_typed_id: group.id, group_token: null }),
    stranger.call('tolvane:fetch_item_chat', { product_id: product._id, topic_id: chat_typed_id }),
    stranger.call('tolvane:mutual_aid:query_mutual_aid_by_id', mutual_aid._id),
    stranger.call('tolvane:mutual_aid:start_direct_topic', { mutual_aid_id: mutual_aid._id }),
    stranger.query('product', { _id: product._id }),
    stranger.query('tolvane_user', { _id: person.id }),
    stranger.query('topic', { _id: chat_typed_id }),
    inboxOf(stranger),
    messagesOf(stranger, chat_typed_id),
  ])
  await expect.poll(() => listener.payloads.length).toBeGreaterThan(3)

  const metres = [...replies, listener.frames].map((part) =>
    Math.min(...pointsIn(part).map((point) => metresBetween(point, home))),
  )
  expect(metres.slice(0, 4)).toEqual(Array(4).fill(expect.toSatisfy((nearest: number) => nearest < 1000)))
  expect(metres.filter((nearest) => nearest < 100)).toEqual([])
  await listener.close()
})
