import { describe, expect, onTestFinished, test } from 'vitest'
import type { FeedOrder, FeedRequest } from '../../contract/listings/feeds'
import { BOOST_FAR_AWAY, BOOST_NEARBY, STATUS_SOLD } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { geoPoint, reference } from '../../contract/values'
import { ErrorCode } from '../../contract/wire/errors'
import { records, runSql } from '../../testing/backstage'
import {
  chatAbout,
  minutesAgo,
  namesIn,
  type Offer,
  openMarket,
  pagesOf,
  referenceTo,
} from '../../testing/market'
import { registeredPerson } from '../../testing/people'
import { pointFrom } from '../places/geometry'
import { boostPlanId } from '../seed/basics'

const HOME = 'tolvane:queryProductsNearby'

test('shows what is on sale and then what was lately sold, of active people who are not blocked', async () => {
  const { post, read, reader, seller } = await openMarket()
  const sold = await post('just sold')
  await records.update(sold, { product_status: STATUS_SOLD })
  await post('on sale')
  await post('own', { by: reader })
  const old = await post('long sold', { product_status: STATUS_SOLD, createdAt: minutesAgo(3 * 1440) })
  await records.update(old, { likeCount: 1 })
  await post('removed', { disabled: true })
  await post('shut down', { is_shutdown: true, price: null, geo: null, display_geo: null })
  for (const active_state of ['deactivated', 'suspended', 'closed'] as const) {
    await post(active_state, { by: await registeredPerson({ account: { active_state } }) })
  }
  const [blocked, blocking] = [await registeredPerson(), await registeredPerson()]
  await records.insert('blocked_user', { block_by: reader.id, block_user: blocked.id })
  await records.insert('blocked_user', { block_by: blocking.id, block_user: reader.id })
  await post('blocked', { by: blocked })
  await post('blocking', { by: blocking })

  expect(await read(HOME)).toEqual(['on sale', 'own', 'just sold'])
  expect(await read(HOME, { include_sold: false })).toEqual(['on sale', 'own'])
  expect(await read(HOME, { include_sold: false }, seller)).toEqual(['on sale', 'own', 'blocked', 'blocking'])
  expect(await read('tolvane:queryProductsOfUser', { tolvane_user_typed_id: seller.reference.id })).toEqual([
    'on sale',
    'just sold',
    'long sold',
  ])
})

test('what is sold while somebody reads on keeps its place, and comes once', async () => {
  const { post, page } = await openMarket()
  const listings = await Promise.all(['1', '2', '3'].map((name) => post(name)))
  const first = await page(HOME, { limit: 2 })
  for (const listing of listings) await records.update(listing, { product_status: STATUS_SOLD })
  const second = await page(HOME, { limit: 2, page_info: first.page_info })
  expect(namesIn([first, second])).toEqual(['1', '2', '3'])
  expect(second.page_info.has_next_page).toBe(false)
})

test('others get neither the true point nor a distance, order or radius that tells it', async () => {
  const { post, page, read, centre, seller } = await openMarket()
  await post('seems far', { metres: 400, geo: geoPoint(pointFrom(centre, 250, 0)) })
  await post('seems near', { metres: 300, geo: geoPoint(pointFrom(centre, 450, 0)) })

  const [listing] = (await page(HOME)).records
  expect(listing?.geo).toEqual(listing?.display_geo)
  expect(listing?.$transient).toMatchObject({
    distance: expect.closeTo(400),
    owner: { _id: seller.id },
    category: { key: 'toys' },
  })
  expect((await page(HOME, {}, seller)).records[0]?.$transient?.distance).toBeCloseTo(250)
  expect(await read(HOME, { sort_order: ['nearest'] })).toEqual(['seems near', 'seems far'])
  expect(await read(HOME, { custom_radius: 350 })).toEqual(['seems near'])
})

describe('sort orders', () => {
  // Listing 0 is the newest; 1 to 3 share one moment, and every key has ties across the ends of pages.
  test.each<[FeedOrder, number[]]>([
    ['nearest', [2, 1, 1, 1, 3, 1, 2]],
    ['lowest-price', [5, 0.1, 0.1, 0.1, 0, 5, 0]],
    ['highest-price', [-5, -0.1, -0.1, -0.1, 0, -5, -7]],
    ['most-liked', [0, -1, -1, -1, -2, 0, -2]],
    ['recently-liked', [0, -1, -1, -1, -2, 0, -3]],
    ['most-chatted', [0, -1, -1, -1, -2, 0, -2]],
    ['recently-chatted', [0, -1, -1, -1, -2, 0, -3]],
    ['recently-viewed', [0, -1, -1, -1, -2, 0, -3]],
    ['recently-added', [0, 0, 0, 0, 0, 0, 0]],
  ])('%s is paged to the end without a gap or a repeat', async (order, ranks) => {
    const { post, read, reader } = await openMarket()
    const start = minutesAgo(30).getTime()
    const listings = await Promise.all(
      ranks.map(async (rank, index) => {
        const createdAt = new Date(start - (index <= 3 ? Math.min(index, 1) : index))
        const size = Math.abs(rank)
        const listing = await post(String(index), { createdAt, price: size, metres: 1000 * size })
        for (let step = 1; step <= size && !/price|nearest/.test(order); step++) {
          const [product, at, person] = [
            referenceTo(listing),
            new Date(start + step),
            reference('tolvane_user', `fan${step}`),
          ]
          if (order.endsWith('liked'))
            await records.insert('product_like', { product, tolvane_user: person }, { createdAt: at })
          if (order.endsWith('viewed'))
            await runSql`insert into product_view values (${reader.id}, ${listing._id}, ${at})`
          if (order.endsWith('chatted')) await chatAbout(listing, person.id, at)
        }
        return { rank, listing }
      }),
    )
    const expected = listings
      .toSorted(
        (a, b) =>
          a.rank - b.rank ||
          +b.listing.createdAt - +a.listing.createdAt ||
          (a.listing._id < b.listing._id ? 1 : -1),
      )
      .map(({ listing }) => listing.name)
    expect(await read(HOME, { sort_order: [order] })).toEqual(expected)
  })

  test('nearest keeps its order through thin country, a crowd and an empty stretch', async () => {
    const { post, read, centre } = await openMarket()
    const spread = (count: number, from: number, step: number) =>
      Array.from({ length: count }, (_, index) => from + index * step)
    const distances = [...spread(70, 10, 30), ...spread(200, 2200, 0.1), ...spread(50, 8000, 20)]
    for (const [index, metres] of distances.entries())
      await post(`${metres}`, { display_geo: geoPoint(pointFrom(centre, metres, index * 97)) })
    expect(await read(HOME, { sort_order: ['nearest'], limit: 15 })).toEqual(distances.map(String))
  })

  test.each<FeedOrder>(['recently-added', 'nearest', 'lowest-price', 'most-liked'])(
    '%s: new listings, new likes and a reader who walks on do not shift the pages',
    async (order) => {
      const { post, page, centre, reader } = await openMarket()
      const listings = await Promise.all([1, 2, 3, 4].map((n) => post(`${n}`, { price: n, metres: n * 100 })))
      const first = await page(HOME, { limit: 2, sort_order: [order] })
      await post('new', { createdAt: new Date(Date.now() + 1), price: 3, metres: 300 })
      await reader.call('tolvane:likeProduct', listings[3]?.id ?? '')
      const second = await page(HOME, {
        limit: 2,
        sort_order: [order],
        page_info: first.page_info,
        geo_location: pointFrom(centre, 400, 0),
      })
      expect(namesIn([first, second])).toEqual(['1', '2', '3', '4'])
      expect(second.page_info).toEqual({ has_next_page: false, cursor: null })
    },
  )
})

test('a cursor that is broken, altered or of another feed is refused', async () => {
  const { post, page } = await openMarket()
  await Promise.all([post('one'), post('two')])
  const cursor = (await page(HOME, { limit: 1 })).page_info.cursor ?? ''
  const inside = JSON.parse(Buffer.from(cursor, 'base64url').toString())
  const altered = (change: object) =>
    Buffer.from(JSON.stringify({ ...inside, ...change })).toString('base64url')
  for (const wrong of [
    'rubbish',
    altered({ order: 'price; --' }),
    altered({ asOf: 9e15 }),
    altered({ feed: 'search' }),
  ]) {
    await expect(page(HOME, { page_info: { has_next_page: true, cursor: wrong } })).rejects.toMatchObject({
      code: ErrorCode.Malformed,
    })
  }
})

describe('reach', () => {
  const spread = async () => {
    const market = await openMarket()
    const country = `X${Math.random().toString(36).slice(2, 9).toUpperCase()}`
    for (const km of [103, 101.5, 99, 6, 4, 1]) {
      await market.post(`${km}`, {
        by: market.seller,
        metres: km * 1000,
        kind: 'services',
        grg_addr_components: { countryCode: km === 101.5 ? 'ZZ' : country },
      })
    }
    // At such distances the listings of other tests may lie in between.
    const own = (pages: Parameters<typeof namesIn>[0]) =>
      pages.flatMap((page) =>
        page.records.filter(({ ownerID }) => ownerID === market.seller.id).map(({ name }) => Number(name)),
      )
    const ask = (request: Partial<FeedRequest>) =>
      pagesOf((page_info) =>
        market.page(HOME, {
          limit: 2,
          custom_radius: undefined,
          category_keys: ['services'],
          country_code: country,
          page_info,
          ...request,
        }),
      )
    return async (request: Partial<FeedRequest>) => own(await ask(request))
  }

  test.each<[string, Partial<FeedRequest>, number[]]>([
    ['far is 100 km', {}, [99, 6, 4, 1]],
    ['a custom radius wins', { custom_radius: 4500 }, [4, 1]],
    [
      'section 0 of a near feed is 5 km',
      { geo_radius_type: 'near', section: 0, should_use_global_feed: true },
      [4, 1],
    ],
    ['section 1 is what lies beyond', { geo_radius_type: 'near', section: 1 }, [99, 6]],
    [
      'the country, then the world, follow nearest first',
      { custom_radius: 5000, should_use_global_feed: true },
      [4, 1, 6, 99, 103, 101.5],
    ],
    [
      'without a country the world follows',
      { should_use_global_feed: true, country_code: undefined },
      [99, 6, 4, 1, 101.5, 103],
    ],
  ])('%s', async (_, request, expected) => {
    expect(await (await spread())(request)).toEqual(expected)
  })

  test.each([
    { lat: 70, lng: 179.999 },
    { lat: 89.999, lng: 10 },
  ])('the radius reaches across the date line and the pole: %o', async (centre) => {
    const { post, read, seller } = await openMarket(centre)
    // The same place serves again when the test is repeated.
    onTestFinished(async () => {
      await seller.call('tolvane:unlistMyProduct')
    })
    for (const bearing of [0, 90])
      await post(`${bearing}`, { display_geo: geoPoint(pointFrom(centre, 3000, bearing)) })
    expect(await read(HOME)).toEqual(['0', '90'])
    expect(await read(HOME, { sort_order: ['nearest'], limit: 1 })).toHaveLength(2)
  })
})

describe('boosts', () => {
  const boost = (listing: RecordOf<'product'>, type = BOOST_NEARBY, expiry_date = minutesAgo(-60)) =>
    records.insert('product_promotion', {
      product: referenceTo(listing),
      plan: reference('product_promotion_plan', boostPlanId(type, 1)),
      type,
      expiry_date,
    })

  test('in a search bring forward only what has the words', async () => {
    const { post, reader, centre } = await openMarket()
    for (const name of ['a', 'b', 'c', 'd']) await post(name, { description: 'Dried éclair tin' })
    await boost(await post('Éclair tins', { description: 'DRY' }))
    await boost(await post('Laundry éclair tin'))
    const found = await reader.call('tolvane:searchProducts', {
      geo_location: centre,
      limit: 48,
      keywords: ['dry éclairs, tinned'],
      category_ids: [],
      optional_category_ids: [],
      excluded_product_ids: [],
      start_price: null,
      end_price: null,
    })
    expect(namesIn([found])).toEqual(['a', 'b', 'c', 'Éclair tins', 'd'])
  })

  test.each([5, 48])(
    'take one place in eight from the fourth on, in full pages of %i, and no listing comes twice',
    async (limit) => {
      const { post, page } = await openMarket()
      const listings = await Promise.all(Array.from({ length: 30 }, (_, index) => post(`${index}`)))
      await Promise.all(listings.slice(24).map((listing) => boost(listing)))

      const pages = await pagesOf((page_info) => page(HOME, { limit, page_info }))
      const names = namesIn(pages).map(Number)
      const places = pages.flatMap((it, index) => it.extra_records_position.map((at) => index * limit + at))
      expect(places).toEqual([3, 11, 19, 27])
      expect(places.every((at) => Number(names[at]) >= 24)).toBe(true)
      expect(pages.map((it) => it.records.length)).toEqual(limit === 5 ? [5, 5, 5, 5, 5, 5] : [30])
      const ordinary = names.filter((_, at) => !places.includes(at))
      expect(ordinary).toEqual(ordinary.toSorted((a, b) => a - b))
      expect(new Set(names).size).toBe(30)
      expect(
        pages.flatMap((it) =>
          it.product_promotion_records?.map((promotion) => promotion.$transient?.plan?.days),
        ),
      ).toEqual([1, 1, 1, 1, 1, 1])
    },
  )

  test.each<
    [
      string,
      Pick<Offer, 'metres' | 'price' | 'product_status'> & {
        type?: number
        ended?: Date
        feed?: 'tolvane:queryProductsOfUser'
      },
      boolean,
    ]
  >([
    ['a nearby boost within 5 km', { metres: 4900 }, true],
    ['a nearby boost beyond', { metres: 5100 }, false],
    ['a far boost beyond', { metres: 5100, type: BOOST_FAR_AWAY }, true],
    ['an ended boost', { ended: minutesAgo(1) }, false],
    ['a listing that the feed would not show', { price: 3 }, false],
    ['a sold listing', { product_status: STATUS_SOLD }, false],
    ['a boost in a profile', { feed: 'tolvane:queryProductsOfUser' }, false],
  ])('%s', async (_, { type, ended, feed = 'tolvane:queryProductsFree' as const, ...offer }, isPlaced) => {
    const { post, page, seller } = await openMarket()
    await Promise.all(['a', 'b', 'c', 'd'].map((name) => post(name, { price: 0 })))
    await boost(await post('boosted', { price: 0, ...offer }), type, ended)
    const reply = await page(feed, { limit: 4, tolvane_user_typed_id: seller.reference.id })
    expect([namesIn([reply])[3], reply.extra_records_position]).toEqual(
      isPlaced ? ['boosted', [3]] : ['d', []],
    )
  })
})
