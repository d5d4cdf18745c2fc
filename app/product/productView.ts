import { createSlice } from '../store/createSlice'

export interface ProductViewState {
  productIdToViewData: Record<string, { date: string; count: number }[]>
}

const initialState: ProductViewState = {
  productIdToViewData: {},
}

/** The daily views of each listing, by its typeless id. */
export const productView = createSlice(initialState, {})
