import { fulfilled } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'
import type { RootState } from '../currentStore'

declare module '../action' {
  interface Actions {
    [ActionTypes.CACHED_DEEPLINK_PUT]: { payload: { key: string; url: string } }
    [ActionTypes.CACHED_DEEPLINK_INVALIDATE]: { payload: { key: string } }
  }
}

/** Shortened share links by "<type>:<typeless id>", so that sharing the same thing again asks nobody. */
export const cachedDeepLink = createSlice<Record<string, string>>(
  {},
  {
    [ActionTypes.CACHED_DEEPLINK_PUT]: (state, { key, url }) =>
      url && state[key] !== url ? { ...state, [key]: url } : state,
    [ActionTypes.CACHED_DEEPLINK_INVALIDATE]: (state, { key }) => {
      const { [key]: dropped, ...others } = state
      return dropped ? others : state
    },
    // The link of a private group lets anybody join, so the next person must not find it.
    [fulfilled(ActionTypes.LOGOUT)]: () => ({}),
  },
)

export const getURLByKey = (state: RootState, key: string): string | null => state.cachedDeepLink[key] ?? null
