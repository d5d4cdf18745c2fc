import { createSlice } from '../store/createSlice'
import type { FetchedList, UserWithProducts } from '../store/fetchState'

export interface CommonUserState {
  nearbyFetchState: FetchedList<UserWithProducts> | null
}

const initialState: CommonUserState = {
  nearbyFetchState: null,
}

/** The people near me. */
export const commonUser = createSlice(initialState, {})
