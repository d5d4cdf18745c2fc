import type { ChatFeedItem } from './chatFeed'

export interface RemotePage {
  items: readonly ChatFeedItem[]
  /** The time before which the page's rows lie; none for the first page. */
  before?: number
  isLast: boolean
}

/**
 * A page is the whole truth about its stretch of time. So what the inbox shows there and the page lacks is gone, unless
 * it came while the page was under way: `shownWhenAsked` tells those apart.
 */
export function mergeChatFeedLists(
  shown: readonly ChatFeedItem[],
  shownWhenAsked: readonly ChatFeedItem[],
  { items, before = Number.POSITIVE_INFINITY, isLast }: RemotePage,
) {
  const inPage = new Set(items.map(({ id }) => id))
  const untouched = new Set(shownWhenAsked)
  const from = isLast ? Number.NEGATIVE_INFINITY : Math.min(...items.map(({ sortKeys }) => sortKeys[0]))
  const isGone = (item: ChatFeedItem) =>
    untouched.has(item) && item.sortKeys[0] >= from && item.sortKeys[0] < before
  const others = shown.filter(({ id }) => !inPage.has(id))
  return {
    merged: [...items, ...others.filter((item) => !isGone(item))],
    removedIds: others.filter(isGone).map(({ id }) => id),
  }
}
