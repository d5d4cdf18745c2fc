import type { TypedId } from '../../../contract/values'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'

declare module '../action' {
  interface Actions {
    [ActionTypes.UPDATE_TOLVANE_USER_LAST_ACTIVE_DIFF]: {
      payload: { tolvaneUserTypedId: TypedId<'tolvane_user'>; lastActiveDiff: number }
    }
  }
}

export interface ActiveTimeState {
  /** Seconds since each user was last active, by typed id, as the server reported them. */
  tolvaneUserLastActiveDiffMap: Record<string, number>
}

export const activeTime = createSlice<ActiveTimeState>(
  { tolvaneUserLastActiveDiffMap: {} },
  {
    [ActionTypes.UPDATE_TOLVANE_USER_LAST_ACTIVE_DIFF]: (state, { tolvaneUserTypedId, lastActiveDiff }) => ({
      tolvaneUserLastActiveDiffMap: {
        ...state.tolvaneUserLastActiveDiffMap,
        [tolvaneUserTypedId]: lastActiveDiff,
      },
    }),
  },
)
