import type { LatLng } from '../../../contract/values'
import { fulfilled } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { MutualAidPost } from './serializeMutualAid'

export interface MutualAidsState {
  /** Picked on the map for the post that is being written. */
  customLocation?: LatLng
  /** My post as last submitted; null once deleted. */
  myMutualAid?: MutualAidPost | null
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.MUTUAL_AIDS_APPLY_CUSTOM_LOCATION]: { payload: { location: LatLng } }
    [ActionTypes.MUTUAL_AIDS_UPDATE_MY_MUTUAL_AID]: { payload: { mutualAid: MutualAidPost | null } }
  }
}

const initialState: MutualAidsState = {}

/** My offer of help. Each action replaces the whole slice, so saving a post also clears the place picked for it. */
export const mutualAids = createSlice(initialState, {
  [ActionTypes.MUTUAL_AIDS_APPLY_CUSTOM_LOCATION]: (_, { location }) => ({ customLocation: location }),
  [ActionTypes.MUTUAL_AIDS_UPDATE_MY_MUTUAL_AID]: (_, { mutualAid }) => ({ myMutualAid: mutualAid }),
  // Both the post and the picked place tell where somebody lives.
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})
