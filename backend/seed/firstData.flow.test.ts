import { afterAll, beforeAll, expect, test } from 'vitest'
import { deriveTopicState } from '../../contract/deals/topicStates'
import { CATEGORIES } from '../../contract/listings/categories'
import { CATEGORY_IDS, NEW_LISTING, STATUS_ACTIVE, STATUS_SOLD } from '../../contract/listings/listingRecords'
import type { RecordOf, RecordType } from '../../contract/records'
import { type LatLng, reference, toLatLng } from '../../contract/values'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { anonymousPerson, Person, stranger } from '../../testing/people'
import { sql } from '../database/sql'
import { metresBetween } from '../places/geometry'
import { DEFAULT_HOME_PLACE } from '../settings'
import type { Backend } from '../startBackend'
import { exampleListings } from './exampleListings'
import { openExampleLogins } from './exampleLogins'
import { fillFirstData } from './firstData'
import { TRENDING_PHRASES } from './trendingPhrases'

let backend: Backend
let filled: string[][]

const all = <Type extends RecordType>(type: Type) =>
  backend.services.transaction(({ records }) => records.find(type))

const isOnSale = (product: RecordOf<'product'>) =>
  product.product_status === STATUS_ACTIVE && !product.disabled

const within = async (metres: number, centre: LatLng) =>
  (await all('product')).filter(({ geo }) => geo && metresBetween(toLatLng(geo), centre) <= metres)

// Not in the run's back end: the other tests count on an empty map.
beforeAll(async () => {
  backend = await startTestBackend()
  backend.services.settings.exampleData = true
  filled = await Promise.all([fillFirstData(backend.services), fillFirstData(backend.services)])
})

afterAll(() => backend.stop())

test('every back end has the categories and options that the app starts with', async () => {
  const categories = await stranger().query('category')
  expect(categories.map(({ _id }) => _id)).toEqual(expect.arrayContaining(Object.values(CATEGORY_IDS)))
  const [areas] = await stranger().query('options', { key: 'iapProductPromotionLocations' })
  expect(JSON.parse(areas?.value ?? '')).toContainEqual({ ...DEFAULT_HOME_PLACE, radius: 10_000 })
})

test('two starts at once fill once, and a later one not at all', async () => {
  expect(filled.flat()).toEqual(['examples'])
  expect(await fillFirstData(backend.services)).toEqual([])
  expect(await within(20_000, DEFAULT_HOME_PLACE)).toHaveLength(exampleListings.length)
})

test('a category of a later version takes its place in a database that is filled', async () => {
  const shown = async () =>
    (await all('category')).sort((a, b) => a.category_order - b.category_order).map(({ key }) => key)
  await backend.services.transaction(async ({ records }) => {
    await records.deleteWhere('category', { key: 'bicycles' })
    for (const category of await records.find('category'))
      await records.update(category, { category_order: category.category_order - 1 })
  })
  await Promise.all([fillFirstData(backend.services), fillFirstData(backend.services)])
  expect(await shown()).toEqual(Object.keys(CATEGORIES))
})

test('so does an option, and one that was changed stays', async () => {
  await backend.services.transaction(async ({ records }) => {
    await records.deleteWhere('options', { key: 'tolvaneTwitter' })
    for (const option of await records.find('options', { key: 'tolvaneInstagram' }))
      await records.update(option, { value: 'changed' })
  })
  await Promise.all([fillFirstData(backend.services), fillFirstData(backend.services)])
  const options = (await all('options')).map(({ key, value }) => [key, value])
  expect(Object.fromEntries(options)).toMatchObject({
    tolvaneTwitter: 'tolvane',
    tolvaneInstagram: 'changed',
  })
})

test('every feed has something to show', async () => {
  const products = await within(20_000, DEFAULT_HOME_PLACE)
  for (const { id, key } of await all('category')) {
    expect(products.filter(({ category }) => category.id === id).length, key).toBeGreaterThanOrEqual(3)
  }
  const near = (await within(5000, DEFAULT_HOME_PLACE)).filter(isOnSale)
  expect(near.length).toBeGreaterThan(70)
  expect(near.filter(({ price, specific_data }) => price === 0 && !specific_data).length).toBeGreaterThan(3)
  expect(products.filter(({ product_status }) => product_status & STATUS_SOLD)).toHaveLength(8)
})

test('every phrase that the search proposes finds something', async () => {
  const visitor = await anonymousPerson(new URL(backend.url).origin)
  const empty: string[] = []
  for (const phrase of TRENDING_PHRASES) {
    const { records } = await visitor.call('tolvane:searchProducts', {
      geo_location: DEFAULT_HOME_PLACE,
      geo_radius_type: 'far',
      limit: 1,
      keywords: [phrase],
      category_ids: [],
      optional_category_ids: [],
      excluded_product_ids: [],
      start_price: null,
      end_price: null,
    })
    if (records.length === 0) empty.push(phrase)
  }
  expect(empty).toEqual([])
})

test('the two people to log in as have a chat in every stage, and finished deals with both ratings', async () => {
  const seen = new Set<string>()
  for (const { email, password } of await openExampleLogins(backend.services)) {
    const origin = new URL(backend.url).origin
    const me = new Person(
      await stranger(origin).call('tolvane:login_with_email', { email, password }),
      origin,
    )
    const { chat_feeds } = await me.call('tolvane:fetch_chat_feeds', {
      is_archived: false,
      limit: 50,
      updated_at_in_ms: null,
    })
    expect(chat_feeds.filter((row) => row.cached_message_count > 0).length).toBeOneOf([1, 2, 3])
    for (const { feed_type, $transient: { product, topic } = {} } of chat_feeds)
      seen.add(topic ? deriveTopicState({ meTypedId: me.reference.id, product, topic }) : feed_type)
  }
  expect([...seen].sort().join(' ')).toBe(
    'accepted_with_paypal buyer_offering_paypal direct group pay_via_paypal requested_for_pick_up search_alert seller_requested_cancel_deal ' +
      'seller_shipped state_counter_offering state_ended state_exchanged state_item_sold_to_other state_listing ' +
      'state_other_confirmed_exchange state_product_removed state_seller_counter_offering state_sold',
  )
  expect((await all('rating')).filter(({ other_rating }) => other_rating)).toHaveLength(30)
})

test('a visitor finds groups of every kind, with listings', async () => {
  const visitor = await anonymousPerson(new URL(backend.url).origin)
  const around = { geo: DEFAULT_HOME_PLACE, offset: 0, limit: 20 }
  const counts = (['normal', 'school', 'university'] as const).map(
    async (type) => (await visitor.call('tolvane:query_nearby_groups', { ...around, type })).groups.length,
  )
  expect(await Promise.all(counts)).toEqual([4, 8, 4])
  const stocked = await backend.services.database.query(sql`select distinct group_id from group_product`)
  expect(stocked).toHaveLength(18)
})

test('a visitor gets from a web name to the listing and its pictures', async () => {
  const visitor = await anonymousPerson(new URL(backend.url).origin)
  const [name] = await visitor.query('web_item_name', { assign_name: 'pink-town-bike' })
  const [bike] = await visitor.query('product', { _id: name?.entity_id ?? '' })
  for (const picture of [bike?.firstProductImage, bike?.$transient?.owner?.profilePic]) {
    expect((await fetch(picture?.url ?? '')).headers.get('content-type')).toBe('image/jpeg')
  }
})

test('five listings begin with a clip', async () => {
  const visitor = await anonymousPerson(new URL(backend.url).origin)
  const filmed = (await within(20_000, DEFAULT_HOME_PLACE)).filter((product) => product.is_first_media_video)
  expect(filmed).toHaveLength(5)
  for (const product of filmed) {
    const [shown] = await visitor.query('product', { _id: product._id })
    const clip = await fetch(shown?.first_video_asset?.url ?? '')
    expect(clip.headers.get('content-type')).toBe('video/mp4')
  }
})

test('the printed people can log in, with a password that is kept from start to start', async () => {
  const logins = await openExampleLogins(backend.services)
  expect(logins).toHaveLength(2)
  expect(await openExampleLogins(backend.services)).toEqual(logins)
  for (const { name, email, password } of logins) {
    const reply = await stranger(new URL(backend.url).origin).call('tolvane:login_with_email', {
      email,
      password,
    })
    expect(reply.priv_user.fullName).toBe(name)
  }
  const settings = { ...backend.services.settings, development: false }
  expect(await openExampleLogins({ ...backend.services, settings })).toEqual([])
})

test('counters agree with the records', async () => {
  const [products, likes, images] = [
    await all('product'),
    await all('product_like'),
    await all('productImage'),
  ]
  const { query } = backend.services.database
  const follows = await query<{ follower_id: string; followed_id: string }>(sql`select * from follow`)
  const views = await query<{ id: string; glance_view: number }>(
    sql`select product_id as id, sum(glance_count)::integer as glance_view from product_view_day group by 1`,
  )
  for (const product of products) {
    expect(product.likeCount).toBe(likes.filter((like) => like.product.id === product.id).length)
    expect(product.glance_view).toBe(views.find(({ id }) => id === product._id)?.glance_view)
    expect(images.filter((image) => image.product.id === product.id).length).toBeOneOf([2, 3, 4, 5])
  }
  for (const user of await all('tolvane_user')) {
    const own = products.filter(({ owner }) => owner.id === user.id)
    const followers = follows.filter((row) => row.followed_id === user._id).map((row) => row.follower_id)
    const followed = follows.filter((row) => row.follower_id === user._id).map((row) => row.followed_id)
    expect(user).toMatchObject({
      selling_count: own.filter(isOnSale).length,
      product_sold_count: own.length,
      product_like_count: likes.filter((like) => like.tolvane_user.id === user.id).length,
      follower_count: followers.length,
      following_count: followed.length,
      friend_count: followed.filter((id) => followers.includes(id)).length,
    })
  }
})

test('the examples follow the first device, whatever town is looked at, until somebody posts something', async () => {
  const [lisbon, leeds] = [
    { lat: 38.72, lng: -9.14 },
    { lat: 53.8, lng: -1.55 },
  ]
  const { origin } = new URL(backend.url)
  const [first, second] = [await anonymousPerson(origin), await anonymousPerson(origin)]
  const look = (geo_location: LatLng) =>
    second.call('tolvane:queryProductsNearby', { geo_location, section: 1, limit: 1 })
  const report = (person: Person, geo: LatLng) =>
    person.call('tolvane:sync_device_settings', {
      timezone_offset: 0,
      preferred_languages: [],
      app_version: '1',
      geo_source: 'device',
      geo,
    })
  const areIn = async (town: string, position: LatLng) => {
    const nearby = await within(21_000, position)
    expect(nearby).toHaveLength(exampleListings.length)
    expect(nearby.map(({ location }) => location).join()).toContain(town)
  }
  backend.services.settings.examplesTravel = true

  await Promise.all([look(lisbon), look({ ...lisbon, lat: lisbon.lat + 0.001 })])
  await areIn('Lisbon', lisbon)
  await report(first, lisbon)
  await report(second, leeds)
  await look(leeds)
  await areIn('Lisbon', lisbon)
  await report(first, DEFAULT_HOME_PLACE)
  await look(leeds)
  await areIn('London', DEFAULT_HOME_PLACE)

  const category = reference('category', CATEGORY_IDS.jobs)
  const owner = first.reference
  await backend.services.transaction(({ records }) =>
    records.insert('product', {
      ...NEW_LISTING,
      name: 'Kite',
      description: '',
      price: 5,
      currency: 'GBP',
      category,
      geo: null,
      display_geo: null,
      owner,
    }),
  )
  await report(first, lisbon)
  await look(lisbon)
  await areIn('London', DEFAULT_HOME_PLACE)
})
