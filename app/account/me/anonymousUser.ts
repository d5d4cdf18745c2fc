import { ANONYMOUS_SWITCHES } from '../../../contract/people/peopleRecords'
import type { RecordOf } from '../../../contract/records'
import type { GeoPoint } from '../../../contract/values'
import { fulfilled } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'

export interface AnonymousUserState extends Record<(typeof ANONYMOUS_SWITCHES)[number], boolean | null> {
  initialized: boolean
  _id: string | null
  /** In milliseconds. */
  updatedAt: number
  geo: GeoPoint | null
  lastLocation: string | null
  timezone_offset: number | null
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.ANONYMOUS_USER_UPDATE]: { payload: RecordOf<'a_user'> }
  }
}

const initialState: AnonymousUserState = {
  initialized: false,
  _id: null,
  updatedAt: 0,
  geo: null,
  lastLocation: null,
  timezone_offset: null,
  general_tolvane_announcements: null,
  new_item_notification_enabled: null,
  tolvane_weekly_notification_enabled: null,
  trending_searches_notification_enabled: null,
}

/** The server's record of an anonymous person, as far as the app has received it. */
export const anonymousUser = createSlice(
  initialState,
  {
    [ActionTypes.ANONYMOUS_USER_UPDATE]: (state, record) => {
      const givenSwitches = ANONYMOUS_SWITCHES.filter((name) => typeof record[name] === 'boolean')
      return {
        ...state,
        ...Object.fromEntries(givenSwitches.map((name) => [name, record[name]])),
        initialized: true,
        _id: record._id,
        updatedAt: record.updatedAt.getTime(),
        geo: record.geo ?? state.geo,
        lastLocation: record.lastLocation || state.lastLocation,
        timezone_offset: record.timezone_offset ?? state.timezone_offset,
      }
    },
    [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
  },
  { resets: true },
)
