import { TolvaneApplication } from '../../device/phone/application'
import { ActionTypes } from '../store/actionTypes'
import { createSlice } from '../store/createSlice'
import type { RootState } from '../store/currentStore'
import {
  MESSAGE_SENT_COUNT_TO_SHOW_RATE_AT_STORE_DIALOG,
  NUMBER_OF_APP_SESSION_TO_SHOW_RATE_AT_STORE_DIALOG,
} from '../store/vocabulary/limits'

declare module '../store/action' {
  interface Actions {
    [ActionTypes.SET_NUMBER_OF_APP_SESSION_FOR_RATE_AT_STORE_DIALOG]: {
      payload: { numberOfAppSessions: number }
    }
    [ActionTypes.SET_MESSAGE_SENT_COUNT_FOR_RATE_AT_STORE_DIALOG]: { payload: { messageSentCount: number } }
    [ActionTypes.RATE_AT_STORE_DIALOG_RESET_COUNT]: Signal
  }
}

/** Both numbers count from when the card was last shown. */
const initialState = { numberOfAppSessions: 0, messageSentCount: 0 }

export const rateAtStoreDialog = createSlice(initialState, {
  [ActionTypes.SET_NUMBER_OF_APP_SESSION_FOR_RATE_AT_STORE_DIALOG]: (state, count) => ({
    ...state,
    ...count,
  }),
  [ActionTypes.SET_MESSAGE_SENT_COUNT_FOR_RATE_AT_STORE_DIALOG]: (state, count) => ({ ...state, ...count }),
  [ActionTypes.RATE_AT_STORE_DIALOG_RESET_COUNT]: () => initialState,
})

export const getShouldShowRateAtStoreDialog = ({ privUser, rateAtStoreDialog: counts }: RootState): boolean =>
  TolvaneApplication.isInStore() &&
  privUser.initialized &&
  counts.numberOfAppSessions >= NUMBER_OF_APP_SESSION_TO_SHOW_RATE_AT_STORE_DIALOG &&
  counts.messageSentCount >= MESSAGE_SENT_COUNT_TO_SHOW_RATE_AT_STORE_DIALOG
