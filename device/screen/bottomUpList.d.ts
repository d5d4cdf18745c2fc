import type { ReactElement, ReactNode, Ref } from 'react'

export interface BottomUpListHandle {
  scrollToNewest(): void
}

export interface BottomUpListProps<Item extends { id: string }> {
  /** Newest first. */
  items: readonly Item[]
  renderItem(item: Item, index: number): ReactElement
  /** Stands above the oldest item. */
  top?: ReactElement
  /** The oldest item is near the screen. Called again when the list has grown and this still holds. */
  onOldestReached(): void
  /** The list has been scrolled, and now follows new items or doesn't. */
  onScroll(isFollowing: boolean): void
  label: string
  ref?: Ref<BottomUpListHandle>
}

/**
 * A list that begins at its bottom edge and draws only what is near the screen. Near the bottom it follows new
 * items; anywhere else, what is being read stays in place whatever arrives at either end.
 */
export function BottomUpList<Item extends { id: string }>(props: BottomUpListProps<Item>): ReactNode
