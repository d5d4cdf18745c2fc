import { fulfilled, type Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { ProductViewHistory } from '../../store/storage/storage'

export interface ViewHistoryState {
  /** Recorded since the last send, oldest first. */
  products: readonly ProductViewHistory[]
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.VIEWED_A_PRODUCT]: { payload: ProductViewHistory }
    [ActionTypes.RESET_PRODUCT_VIEW_HISTORY]: Signal
  }
}

const initialState: ViewHistoryState = { products: [] }

/** Which listings were opened. */
export const viewHistory = createSlice(initialState, {
  [ActionTypes.VIEWED_A_PRODUCT]: (state, view) => ({ products: [...state.products, view] }),
  [ActionTypes.RESET_PRODUCT_VIEW_HISTORY]: () => initialState,
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})
