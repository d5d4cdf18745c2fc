import type { LatLng } from '../../contract/values'
import { createSlice } from '../store/createSlice'

export interface MutualAidsState {
  customLocation?: LatLng
  /** My post as last submitted; null once deleted. */
  myMutualAid?: unknown
}

const initialState: MutualAidsState = {}

/** My offer of help, and the place where I look for those of others. */
export const mutualAids = createSlice(initialState, {})
