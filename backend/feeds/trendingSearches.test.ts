import { expect, test } from 'vitest'
import { mayTrend } from './trendingSearches'

test.each([
  ['garden gnome', true],
  ['iphone 13', true],
  ['security camera', true],
  ['tolvane security', false],
  ['win at 0900 123 456', false],
  ['your account ends today unless you', false],
  ['', false],
])('"%s" may trend: %s', (phrase, may) => {
  expect(mayTrend(phrase)).toBe(may)
})
