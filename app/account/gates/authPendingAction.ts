import type { Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'

/** A callback that the login gate stopped, with the arguments it was called with. */
export interface PendingAuthAction {
  action?(...args: unknown[]): unknown
  args: readonly unknown[]
}

export interface AuthPendingActionState {
  /** Run in this order after the next login. */
  pendingActions: PendingAuthAction[]
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.ON_AUTH_ACTION_NOT_AUTHENTICATED]: {
      payload: PendingAuthAction & { shouldResumeAction: boolean }
    }
    [ActionTypes.ON_PENDING_AUTH_ACTIONS_CONSUMED]: Signal
    [ActionTypes.USER_LOGIN_CANCELLED]: Signal
  }
}

const initialState: AuthPendingActionState = { pendingActions: [] }

export const authPendingAction = createSlice(initialState, {
  [ActionTypes.ON_AUTH_ACTION_NOT_AUTHENTICATED]: (state, { shouldResumeAction, ...stopped }) =>
    shouldResumeAction ? { pendingActions: [...state.pendingActions, stopped] } : state,
  [ActionTypes.ON_PENDING_AUTH_ACTIONS_CONSUMED]: () => initialState,
  [ActionTypes.USER_LOGIN_CANCELLED]: () => initialState,
})
