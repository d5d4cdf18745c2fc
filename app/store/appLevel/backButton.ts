import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'

/** Returns true when it consumed the press. */
export interface BackHandler {
  (): boolean
  /** The page may be left at any time: the handler only decides where going back leads. */
  isWayBack?: boolean
}

declare module '../action' {
  interface Actions {
    [ActionTypes.ADD_BACK_BUTTON_HANDLER]: { payload: { handler: BackHandler } }
    [ActionTypes.REMOVE_BACK_BUTTON_HANDLER]: { payload: { handler: BackHandler } }
  }
}

export interface BackButtonState {
  /** In the order added; the last is asked first. */
  handlers: BackHandler[]
}

export const backButton = createSlice<BackButtonState>(
  { handlers: [] },
  {
    [ActionTypes.ADD_BACK_BUTTON_HANDLER]: ({ handlers }, { handler }) => ({
      handlers: [...handlers, handler],
    }),
    [ActionTypes.REMOVE_BACK_BUTTON_HANDLER]: ({ handlers }, { handler }) => ({
      handlers: handlers.filter((added) => added !== handler),
    }),
  },
)
