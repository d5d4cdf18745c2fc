import { createSlice } from '../store/createSlice'
import type { FetchedList } from '../store/fetchState'

export interface ProductInterestState {
  tolvaneUsersFetchStateMap: Record<string, FetchedList<string>>
}

const initialState: ProductInterestState = {
  tolvaneUsersFetchStateMap: {},
}

/** The typed ids of the people interested in each listing, by its typed id. */
export const productInterest = createSlice(initialState, {})
