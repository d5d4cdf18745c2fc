import { expect, test } from 'vitest'
import { fromWire, toWire } from '../../../contract/wire/wire'
import { textOf } from '../../i18n/translate'
import { cellsBetween, shapeOf, shortcutWidth } from '../grid/gridGeometry'
import { getSortOptionMFProps } from '../sortOptions'
import type { ListType } from './feedSettings'
import { type ListCircumstances, pageSizeAfter, type Reload, reloadAtMount, reloadFor } from './listRules'
import { newFetchState, type ProductListFetchState } from './productListFetchState'

test.each([
  [0, 2, 48],
  [5, 2, 47],
  [6, 2, 48],
  [10, 3, 47],
  [1, 4, 47],
])('after %i cells in %i columns a page has %i listings', (cells, columns, size) => {
  expect(pageSizeAfter(cells, columns)).toBe(size)
})

const productInfo = { searchKeyword: 'bike' }
const fetchState = { productInfo, refreshedAt: new Date(), isStale: false, failed: null }
const calm: ListCircumstances = {
  navigationIsActive: true,
  productInfo,
  sortOrder: ['recently-added', 'nearest'],
  categoryKeys: [],
  geoRadiusType: 'far',
  myId: 'me',
  blockedUsers: [],
  lastKnownGeolocation: { lat: 50, lng: 0 },
  isConnected: true,
  fetchState,
}
const stale = { fetchState: { ...fetchState, isStale: true } }
const emptied = { fetchState: { ...stale.fetchState, refreshedAt: null } }
const failed = { fetchState: { ...fetchState, failed: 'refresh' } } as const
const hidden = { navigationIsActive: false }

type Changes = Partial<ListCircumstances>

test.each<[string, Changes, Changes, Reload]>([
  ['equal values in new objects', {}, fromWire(toWire(calm)) as ListCircumstances, null],
  ['another order', {}, { sortOrder: ['nearest', 'recently-added'] }, 'replace'],
  ['a category', {}, { categoryKeys: ['toys'] }, 'replace'],
  ['another filter', {}, { productInfo: { searchKeyword: 'sofa' } }, 'replace'],
  ['another person', {}, { myId: 'you' }, 'replace'],
  ['turning stale on show', {}, stale, 'refresh'],
  ['being emptied on show', {}, emptied, 'replace'],
  ['turning stale while hidden', hidden, { ...hidden, ...stale }, null],
  ['coming on show stale', { ...hidden, ...stale }, stale, 'refresh'],
  [
    'coming on show with another filter than before',
    { ...hidden, ...stale, productInfo: {} },
    { ...stale, productInfo: {} },
    'replace',
  ],
  ['coming on show fresh', hidden, {}, null],
  ['being allowed to fetch', { canFetchProducts: false }, {}, 'refresh'],
  ['the first position', { lastKnownGeolocation: null }, {}, 'refresh'],
  ['a position elsewhere', {}, { lastKnownGeolocation: { lat: 50.01, lng: 0 } }, 'refresh'],
  ['some steps', {}, { lastKnownGeolocation: { lat: 50.001, lng: 0 } }, null],
  ['a block', {}, { blockedUsers: ['rogue'] }, 'refresh'],
  ['learning that nobody is blocked', { blockedUsers: null }, {}, null],
  ['the network returning after a failure', { ...failed, isConnected: false }, failed, 'refresh'],
  ['the network returning', { isConnected: false }, {}, null],
])('%s', (_, before, now, expected) => {
  expect(reloadFor({ ...calm, ...before }, { ...calm, ...now })).toBe(expected)
})

test.each<[ListType, Partial<ProductListFetchState>, Reload]>([
  ['profile', {}, null],
  ['profile', { isStale: true }, 'refresh'],
  ['profile', { isStale: true, refreshedAt: null }, 'replace'],
  ['vehicles', { productInfo: { searchKeyword: 'van' } }, 'replace'],
  ['search', {}, 'replace'],
  ['my-likes', {}, 'replace'],
  ['all', { isFresh: false }, 'refresh'],
  ['all', { failed: 'refresh' }, 'refresh'],
])('a %s list stored with %j comes on screen with: %s', (feedType, changes, expected) => {
  const stored = {
    ...newFetchState(1, 2),
    isFresh: true,
    isStale: false,
    refreshedAt: new Date(),
    ...changes,
  }
  expect(reloadAtMount({ feedType }, stored)).toBe(expected)
})

test.each<[Partial<Parameters<typeof getSortOptionMFProps>[0]>, string]>([
  [{ walkingTimeInMins: 1 }, '1 min walk from you'],
  [{ walkingTimeInMins: 120 }, '120 mins walk from you'],
  [{ walkingTimeInMins: 121 }, 'Over 120 mins walk from you'],
  [{ walkingTimeInMins: -1 }, 'Walking Distance'],
  [{ locationPermissionGranted: false }, 'Nearest'],
  [{ forActionSheet: true }, 'Nearest'],
  [{ sortOption: 'lowest-price' }, '£ Lowest Price'],
  [{ sortOption: 'recently-liked' }, 'Recently Saved Nearby'],
  [{ sortOption: 'recently-liked', feedType: 'likes' }, 'Recently Saved'],
])('the sort label for %j is "%s"', (changes, text) => {
  const facts = { walkingTimeInMins: 7, currencySymbol: '£', locationPermissionGranted: true }
  expect(textOf(getSortOptionMFProps({ sortOption: 'nearest', feedType: 'all', ...facts, ...changes }))).toBe(
    text,
  )
})

// Rows are 200 high and start every 210.
test.each([
  [0, 500, 0, [0, 6]],
  [199, 500, 0, [0, 6]],
  [201, 500, 0, [2, 6]],
  [99, 519, 0.5, [0, 4]],
  [101, 520, 0.5, [2, 6]],
  [700, 5000, 0, [6, 9]],
  [-900, -300, 0, [0, 0]],
  [2000, 2500, 0, [9, 9]],
])('between %i and %i, with a share of %d, nine cells show as %j', (from, to, share, [first, end]) => {
  const shape = shapeOf({ width: 386, height: 500 }, false, 2, 10, 22)
  expect(cellsBetween(shape, 9, from, to, share)).toEqual({ first, end })
})

test.each([
  [320, 94.12],
  [350, 100],
  [375, 104.17],
  [411, 93.41],
  [768, 101.05],
])('on a screen of %i a shortcut is %d wide', (screen, width) => {
  expect(shortcutWidth(screen)).toBeCloseTo(width)
})
