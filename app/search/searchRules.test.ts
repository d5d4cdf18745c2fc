import { expect, test } from 'vitest'
import type { RecordOf } from '../../contract/records'
import { optionOfRadius } from '../feeds/place/radiusOptions'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { type AlertRow, placeTextOf, shareContentOf } from './alerts/alertRows'
import { formatPriceFilterText, readPriceRange } from './priceFilter'
import { type SearchChange, search, validateCurrentSearch } from './search'

const after = (...changes: SearchChange[]) =>
  changes.reduce(
    (state, change) => search(state, action(ActionTypes.SEARCH, change)),
    search(undefined, action(ActionTypes.CLEAR_SEARCH)),
  ).productInfo

const BIKE = { searchKeyword: 'bike', startPrice: 5, radius: 1000 }

// biome-ignore format: one case a line
test.each<[SearchChange, object]>([
  [{ searchKeyword: null, radius: null, startPrice: undefined }, {}],
  [{ searchKeyword: '' }, { searchKeywords: [] }],
  [{ searchKeyword: ' ' }, { searchKeywords: [' '] }],
  [{ radius: 0 }, { radius: 0 }],
  [{ startPrice: null, endPrice: 0 }, { startPrice: null, endPrice: 0 }],
])('a search changed by %j differs in %j', (change, difference) => {
  expect(after(BIKE, change)).toEqual({ ...after(BIKE), ...difference })
})

test.each<[SearchChange, boolean]>([
  [{ endPrice: 0 }, true],
  [{ location: { lat: 0, lng: 0 } }, true],
  [{ radius: 500, categories: [], startPrice: null }, false],
])('%j is an active search: %s', (change, isActive) => {
  expect(validateCurrentSearch(after(change))).toBe(isActive)
})

test.each<readonly [string, string, (number | null)[] | null]>([
  ['', '0', [null, 0]],
  ['0.5', '12.', [0.5, 12]],
  ['9', '10', [9, 10]],
  ['10', '10', [10, 10]],
  ['10', '9', null],
  ...['01', '.5', '1.234', '-1', '1,5'].map((text) => [text, '', null] as const),
])('the prices %j to %j are the range %j', (min, max, range) => {
  expect(readPriceRange(min, max)).toEqual(range && { minPrice: range[0], maxPrice: range[1] })
})

test.each([
  [null, 0, 'Free'],
  [null, 50, '£50 and under'],
  [0, null, 'Free and above'],
  [5, 12.5, '£5 - £12.50'],
])('the prices %j to %j read %j', (min, max, text) => {
  expect(formatPriceFilterText('GBP', min, max)).toBe(text)
})

test.each([
  ['Bow', 100_000, 'mi', 'Bow'],
  ['', 1500, 'mi', 'Unnamed location - within 1 miles'],
  ['Bow', 1500, 'km', 'Bow - within 1.5 km'],
  ['Bow', 3 * 1609.344, 'mi', 'Bow - within 3 miles'],
] as const)('an alert at %j within %d m reads in %s %j', (geo_text, geo_distance, unit, text) => {
  expect(placeTextOf({ geo_text, geo_distance }, unit)).toBe(text)
})

test.each([
  [8046.72, 'mi', 2],
  [5000, 'km', 2],
  [5000, 'mi', 0],
  [null, 'km', 0],
] as const)('a radius of %j m is in %s option %d', (metres, unit, option) => {
  expect(optionOfRadius([null, 0.5, 5], unit, metres)).toBe(option)
})

test('an alert is shared by a link with its terms', () => {
  const categories = [{ name: 'Sports', web_name: 'sports' } as RecordOf<'category'>]
  const shared = (search_keyword: string) =>
    shareContentOf({
      alert: { search_keyword, min_price: 0, max_price: 50 },
      categories,
    } as unknown as AlertRow)
  const { url, message } = shared('b&w bike')
  expect(url).toMatch(
    /[^/]\/sports\/search\?v_ms_action=search&search_keyword=b%26w\+bike&search_max_price=50$/,
  )
  expect(message).toContain(url)
  expect(shared('').message).toContain("'Sports' items")
})
