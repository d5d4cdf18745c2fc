import { STATUS_ACTIVE } from '../../contract/listingRecords'
import type { RecordOf } from '../../contract/records'
import type { LatLng } from '../../contract/values'
import { createSlice } from '../store/createSlice'
import { EMPTY_ARRAY } from '../store/entities/empties'

export interface SearchCriteria {
  /** At most one. */
  searchKeywords: readonly string[]
  categories?: readonly RecordOf<'category'>[]
  startPrice?: number | null
  endPrice?: number | null
  /** Without a location or a radius those of the feed apply. */
  location?: LatLng
  radius?: number
  currency?: string
  product_status: number
}

export interface SearchState {
  productInfo: SearchCriteria
}

const initialState: SearchState = {
  productInfo: { searchKeywords: EMPTY_ARRAY, product_status: STATUS_ACTIVE },
}

/** What is being searched for. */
export const search = createSlice(initialState, {})
