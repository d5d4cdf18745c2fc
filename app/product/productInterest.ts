import type { FetchedList } from '../data/records/fetchState'
import { createSlice } from '../store/createSlice'

export interface ProductInterestState {
  tolvaneUsersFetchStateMap: Record<string, FetchedList<string>>
}

const initialState: ProductInterestState = {
  tolvaneUsersFetchStateMap: {},
}

/** The typed ids of the people interested in each listing, by its typed id. */
export const productInterest = createSlice(initialState, {})
