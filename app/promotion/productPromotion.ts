import type { BoostTier } from '../../contract/listings'
import { createSlice } from '../store/createSlice'

export interface ProductPromotionState {
  promotedProductMap: Record<string, boolean>
  boostTiersMap: Record<string, { isFetching: boolean; tiers?: BoostTier[] }>
}

const initialState: ProductPromotionState = {
  promotedProductMap: {},
  boostTiersMap: {},
}

/** Which listings are boosted and what boosting them costs, by typed id. */
export const productPromotion = createSlice(initialState, {})
