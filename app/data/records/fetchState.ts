import type { UniqueItemList } from '../../store/entities/UniqueItemList'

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
  tolvaneUserTypedId: string
  productTypedIds: string[]
}
