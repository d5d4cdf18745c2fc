import type { TypedId } from '../../../contract/values'
import { UniqueItemList } from '../../store/entities/UniqueItemList'

/** How far the paged loading of a list has come. */
export interface FetchState {
  isFetching: boolean
  endReached: boolean
}

export interface FetchedList<Item> extends FetchState {
  itemHeap: UniqueItemList<Item>
}

/** A row of a list of people: the person and some of their listings. */
export interface UserWithProducts {
  tolvaneUserTypedId: TypedId<'tolvane_user'>
  productTypedIds: readonly TypedId<'product'>[]
}

export const NOT_FETCHED: FetchState = { isFetching: false, endReached: false }

export const emptyIdHeap = <Id extends string>() => new UniqueItemList<Id>((id) => id)

export const emptyUserList = (): FetchedList<UserWithProducts> => ({
  ...NOT_FETCHED,
  itemHeap: new UniqueItemList((entry) => entry.tolvaneUserTypedId),
})

/** A copy with the new items at its end. What is held already stays as and where it is. */
export function appended<Item>(heap: UniqueItemList<Item>, items: readonly Item[]): UniqueItemList<Item> {
  const copy = heap.clone()
  for (const item of items) copy.push(item, { shouldSort: false, pushToBackIfExists: false })
  return copy
}

/** The list once a page has come. */
export const withPage = <Item>(
  list: FetchedList<Item>,
  { items, endReached }: { items: readonly Item[]; endReached: boolean },
): FetchedList<Item> => ({ isFetching: false, endReached, itemHeap: appended(list.itemHeap, items) })
