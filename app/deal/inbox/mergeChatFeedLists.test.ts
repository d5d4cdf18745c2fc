import { expect, test } from 'vitest'
import { typed, typeless } from '../../../contract/values'
import type { ChatFeedItem } from './chatFeed'
import { mergeChatFeedLists } from './mergeChatFeedLists'

/** "a9 b7": the rows a and b with the times 9 and 7. */
const items = (text: string): ChatFeedItem[] =>
  text
    .split(' ')
    .flatMap(([id, time]) => (id ? { id: typed('chat_feed', id), sortKeys: [Number(time), 0] } : []))

test.each([
  ['within a page', 'a9 b7 c5 d3', 'a9 c5', { isLast: false }, ['b']],
  ['above the first page', 'a9 b7', 'c5', { isLast: false }, ['a', 'b']],
  ['below the last page', 'a9 b7', 'a9', { isLast: true }, ['b']],
  ['not above a later page', 'a9 b7 c5 d3', 'd3', { isLast: false, before: 7 }, ['c']],
  ['not one that has moved up', 'a5 b3', 'b9 a5', { isLast: true }, []],
])('a row that a page lacks is gone %s', (_, shownText, page, place, removedIds) => {
  const shown = items(shownText)
  const { removedIds: gone } = mergeChatFeedLists(shown, shown, { items: items(page), ...place })
  expect(gone.map((id) => typeless(id))).toEqual(removedIds)
})

test('a row that came while the page was under way stays', () => {
  const { merged } = mergeChatFeedLists(items('a9'), [], { items: items('b5'), isLast: true })
  expect(merged.map(({ id }) => typeless(id)).sort()).toEqual(['a', 'b'])
})
