import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'

export interface InboxState {
  serverTimeInMillis: number | null
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.INBOX_PAGE_UPDATE_SERVER_TIME]: { payload: { serverTimeInMillis: number } }
  }
}

const initialState: InboxState = {
  serverTimeInMillis: null,
}

/** The server's clock, by which the inbox tells times. */
export const inbox = createSlice(
  initialState,
  { [ActionTypes.INBOX_PAGE_UPDATE_SERVER_TIME]: (_, { serverTimeInMillis }) => ({ serverTimeInMillis }) },
  { resets: true },
)
