import { fulfilled, type Signal } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'
import type { TrackingAttributes } from './eventTracking'

export interface TrackedEvent {
  kind: 'event' | 'screen' | 'abTestCase'
  event: string
  attributes: TrackingAttributes
  /** The sinks, as a set of bits. */
  target: number
}

export interface TrackEventState {
  allEventTrackingInitializing: boolean
  allEventTrackingInitialized: boolean
  /** What waits until the user and the location are known, oldest first. */
  events: TrackedEvent[]
}

declare module '../action' {
  interface Actions {
    [ActionTypes.QUEUE_TRACK_EVENT]: { payload: { eventData: TrackedEvent } }
    [ActionTypes.INIT_ALL_EVENT_TACKING]: Signal
    [ActionTypes.ALL_EVENT_TACKING_INITED]: Signal
    [ActionTypes.UNINIT_ALL_EVENT_TACKING]: Signal
    [ActionTypes.CLEAR_ALL_PEDNING_TRACK_EVENTS]: Signal
  }
}

/** Events wait until the position is known. That may never happen, so only the latest are kept. */
const MAX_WAITING_EVENTS = 1000

const initialState: TrackEventState = {
  allEventTrackingInitializing: false,
  allEventTrackingInitialized: false,
  events: [],
}

export const trackEvent = createSlice(
  initialState,
  {
    [ActionTypes.QUEUE_TRACK_EVENT]: (state, { eventData }) => ({
      ...state,
      events: [...state.events, eventData].slice(-MAX_WAITING_EVENTS),
    }),
    [ActionTypes.INIT_ALL_EVENT_TACKING]: (state) => ({ ...state, allEventTrackingInitializing: true }),
    [ActionTypes.ALL_EVENT_TACKING_INITED]: (state) => ({
      ...state,
      allEventTrackingInitializing: false,
      allEventTrackingInitialized: true,
    }),
    [ActionTypes.UNINIT_ALL_EVENT_TACKING]: ({ events }) => ({ ...initialState, events }),
    [ActionTypes.CLEAR_ALL_PEDNING_TRACK_EVENTS]: (state) => ({ ...state, events: [] }),
    // Events that still wait would be sent in the name of the next person, and by their choices.
    [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
  },
  { resets: true },
)
