import { expect, onTestFinished, test, vi } from 'vitest'
import { boostPlanId } from '../../backend/seed/basics'
import { BOOST_NEARBY } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { reference } from '../../contract/values'
import { ignore } from '../../device/core/settling'
import { restartApp, startAppWithSession } from '../../testing/app/appSession'
import { replying, scriptBackend, unreachable } from '../../testing/app/scriptedBackend'
import { records, runSql } from '../../testing/backstage'
import { minutesAgo, openMarket, referenceTo } from '../../testing/market'
import { backendOrigin, registeredPerson } from '../../testing/people'
import { initUser } from '../account/session/session'
import { LocalDatabase } from '../data/cache/LocalDatabase'
import { backendClient } from '../data/road/backendClient'
import { fetchAll } from '../deal/chats/itemChat'
import { likeProduct, unlikeProduct } from '../deal/likes'
import { watchCachedLikes } from '../shell/watchers/cachedLikes'
import { action, asyncAction, type PlainAction, type Thunk } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import type { AppStore } from '../store/currentStore'
import { getMe } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { storage } from '../store/storage/storage'
import { makeProductCellRecord } from './grid/productCellRecord'
import { historyAction } from './history/historyAction'
import { loadCachedPage } from './lists/feedCache'
import type { ListType, PageRequest } from './lists/feedSettings'
import { fetchProducts } from './lists/fetchProducts'
import { productListAction } from './lists/productListAction'
import { DUMMY_FETCH_STATE, getOverallEndReached } from './lists/productListFetchState'
import { getFetchState, getViewableProductTypelessIdsForUpload } from './lists/productListState'

const { viewedAProduct, sendProductViewHistoriesToServer } = historyAction
const HOME = { feedType: 'all', instanceKey: 'default' } as const
const network = (connectivityType: 'wifi' | 'none') =>
  action(ActionTypes.APP_SYNC_NET_INFO, { connectivityType })

/** A reader at a market of the listings "a" to "e": the later the letter, the older and the cheaper. */
async function openFeed() {
  const market = await openMarket()
  const listings = await Promise.all(
    [...'abcde'].map((name, index) => market.post(name, { price: 50 - index })),
  )
  const app = await startAppWithSession({ as: market.reader })

  function feedOf({ dispatch, getState }: AppStore) {
    const here = { location: market.centre, source: 'device', type: 'fresh' } as const
    dispatch(action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, here))
    const list = (feedType: ListType = 'all') =>
      getFetchState(getState(), { ...HOME, feedType }) ?? DUMMY_FETCH_STATE
    const request = { ...HOME, cacheKey: '', limit: 2, numberOfColumns: 2, categoryKeys: [], refresh: false }
    return {
      list,
      fetch: (changes?: Partial<PageRequest>) =>
        dispatch(
          fetchProducts({
            ...request,
            productInfo: { radius: 5000 },
            sortOrder: ['recently-added'],
            ...changes,
          }),
        ),
      names: (feedType?: ListType) =>
        list(feedType)
          .itemIdsBySection.flat()
          .map((id) => getEntity(getState(), 'product', id)?.name)
          .join(''),
    }
  }
  const [a, b] = listings as [RecordOf<'product'>, RecordOf<'product'>]
  return { ...app, ...feedOf(app.store), feedOf, market, a, b }
}

const onServer = ({ _id }: RecordOf<'product'>) => records.require('product', _id)

/** The next call reaches the server at once, but its reply waits until it is let through. */
function holdNextReply() {
  const realFetch = fetch
  const pass = (request: RequestInit) => realFetch(`${backendOrigin()}/api/fn`, request)
  let letThrough: (() => void) | undefined
  const requests = scriptBackend(async (request) => {
    const reply = await pass(request)
    await new Promise<void>((resolve) => {
      letThrough = resolve
    })
    return reply
  }, pass)
  return {
    requests,
    answered: () => expect.poll(() => letThrough).toBeDefined(),
    release: () => letThrough?.(),
  }
}

test('pages to the end without a listing twice, whatever is posted or asked for meanwhile', async () => {
  const { fetch, names, list, market } = await openFeed()
  await fetch({ refresh: true })
  await market.post('new', { createdAt: new Date() })
  await Promise.all([fetch(), fetch()])
  expect(names()).toBe('abcd')
  await fetch()
  await fetch()
  expect(names()).toBe('abcde')
  expect(getOverallEndReached(list())).toBe(true)
  await fetch({ refresh: true })
  expect(names()).toBe('newa')
})

test('only the last request counts', async () => {
  const { fetch, names } = await openFeed()
  await fetch({ refresh: true })
  await Promise.all([
    fetch(),
    fetch({ refresh: true }),
    fetch({ refresh: true, refreshNoMatterWhat: true, sortOrder: ['lowest-price'] }),
    fetch({ refresh: true }),
  ])
  expect(names()).toBe('ed')
})

test('a reply that was under way when its list turned stale leaves it stale', async () => {
  const { fetch, list, dispatch } = await openFeed()
  for (const refresh of [true, false]) {
    const fetching = fetch({ refresh, cacheKey: null })
    dispatch(productListAction.markAllProductListsAsStale())
    await fetching
    expect(list().isStale).toBe(true)
    await fetch({ refresh: true })
    expect(list().isStale).toBe(false)
  }
})

test.each<[string, PlainAction | Thunk]>([
  ['another order', productListAction.selectSortOrder({ feedType: 'all', name: 'lowest-price' })],
  ['a category', productListAction.selectCategories({ feedType: 'all', categoryKeys: ['toys'] })],
  ['a block', action(ActionTypes.BLOCK_USER, { tolvaneUserTypelessId: 'rogue' })],
  ['a logout', (dispatch) => void dispatch(asyncAction(ActionTypes.LOGOUT, Promise.resolve()))],
])('%s empties a list that is not on screen, and a late reply does not fill it again', async (_, change) => {
  const { fetch, names, list, dispatch } = await openFeed()
  await fetch({ refresh: true })
  dispatch(productListAction.selectSortOrder({ feedType: 'all', name: 'recently-added' }))
  expect(names()).toBe('ab')
  const nextPage = fetch()
  dispatch(change as Thunk)
  await nextPage
  expect([names(), list().isStale]).toEqual(['', true])
})

test('without a network a refresh leaves the listings, and a replacement does not', async () => {
  const { fetch, names, list, dispatch } = await openFeed()
  await fetch({ refresh: true })
  dispatch(network('none'))
  await fetch({ refresh: true })
  expect(names()).toBe('ab')
  await fetch({ refresh: true, replace: true })
  expect([names(), list().failed]).toEqual(['', 'refresh'])
})

test('the feeds of friends and of teams hold their own listings only', async () => {
  const { fetch, names, market, b } = await openFeed()
  const friend = await registeredPerson()
  await market.post('f', { by: friend })
  await runSql`insert into follow values (${market.reader.id}, ${friend.id})`
  const { _id } = await records.insert('group', { name: 'Street', is_public: false, member_count: 0 })
  await records.insert('product_team', { product: referenceTo(b), group: reference('group', _id) })
  await Promise.all([fetch({ feedType: 'friend' }), fetch({ feedType: 'with-team' })])
  expect([names('friend'), names('with-team')]).toEqual(['f', 'b'])
})

test('without a network the next start shows the first page from the device, and goes on when it is back', async () => {
  const { fetch, feedOf } = await openFeed()
  await fetch({ refresh: true })
  await fetch()
  await fetch({ refresh: true, categoryKeys: ['garden'] })
  await expect
    .poll(() => loadCachedPage({ feedType: 'all', cacheKey: '', sortBy: 'recently-added' }, 9))
    .toHaveLength(2)

  const store = restartApp()
  const later = feedOf(store)
  store.dispatch(network('none'))
  await later.fetch({ refresh: true })
  expect(later.names()).toBe('ab')
  expect(later.list()).toMatchObject({ failed: 'refresh', isFresh: false, isFetching: false })

  store.dispatch(network('wifi'))
  await later.fetch()
  await later.fetch()
  expect(later.names()).toBe('abcd')
})

test('the page from the device shows although a new position asks again while it is read', async () => {
  const { fetch, feedOf } = await openFeed()
  await fetch({ refresh: true })
  await expect
    .poll(() => loadCachedPage({ feedType: 'all', cacheKey: '', sortBy: 'recently-added' }, 9))
    .toHaveLength(2)

  const store = restartApp()
  const later = feedOf(store)
  store.dispatch(network('none'))
  const opening = later.fetch({ refresh: true, replace: true })
  await later.fetch({ refresh: true, refreshNoMatterWhat: true })
  await opening
  expect(later.names()).toBe('ab')
  expect(later.list()).toMatchObject({ failed: 'refresh', isFetching: false })
})

test('the page from the device has its boost marks, and its hearts as they were left', async () => {
  const { fetch, feedOf, store: first, market, a, b } = await openFeed()
  onTestFinished(watchCachedLikes(first))
  await records.insert('product_promotion', {
    product: referenceTo(await market.post('boosted')),
    plan: reference('product_promotion_plan', boostPlanId(BOOST_NEARBY, 1)),
    type: BOOST_NEARBY,
    expiry_date: minutesAgo(-60),
  })
  await first.dispatch(likeProduct({ productTypedId: a.id }))
  await fetch({ refresh: true, limit: 4 })
  await first.dispatch(likeProduct({ productTypedId: b.id }))

  const store = restartApp()
  await store.dispatch(initUser())
  const later = feedOf(store)
  store.dispatch(network('none'))
  await later.fetch({ refresh: true, limit: 4 })
  const cells = later
    .list()
    .itemIdsBySection.flat()
    .map((id) => makeProductCellRecord(store.getState(), id))
  expect(cells.map(({ isLikedByMe }) => isLikedByMe)).toEqual([true, true, false, false])
  expect(cells.map(({ isBoosting }) => isBoosting)).toEqual([false, false, false, true])
  expect(later.list().promotedProductsIndexBySection[0]).toEqual([false, false, false, true])
})

test('the device keeps the last page that it could save', async () => {
  const { fetch } = await openFeed()
  async function keptAfterPageOf(limit: number) {
    await fetch({ refresh: true, limit })
    const page = await loadCachedPage({ feedType: 'all', cacheKey: '', sortBy: 'recently-added' }, 9)
    return page.map(({ product }) => product.name).join('')
  }
  expect(await keptAfterPageOf(4)).toBe('abcd')
  const saving = vi.spyOn(LocalDatabase, 'saveRecords').mockRejectedValueOnce(new Error('full'))
  expect(await keptAfterPageOf(2)).toBe('abcd')
  saving.mockRestore()
  expect(await keptAfterPageOf(2)).toBe('ab')
})

test('a personal feed that cannot fill a page turns into the general one', async () => {
  const { fetch, list, names } = await openFeed()
  await fetch({ refresh: true, feedType: 'personalized', sortOrder: ['personalized'] })
  expect(list('personalized').shouldUseGlobalFeed).toBe(true)
  expect(names('personalized')).toBe('ab')
})

test('a listing on screen counts as one glance, also after a failed report', async () => {
  const { fetch, dispatch, getState, device, a } = await openFeed()
  const report = () => dispatch(productListAction.uploadViewableProductTypelessIds(HOME))
  await fetch({ refresh: true })
  dispatch(productListAction.storeViewableIndexPaths({ ...HOME, indexPaths: [{ section: 0, item: 0 }] }))
  dispatch(network('none'))
  await report()
  expect(getViewableProductTypelessIdsForUpload(getState(), HOME)).toEqual([a._id])
  expect(device.dialogs()).toEqual([])

  dispatch(network('wifi'))
  await Promise.all([report(), report()])
  await fetch()
  await expect.poll(async () => (await onServer(a)).glance_view).toBe(1)
})

test('a glance travels with one call, also when that call is overtaken', async () => {
  const { fetch, dispatch, a } = await openFeed()
  await fetch({ refresh: true })
  dispatch(productListAction.storeViewableIndexPaths({ ...HOME, indexPaths: [{ section: 0, item: 0 }] }))
  const { requests, answered, release } = holdNextReply()
  const nextPage = fetch()
  await answered()
  await dispatch(productListAction.uploadViewableProductTypelessIds(HOME))
  await fetch({ refresh: true })
  release()
  await nextPage
  expect(requests.filter(({ body }) => JSON.stringify(body).includes(`"${a._id}"`))).toHaveLength(1)
})

async function openListingToLike() {
  const feed = await openFeed()
  await feed.fetch({ refresh: true })
  const listing = { productTypedId: feed.a.id }
  const shown = () => [
    makeProductCellRecord(feed.getState(), feed.a.id).isLikedByMe,
    getEntity(feed.getState(), 'product', feed.a.id)?.likeCount,
    getMe(feed.getState())?.product_like_count,
  ]
  const like = () => feed.dispatch(likeProduct(listing)).catch(ignore)
  const unlike = () => feed.dispatch(unlikeProduct(listing)).catch(ignore)
  return { ...feed, shown, like, unlike }
}

test('a like shows at once, and quick taps reach the server in their order', async () => {
  const { like, unlike, shown, a } = await openListingToLike()
  const liking = like()
  expect(shown()).toEqual([true, 1, 1])
  await Promise.all([liking, unlike(), like(), like()])
  expect(shown()).toEqual([true, 1, 1])
  expect((await onServer(a)).likeCount).toBe(1)
  await Promise.all([like(), unlike()])
  expect(shown()).toEqual([false, 0, 0])
  expect((await onServer(a)).likeCount).toBe(0)
})

type ListingToLike = Awaited<ReturnType<typeof openListingToLike>>

test.each<[string, (shop: ListingToLike) => Promise<unknown>]>([
  ['page', ({ fetch }) => fetch({ refresh: true })],
  ['listing', ({ dispatch, a }) => dispatch(fetchAll({ productTypedId: a.id }))],
])('a %s that left the server before a like does not take the heart back', async (_, load) => {
  const shop = await openListingToLike()
  const { answered, release } = holdNextReply()
  const loading = load(shop)
  await answered()
  await shop.like()
  release()
  await loading
  expect(shop.shown()).toEqual([true, 1, 1])
})

test('a listing that no feed has brought shows my heart', async () => {
  const { dispatch, getState, market, a } = await openFeed()
  await market.reader.call('tolvane:likeProduct', a._id)
  await dispatch(fetchAll({ productTypedId: a.id }))
  expect(makeProductCellRecord(getState(), a.id).isLikedByMe).toBe(true)
})

test('what the server did not get is undone', async () => {
  const { like, unlike, shown, dispatch } = await openListingToLike()
  dispatch(network('none'))
  await like()
  expect(shown()).toEqual([false, 0, 0])
  await Promise.all([like(), unlike()])
  expect(shown()).toEqual([false, 0, 0])

  dispatch(network('wifi'))
  await like()
  dispatch(network('none'))
  await unlike()
  expect(shown()).toEqual([true, 1, 1])
})

test('the feed of viewed listings has the views of this moment and of an earlier run', async () => {
  const { dispatch, feedOf, a, b } = await openFeed()
  dispatch(viewedAProduct(a.id, false))
  await expect.poll(storage.getProductViewHistories).toHaveLength(1)
  // Two views of one millisecond have no order.
  await expect.poll(Date.now).toBeGreaterThan(Date.now())

  const store = restartApp()
  const later = feedOf(store)
  store.dispatch(viewedAProduct(b.id, false))
  await later.fetch({ refresh: true, feedType: 'recently-viewed', sortOrder: ['recently-viewed'] })
  expect(later.names('recently-viewed')).toBe('ba')
  expect((await onServer(a)).detail_view).toBe(1)
})

test('no view is lost or sent twice when sends fail, overlap or meet a new view', async () => {
  const { dispatch, device } = await startAppWithSession()
  const view = (name: string) => dispatch(viewedAProduct(`product/${name}`, false))
  const send = () => dispatch(sendProductViewHistoriesToServer())
  const delivered: string[] = []
  let isDown = true
  scriptBackend((request) => {
    const names: string[] = String(request.body).match(/(?<=product\/)\w+/g) ?? []
    if (isDown) return unreachable(request)
    if (names.includes('first')) view('meanwhile')
    delivered.push(...names)
    return replying({})(request)
  })

  view('first')
  vi.spyOn(storage, 'addProductViewHistories').mockRejectedValueOnce(new Error('The disk is full'))
  view('unstored')
  await send()
  expect(device.dialogs()).toEqual([])
  isDown = false
  await Promise.all([send(), send(), send()])
  expect(delivered).toEqual(['first', 'unstored', 'meanwhile'])

  view('private')
  await backendClient.clearSession()
  await send()
  expect(delivered).not.toContain('private')
})
