import { expect, it } from 'vitest'
import { UniqueItemList } from './UniqueItemList'

type List = UniqueItemList<string>

// An item is its key, a letter, and its rank, a digit.
const byRank = (a: string, b: string) => Number(a[1]) - Number(b[1])

it.each<[string, typeof byRank | undefined, (list: List) => unknown, string]>([
  ['moves a present item to the end', undefined, (list) => list.push('a0'), 'b5 a0'],
  ['sorts a new item in', byRank, (list) => list.push('c3'), 'a1 c3 b5'],
  ['sorts a changed item anew', byRank, (list) => list.push('a9'), 'b5 a9'],
  ['appends unsorted', byRank, (list) => list.push('c3', { shouldSort: false }), 'a1 b5 c3'],
  ['keeps the present item', byRank, (list) => list.push('a9', { pushToBackIfExists: false }), 'a1 b5'],
  ['prepends without sorting', byRank, (list) => list.prepend('c9'), 'c9 a1 b5'],
  ['prepends nothing present', byRank, (list) => list.prepend('b0'), 'a1 b5'],
  [
    'removes by key',
    byRank,
    (list) => expect([list.remove('a7'), list.remove('a7')]).toEqual(['a1', null]),
    'b5',
  ],
])('a clone %s and leaves its source alone', (_, cmp, change, expected) => {
  const source: List = new UniqueItemList((item) => item[0], cmp, ['a1', 'b5'])
  const clone = source.clone()
  change(clone)
  expect(clone.toArray().join(' ')).toBe(expected)
  expect(source.toArray()).toEqual(['a1', 'b5'])
})
