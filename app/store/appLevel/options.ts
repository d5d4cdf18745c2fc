import { action } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'
import type { RootState } from '../currentStore'

export interface PromotionArea {
  lat: number
  lng: number
  /** In metres. */
  radius: number
}

/** Values that the server can change without a new version of the app. */
export interface RemoteOptions {
  tolvaneInstagram: string
  tolvaneFacebookId: string
  tolvaneFacebookUrl: string
  tolvaneTwitter: string
  tolvaneSnapchat: string
  tolvanePinterest: string
  productQueryDistanceInMeters: number
  /** In percent. */
  paypalCommission: string
  /** "a", or "b" for a way out of the profile step of the sign-up. */
  abTestSignupStep: string
  /** "say_hi" or "go_to_chat". */
  abTestDirectChatBtnActionType: string
  /** Where listings may be boosted. */
  iapProductPromotionLocations: PromotionArea[]
  personalizedFeedEnabled: boolean
  tolvanePinnedRatingLimit: number
}

/** Empty until the options have loaded. */
export type OptionsState = Partial<RemoteOptions>

declare module '../action' {
  interface Actions {
    [ActionTypes.OPTIONS_INIT]: { payload: OptionsState }
    [ActionTypes.OPTIONS_UPDATE]: { payload: OptionsState }
  }
}

const merge = (state: OptionsState, values: OptionsState) => ({ ...state, ...values })

export const options = createSlice<OptionsState>(
  {},
  { [ActionTypes.OPTIONS_INIT]: merge, [ActionTypes.OPTIONS_UPDATE]: merge },
  { resets: true },
)

export const optionsUpdate = (values: OptionsState) => action(ActionTypes.OPTIONS_UPDATE, { ...values })

export const getSignUpCase = (state: RootState) => state.options.abTestSignupStep ?? 'a'
