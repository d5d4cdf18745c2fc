/*
 * Pins down the addresses of resized copies: port and query stay, the fragment goes, a size with a
 * zero side is left out, and addresses other than http or https come back unchanged.
 */
import { expect, test } from 'vitest'
import { convertUrlForImageOptimization } from './imageSources'

const size = { width: 300, height: 200 }

test.each([
  ['https://a.test:8080/a/b.jpg', size, 'https://a.test:8080/cs420/s300x200/a/b.jpg'],
  ['https://a.test/a/b.jpg', undefined, 'https://a.test/cs420/a/b.jpg'],
  ['https://a.test/a/b.jpg', { width: 0, height: 300 }, 'https://a.test/cs420/a/b.jpg'],
  ['http://a.test/b%20c.jpg?v=2#top', size, 'http://a.test/cs420/s300x200/b%20c.jpg?v=2'],
  ['file:///photos/b.jpg', size, 'file:///photos/b.jpg'],
  ['blob:https://a.test/1234', size, 'blob:https://a.test/1234'],
])('the resized copy of %s at %j is %s', (url, wanted, copy) => {
  expect(convertUrlForImageOptimization(url, wanted)).toBe(copy)
})
