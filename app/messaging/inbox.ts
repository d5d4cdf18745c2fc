import { createSlice } from '../store/createSlice'

export interface InboxState {
  serverTimeInMillis: number | null
}

const initialState: InboxState = {
  serverTimeInMillis: null,
}

/** The server's clock, by which the inbox tells times. */
export const inbox = createSlice(initialState, {}, { resets: true })
