import { beforeEach, expect, test } from 'vitest'
import { CATEGORY_IDS } from '../../../contract/listings/listingRecords'
import type { RecordOf } from '../../../contract/records'
import { reference } from '../../../contract/values'
import { installTestDevice } from '../../../device/testing'
import { sampleProduct } from '../../../testing/sampleRecords'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { updateEntities } from '../../store/entities/entityActions'
import type { FeedInstance } from './feedSettings'
import {
  applyCustomLocation,
  markProductListsAsStaleForItem,
  resetSortOrder,
  selectSortOrder,
} from './productListAction'
import {
  getOverallEndReached,
  mergePage,
  newFetchState,
  type Page,
  withViewable,
} from './productListFetchState'
import { getFetchState, getSortOrderForFeed } from './productListState'

beforeEach(() => installTestDevice().restore)

/** One listing for each letter. */
const page = (letters: string, hasNext: boolean, changes?: Partial<Page>): Page => ({
  products: [...letters].map((letter) => sampleProduct(letter)),
  pageInfo: { has_next_page: hasNext, cursor: letters },
  isFresh: true,
  refreshedAt: null,
  lastKnownGeolocation: null,
  ...changes,
})
const refresh = { refreshedAt: new Date() }
const cached = { ...refresh, isFresh: false, pageInfo: undefined }

test.each<[string, 'near' | 'far', Page[], string[], boolean[], boolean]>([
  [
    'a far feed stays in section 0',
    'far',
    [page('ab', true, refresh), page('c', true)],
    ['abc', ''],
    [true, true],
    false,
  ],
  ['a far feed ends with section 0', 'far', [page('a', false, refresh)], ['a', ''], [true, true], true],
  [
    'a near feed goes on after section 0',
    'near',
    [page('a', false, refresh)],
    ['a', ''],
    [true, false],
    false,
  ],
  [
    'a near feed ends with section 1',
    'near',
    [page('a', false, refresh), page('b', false)],
    ['a', 'b'],
    [true, true],
    true,
  ],
  [
    'a refresh starts over',
    'far',
    [page('a', false, refresh), page('b', true, refresh)],
    ['b', ''],
    [true, true],
    false,
  ],
  ['an empty cache says nothing', 'near', [page('', true, cached)], ['', ''], [false, false], false],
])('%s', (_, radius, pages, sections, fetched, hasEnded) => {
  const list = pages.reduce((before, next) => mergePage(before, next, radius), newFetchState(2, 2))
  expect(list.itemIdsBySection.map((ids) => ids.join('').replaceAll('product/', ''))).toEqual(sections)
  expect(list.fetchedBySection).toEqual(fetched)
  expect(getOverallEndReached(list)).toBe(hasEnded)
})

test('a boosted listing gives its row no walking time and does not count as seen', () => {
  const first = mergePage(newFetchState(1, 2), page('ab', true, refresh), 'far')
  const list = mergePage(first, page('cde', true, { promotedProductsPosition: [0] }), 'far')
  expect(list.walkingTimeInMinsByRow).toEqual([2, -1, 2])
  const seen = withViewable(
    list,
    [3, 2, 0, 3, 99].map((item) => ({ section: 0, item })),
  )
  expect([...seen.viewableProductTypelessIdSetOverall]).toEqual(['d', 'a'])
})

test('the chosen order moves to the front until it is reset', () => {
  const { dispatch, getState } = createAppStore()
  const usual = getSortOrderForFeed(getState(), 'new')
  dispatch(selectSortOrder({ feedType: 'new', name: 'lowest-price' }))
  dispatch(selectSortOrder({ feedType: 'new', name: 'most-liked' }))
  const others = usual.filter((name) => name !== 'lowest-price')
  expect(getSortOrderForFeed(getState(), 'new')).toEqual(['lowest-price', ...others])
  expect(getState().productList.userDidChangeNewFeedSortOrder).toBe(true)
  dispatch(resetSortOrder({ feedType: 'new' }))
  expect(getSortOrderForFeed(getState(), 'new')).toEqual(usual)
})

const LISTS: FeedInstance[] = [
  ...(['all', 'new', 'free', 'jobs'] as const).map((feedType) => ({ feedType, instanceKey: 'default' })),
  { feedType: 'group', instanceKey: 'group/g' },
  { feedType: 'profile', instanceKey: 'tolvane_user/seller' },
]

function storeWithFreshLists() {
  const store = createAppStore()
  for (const list of LISTS) {
    store.dispatch(action(ActionTypes.PRODUCTLIST_MAKE_NEW_FETCH_STATE, { ...list, numberOfColumns: 2 }))
    store.dispatch(action(ActionTypes.PRODUCTLIST_WILL_FETCH, { ...list, refresh: true, requestId: 0 }))
  }
  const staleLists = () =>
    LISTS.filter((list) => getFetchState(store.getState(), list)?.isStale).map((list) => list.feedType)
  return { ...store, staleLists }
}

test.each<[Partial<RecordOf<'product'>> | null, string[]]>([
  [null, ['all', 'group']],
  [{}, ['all', 'group', 'profile']],
  [
    { price: 0, category: reference('category', CATEGORY_IDS.jobs) },
    ['all', 'free', 'jobs', 'group', 'profile'],
  ],
])('a change of the listing %j makes %j stale', (listing, expected) => {
  const { dispatch, staleLists } = storeWithFreshLists()
  if (listing) dispatch(updateEntities([sampleProduct('p', listing)]))
  dispatch(markProductListsAsStaleForItem({ productTypedId: 'product/p' }))
  expect(staleLists()).toEqual(expected)
})

test('a chosen place holds until the place of the device is chosen again', () => {
  const { dispatch, getState, staleLists } = storeWithFreshLists()
  const [home, away] = [
    { lat: 50, lng: 0 },
    { lat: 51, lng: 0 },
  ]
  dispatch(
    action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, { location: home, source: 'device', type: 'fresh' }),
  )
  dispatch(applyCustomLocation(away, 2000, 3))
  expect(staleLists()).toHaveLength(LISTS.length)

  const chosen = getState().productList
  expect(chosen).toMatchObject({ customLocation: away, customRadiusInMeter: 2000 })
  dispatch(applyCustomLocation({ ...away }, 2000, 3))
  expect(getState().productList).toBe(chosen)
  dispatch(applyCustomLocation(home, 2000, 3))
  expect(getState().productList).toMatchObject({ customLocation: null, customRadiusInMeter: 2000 })
  dispatch(applyCustomLocation(home, null, 0))
  expect(getState().productList).toMatchObject({ customLocation: null, customRadiusInMeter: null })
})
