import type { PageInfo } from '../../contract/feeds'
import { createSlice } from '../store/createSlice'

export interface MyProductsState {
  productTypedIds: string[]
  isFetching: boolean
  endReached: boolean
  pageInfo: PageInfo | null
  numberOfPeopleNearbyMap: Record<string, number>
}

const initialState: MyProductsState = {
  productTypedIds: [],
  isFetching: false,
  endReached: false,
  pageInfo: null,
  numberOfPeopleNearbyMap: {},
}

/** My own listings, for the strip above the inbox and for my profile. */
export const myProducts = createSlice(initialState, {})
