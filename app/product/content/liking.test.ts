import { expect, test } from 'vitest'
import { chooseLikers } from './liking'

test.each([
  [10, 'abc', null, 'abc???', 4],
  [2, 'abcde', null, 'abcde', 0],
  [3, 'ab', 'm', 'mab', 0],
  [8, 'abcdefgm', 'm', 'mabcde', 2],
  [0, '', null, '', 0],
])('%d likes with the likers "%s" and my like %s', (likeCount, likers, me, faces, rest) => {
  const { shown, restCount } = chooseLikers(likeCount, [...likers], me)
  expect([shown.map((id) => id ?? '?').join(''), restCount]).toEqual([faces, rest])
})
