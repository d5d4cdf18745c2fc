import { emptyUserList, type FetchedList, type UserWithProducts, withPage } from '../data/records/fetchState'
import { fulfilled, type Signal } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { createSlice } from '../store/createSlice'

export interface CommonUserState {
  nearbyFetchState: FetchedList<UserWithProducts> | null
}

declare module '../store/action' {
  interface Actions {
    [ActionTypes.USER_MAKE_NEW_NEARBY_FETCH_STATE]: Signal
    [ActionTypes.USER_NEARBY_WILL_FETCH]: Signal
    [ActionTypes.USER_NEARBY_DID_FETCH]: {
      payload: { items: readonly UserWithProducts[]; refresh: boolean; endReached: boolean }
    }
  }
}

const initialState: CommonUserState = {
  nearbyFetchState: null,
}

/** The people near me. */
export const commonUser = createSlice(initialState, {
  [ActionTypes.USER_MAKE_NEW_NEARBY_FETCH_STATE]: () => ({ nearbyFetchState: emptyUserList() }),
  [ActionTypes.USER_NEARBY_WILL_FETCH]: (state) =>
    state.nearbyFetchState ? { nearbyFetchState: { ...state.nearbyFetchState, isFetching: true } } : state,
  [ActionTypes.USER_NEARBY_DID_FETCH]: (state, page) =>
    state.nearbyFetchState
      ? { nearbyFetchState: withPage(page.refresh ? emptyUserList() : state.nearbyFetchState, page) }
      : state,
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})
