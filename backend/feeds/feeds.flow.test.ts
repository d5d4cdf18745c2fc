import { describe, expect, test } from 'vitest'
import { blurred, PERSON_BLUR_METRES } from '../../contract/blur'
import type { FeedFunctionName, FeedRequest, SearchRequest } from '../../contract/listings/feeds'
import { STATUS_SOLD } from '../../contract/listings/listingRecords'
import { geoPoint, reference, type TypedId, toLatLng } from '../../contract/values'
import { ErrorCode } from '../../contract/wire/errors'
import { backstage, records, runSql } from '../../testing/backstage'
import {
  chatAbout,
  type Market,
  minutesAgo,
  namesIn,
  openMarket,
  pagesOf,
  referenceTo,
} from '../../testing/market'
import { anonymousPerson, type Person, registeredPerson } from '../../testing/people'
import { metresBetween, pointFrom } from '../places/geometry'
import { categoryId } from '../seed/basics'

const FAR_AWAY = { metres: 500_000 }

async function groupOf(members: Person[], is_public = false) {
  const { _id } = await records.insert('group', { name: 'Street', is_public, member_count: members.length })
  const group = reference('group', _id)
  for (const member of members) {
    await records.insert('group_tolvane_user', { group, tolvane_user: member.reference, role: 'member' })
  }
  const add = async (listing: Promise<{ _id: string }>, at = minutesAgo(1)) =>
    runSql`insert into group_product values (${_id}, ${(await listing)._id}, ${at})`
  const share = async (listing: Promise<{ _id: string }>) =>
    records.insert('product_team', { product: referenceTo(await listing), group })
  return { request: { group_typed_id: group.id }, add, share }
}

const like = async (person: Person, listing: Promise<{ _id: string }>, createdAt = minutesAgo(1)) =>
  records.insert(
    'product_like',
    { product: referenceTo(await listing), tolvane_user: person.reference },
    { createdAt },
  )

const view = (person: Person, { id }: { id: TypedId<'product'> }, at = minutesAgo(1)) =>
  person.call('tolvane:saveProductViewHistory_v2', {
    product_view_histories: [{ product_typed_id: id, viewed_at: at.getTime(), is_my_product: false }],
  })

const search = ({ reader, centre }: Market, request: Partial<SearchRequest>, as = reader) =>
  pagesOf((page_info) =>
    as.call('tolvane:searchProducts', {
      geo_location: centre,
      custom_radius: 10_000,
      geo_radius_type: 'far',
      limit: 2,
      keywords: [],
      category_ids: [],
      optional_category_ids: [],
      excluded_product_ids: [],
      start_price: null,
      end_price: null,
      page_info,
      ...request,
    }),
  )

/**
 * A feed, the names that it should show, and what sets the scene and answers the request. A listing called "other" is
 * always on sale too.
 */
const CONTENTS: [
  FeedFunctionName,
  string[],
  (market: Market) => Promise<Partial<FeedRequest> | undefined>,
][] = [
  [
    'tolvane:queryNewProducts',
    ['bike', 'pan'],
    async ({ post }) => {
      await Promise.all([post('bike', { kind: 'bicycles' }), post('pan', { kind: 'kitchen' })])
      return { category_keys: ['kitchen', 'bicycles'] }
    },
  ],
  [
    'tolvane:queryProductsFree',
    ['gift'],
    async ({ post }) => {
      await Promise.all([post('gift', { price: 0 }), post('job', { price: 0, kind: 'jobs' })])
    },
  ],
  [
    'tolvane:queryProductsOfUser',
    ['far away'],
    async ({ post }) => {
      const by = await registeredPerson()
      await post('far away', { by, ...FAR_AWAY })
      return { tolvane_user_typed_id: by.reference.id }
    },
  ],
  [
    'tolvane:queryProductsWithLikes',
    ['twice', 'once'],
    async ({ post, reader }) => {
      const [once, twice] = [post('once'), post('twice')]
      const fan = await registeredPerson({ profile: { mobile_verified: true } })
      await Promise.all([like(reader, once), like(reader, twice), like(fan, twice)])
    },
  ],
  [
    'tolvane:queryProductsWithChats',
    ['asked about'],
    async ({ post, reader }) => {
      await chatAbout(await post('asked about'), reader.id)
    },
  ],
  [
    'tolvane:queryProductsLiked',
    ['liked last', 'liked first'],
    async ({ post, reader }) => {
      const [fan, first] = [await registeredPerson(), post('liked first')]
      await like(fan, first, minutesAgo(9))
      await like(fan, post('liked last', FAR_AWAY), minutesAgo(5))
      await Promise.all([like(reader, first), like(reader, post('liked by the reader'))])
      return { tolvane_user_typed_id: fan.reference.id }
    },
  ],
  [
    'tolvane:queryProductsFollowing',
    ['open'],
    async ({ post, reader, seller }) => {
      await runSql`insert into follow values (${seller.id}, ${reader.id})`
      for (const name of ['open', 'hidden']) {
        const by = await registeredPerson({
          account: name === 'hidden' ? { hide_items_from_friends: true } : {},
        })
        await runSql`insert into follow values (${reader.id}, ${by.id})`
        await post(name, { by, ...FAR_AWAY })
      }
    },
  ],
  [
    'tolvane:queryProductsOfGroup_v2',
    ['red lamp'],
    async ({ post, reader }) => {
      const { request, add } = await groupOf([reader])
      await Promise.all([add(post('red lamp', FAR_AWAY)), add(post('chair')), post('lamp outside')])
      return { ...request, keyword: 'Lam' }
    },
  ],
  [
    'tolvane:queryAddToGroupProducts',
    ['to add'],
    async ({ post, reader: by }) => {
      const { request, add } = await groupOf([by])
      await Promise.all([
        post('to add', { by }),
        add(post('in it', { by })),
        post('sold', { by, product_status: STATUS_SOLD }),
      ])
      return request
    },
  ],
  [
    'tolvane:queryMyListingsInGroup',
    ['added last', 'added first'],
    async ({ post, reader: by }) => {
      const { request, add } = await groupOf([by])
      await add(post('added first', { by }), minutesAgo(9))
      await Promise.all([add(post('added last', { by })), add(post('of another')), post('outside', { by })])
      return request
    },
  ],
  [
    'tolvane:queryViewedProducts',
    ['seen again', 'seen once'],
    async ({ post, reader }) => {
      const [once, again] = [await post('seen once'), await post('seen again', FAR_AWAY)]
      await Promise.all([
        view(reader, again, minutesAgo(9)),
        view(reader, once, minutesAgo(5)),
        view(reader, again),
      ])
      await view(await registeredPerson(), await post('seen by another'))
    },
  ],
  [
    'tolvane:queryProductsWithTeam',
    ['my team far', 'my team', 'their team'],
    async ({ post, reader, seller }) => {
      const [mine, theirs] = [await groupOf([reader]), await groupOf([seller])]
      await Promise.all([
        theirs.share(post('their team')),
        mine.share(post('my team far', FAR_AWAY)),
        mine.share(post('my team')),
      ])
    },
  ],
  [
    'tolvane:queryPersonalizedProducts',
    ['pan', 'spade', 'brass trumpet', 'brass hook', 'blue canoe'],
    async (market) => {
      const { post, reader } = market
      await post('pan', { kind: 'kitchen' })
      await post('spade', { kind: 'garden' })
      await view(reader, await post('pot', { kind: 'kitchen', ...FAR_AWAY }))
      await like(reader, post('rake', { kind: 'garden', ...FAR_AWAY }))
      const alike = [await post('brass trumpet', { kind: 'crafts-art' }), await post('brass hook')] as const
      await backstage.writeKeywords(alike)
      await view(reader, alike[0])
      await post('blue canoe')
      await search(market, { keywords: ['cano'] })
      await view(reader, await post('long ago', { kind: 'bicycles' }), minutesAgo(31 * 1440))
    },
  ],
  [
    'tolvane:queryPersonalizedProducts',
    ['other'],
    async () => ({ should_use_global_feed: true, category_keys: ['community'] }),
  ],
]

test.each(CONTENTS)('%s holds %j', async (name, expected, prepare) => {
  const market = await openMarket()
  await market.post('other', { kind: 'community' })
  const request = await prepare(market)
  const names = await market.read(name, request)
  // With the global feed the listings of all other tests follow.
  expect(request?.should_use_global_feed ? names.slice(0, 1) : names).toEqual(expected)
})

test('a page tells what the reader likes and how many people a team has', async () => {
  const { post, page, reader, seller } = await openMarket()
  const [teamed, plain] = [post('teamed'), post('plain')]
  await (await groupOf([seller, reader])).share(teamed)
  await (await groupOf([reader, await registeredPerson()])).share(teamed)
  await Promise.all([like(reader, teamed), like(await registeredPerson(), plain)])

  const reply = await page('tolvane:queryProductsNearby')
  const [one, other] = [await teamed, await plain]
  expect(reply.product_like_map).toEqual({
    [one.id]: true,
    [one._id]: true,
    [other.id]: false,
    [other._id]: false,
  })
  expect(reply.records.map((listing) => listing.isLikedByMe)).toEqual([true, false])
  expect(reply.product_team_member_count_map).toEqual({ [one.id]: 3 })
})

test('mutual-aid posts come as listings, the own one first, at blurred points', async () => {
  const { page, centre, reader } = await openMarket()
  const offerHelp = async (owner: Person, metres: number) =>
    records.insert('mutual_aid', {
      owner: owner.reference,
      geo: geoPoint(pointFrom(centre, metres, 45)),
      street: 'Secret Lane',
      help_with_shopping: true,
      help_with_mail: false,
      help_with_chat: false,
      help_with_supplies: false,
    })
  const near = await offerHelp(await registeredPerson({ profile: { display_first_name: 'Nia' } }), 1000)
  const further = await offerHelp(await registeredPerson(), 3400)
  const own = await offerHelp(reader, 50_000)
  await offerHelp(await registeredPerson(), 7000)

  const request = { geo_radius_type: 'near', custom_radius: undefined, section: 0, limit: 1 } as const
  const pages = await pagesOf((page_info) =>
    page('tolvane:mutual_aid:query_nearby_mutual_aids', { ...request, page_info }),
  )
  const posts = pages.flatMap((it) => it.records)
  expect(posts.map(({ _id }) => _id)).toEqual([own._id, near._id, further._id])
  const shown = blurred(near.geo, PERSON_BLUR_METRES)
  expect(posts[1]).toMatchObject({
    recordType: 'product',
    $record_type: 'mutual_aid',
    name: 'Nia',
    geo: shown,
    $transient: {
      distance: expect.closeTo(metresBetween(centre, toLatLng(shown))),
      owner: { display_first_name: 'Nia' },
    },
  })
  expect(JSON.stringify(posts[1])).not.toContain('Secret Lane')
})

describe('rights', () => {
  const notAllowed = { code: ErrorCode.NotAllowed }

  test.each<FeedFunctionName>([
    'tolvane:queryProductsFollowing',
    'tolvane:queryAddToGroupProducts',
    'tolvane:queryMyListingsInGroup',
  ])('%s needs an account', async (name) => {
    const { page } = await openMarket()
    await expect(page(name, { group_typed_id: 'group/any' }, await anonymousPerson())).rejects.toMatchObject(
      notAllowed,
    )
  })

  test('outsiders get nothing of a private group, and of a public one the first page only', async () => {
    const { post, page, seller } = await openMarket()
    const GROUP = 'tolvane:queryProductsOfGroup_v2'
    await expect(page(GROUP, (await groupOf([seller])).request)).rejects.toMatchObject(notAllowed)

    const { request, add } = await groupOf([seller], true)
    await Promise.all([add(post('one')), add(post('two'))])
    expect(await page(GROUP, { ...request, limit: 1 })).toMatchObject({
      records: [{ name: 'one' }],
      page_info: { has_next_page: false },
    })
    const { page_info } = await page(GROUP, { ...request, limit: 1 }, seller)
    expect((await page(GROUP, { ...request, page_info })).records).toEqual([])
  })
})

describe('search', () => {
  const [RACK, BIKE, TRAY] = ['Bike-rack', 'Red bike', 'Éclair tray']

  test.each<[Partial<SearchRequest>, string[]]>([
    [{ keywords: [' '] }, [RACK, BIKE, TRAY]],
    [{ keywords: ['BIK'] }, [RACK, BIKE]],
    [{ keywords: ['bikes'] }, [RACK, BIKE]],
    [{ keywords: ['ike'] }, []],
    [{ keywords: ['bike, red'] }, [BIKE]],
    [{ keywords: ['rack', 'éclair'] }, [RACK, TRAY]],
    [{ keywords: ['steel'] }, [RACK, TRAY]],
    [{ keywords: ["red' & !(bike:*"] }, [BIKE]],
    [{ keywords: ['%'] }, []],
    [{ start_price: 20, end_price: 30 }, [BIKE, TRAY]],
    [{ end_price: 0 }, [RACK]],
    [{ keywords: ['steel'], category_ids: [categoryId('kitchen')] }, [TRAY]],
    [{ keywords: ['red'], optional_category_ids: [categoryId('kitchen')] }, [BIKE, TRAY]],
    [
      {
        keywords: ['steel', 'bike', 'tray'],
        optional_category_ids: [categoryId('kitchen')],
        sort_order: ['relevance'],
      },
      [TRAY, RACK, BIKE],
    ],
    [{ offset: 1, limit: 1 }, [BIKE, TRAY]],
  ])('%j finds %j', async (request, expected) => {
    const market = await openMarket()
    const { post } = market
    const [excluded] = await Promise.all([
      post('Excluded bike'),
      post(RACK, { price: 0, description: 'Of steel.' }),
      post(BIKE, { price: 20 }),
      post(TRAY, { price: 30, description: 'Stainless/steel', kind: 'kitchen' }),
      post('Sold bike', { product_status: STATUS_SOLD }),
    ])
    expect(namesIn(await search(market, { excluded_product_ids: [excluded._id], ...request }))).toEqual(
      expected,
    )
  })
})

test('a seller who goes along with page after page is never stale, and private copies stay their own', async () => {
  const { post, page, seller, reader } = await openMarket()
  await post('lamp')
  const ownerSeenBy = async (person: Person) =>
    (await page('tolvane:queryProductsNearby', {}, person)).records[0]?.$transient?.owner
  expect((await ownerSeenBy(reader))?.active_state).toBeUndefined()
  expect((await ownerSeenBy(seller))?.active_state).toBe('active')
  expect((await ownerSeenBy(reader))?.active_state).toBeUndefined()

  // Past the record store, so that not even the record's time tells of the change.
  await runSql`update tolvane_user set fields = fields || '{"shop_name": "Lamps"}' where _id = ${seller.id}`
  expect((await ownerSeenBy(reader))?.shop_name).toBe('Lamps')
})
