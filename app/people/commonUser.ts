import type { FetchedList, UserWithProducts } from '../data/records/fetchState'
import { createSlice } from '../store/createSlice'

export interface CommonUserState {
  nearbyFetchState: FetchedList<UserWithProducts> | null
}

const initialState: CommonUserState = {
  nearbyFetchState: null,
}

/** The people near me. */
export const commonUser = createSlice(initialState, {})
