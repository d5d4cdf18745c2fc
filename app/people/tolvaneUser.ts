import type { FetchedList, FetchState, UserWithProducts } from '../data/records/fetchState'
import { createSlice } from '../store/createSlice'
import type { UniqueItemList } from '../store/entities/UniqueItemList'

export interface RatingFetchState extends FetchState {
  offset: number
  ratingTypedIdHeap: UniqueItemList<string>
  pinnedRatingTypedIdHeap: UniqueItemList<string>
}

export interface TolvaneUserState {
  /** Null unless my account is active. */
  meTolvaneUserTypedId: string | null
  tolvaneUserIdsToFollowingsFetchState: Record<string, FetchedList<UserWithProducts>>
  tolvaneUserIdsToFollowersFetchState: Record<string, FetchedList<UserWithProducts>>
  tolvaneUserIdsToDMableFollowersFetchState: Record<string, FetchState>
  tolvaneUserIdsToDMableFollowersIdsHeap: Record<string, UniqueItemList<string>>
  tolvaneUserIdsToRatingFetchState: Record<string, RatingFetchState>
  tolvaneUserIdsToFeaturedProductId: Record<string, string | null>
  isPinningRating: boolean
  isMarkingFeaturedProduct: boolean
}

const initialState: TolvaneUserState = {
  meTolvaneUserTypedId: null,
  tolvaneUserIdsToFollowingsFetchState: {},
  tolvaneUserIdsToFollowersFetchState: {},
  tolvaneUserIdsToDMableFollowersFetchState: {},
  tolvaneUserIdsToDMableFollowersIdsHeap: {},
  tolvaneUserIdsToRatingFetchState: {},
  tolvaneUserIdsToFeaturedProductId: {},
  isPinningRating: false,
  isMarkingFeaturedProduct: false,
}

/** The lists on the profiles of people, by typed id. */
export const tolvaneUser = createSlice(initialState, {}, { resets: true })
