import { DEFAULT_PIN_LIMIT } from '../../../contract/listings/listings'
import { SOCIAL_PROVIDERS, type SocialProvider } from '../../../contract/people/account'
import { action } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'
import type { RootState } from '../currentStore'
import {
  type Format,
  json,
  NUMBER,
  type StoredValue,
  SWITCH,
  storedValue,
  text,
} from '../storage/storedValue'
import { pickRandomCase } from '../vocabulary/abCases'
import { PRODUCT_QUERY_DEFAULT_DISTANCE_IN_METERS } from '../vocabulary/geoConstants'

export interface PromotionArea {
  lat: number
  lng: number
  /** In metres. */
  radius: number
}

/** How a kind of option is kept on the device, and read from the text of the server's record. */
interface Kind<Value> extends Format<Value | null, Value> {
  /** Throws when the text is no such value. */
  parse(text: string): Value
}

const jsonOf =
  <Value>(fits: (value: unknown) => value is Value) =>
  (text: string): Value => {
    const value: unknown = JSON.parse(text)
    if (!fits(value)) throw new TypeError(`Not a value of this option: ${text}`)
    return value
  }

const isNumber = (value: unknown) => typeof value === 'number'
const isFlag = (value: unknown) => typeof value === 'boolean'
const isCases = (value: unknown): value is [string, ...string[]] =>
  Array.isArray(value) && value.length > 0 && value.every((one) => typeof one === 'string')
const isAreas = (value: unknown): value is PromotionArea[] =>
  Array.isArray(value) && value.every((area) => [area?.lat, area?.lng, area?.radius].every(isNumber))

const isProviders = (value: unknown): value is SocialProvider[] =>
  Array.isArray(value) && value.every((one) => SOCIAL_PROVIDERS.includes(one))

const aText: Kind<string> = { ...text(), parse: String }
const aNumber: Kind<number> = { ...NUMBER, parse: jsonOf(isNumber) }
const aFlag: Kind<boolean> = { ...SWITCH, parse: jsonOf(isFlag) }
const areas: Kind<PromotionArea[]> = { ...json<PromotionArea[], null>(null), parse: jsonOf(isAreas) }
const providers: Kind<SocialProvider[]> = {
  ...json<SocialProvider[], null>(null),
  parse: jsonOf(isProviders),
}
/** The server names the cases, and the device draws one. */
const drawnCase: Kind<string> = { ...text(), parse: (cases) => pickRandomCase(jsonOf(isCases)(cases)) }

/**
 * When the server is asked: at every start; once, until a value is stored; or after the first screen shows,
 * for the next start.
 */
type Asking = 'always' | 'once' | 'later'

export interface Option<Value> extends StoredValue<Value | null, Value>, Pick<Kind<Value>, 'parse'> {
  ask: Asking
  /** Holds where the server has no such record. */
  fallback: Value
}

const option = <Value>(
  ask: Asking,
  storageKey: string,
  kind: Kind<Value>,
  fallback: NoInfer<Value>,
): Option<Value> => ({ ...storedValue(storageKey, kind), ask, parse: kind.parse, fallback })

/** Values that the server can change without a new version of the app, by the `key` of their records. */
export const REMOTE_OPTIONS = {
  tolvaneInstagram: option('later', 'tolvaneInstagram_v2', aText, 'tolvane'),
  tolvaneFacebookId: option('later', 'tolvaneFacebookId', aText, '0'),
  tolvaneFacebookUrl: option('later', 'tolvaneFacebookUrl', aText, 'https://www.facebook.com/tolvane'),
  tolvaneTwitter: option('later', 'tolvaneTwitter', aText, 'tolvane'),
  tolvaneSnapchat: option('later', 'tolvaneSnapchat', aText, 'tolvaneapp'),
  tolvanePinterest: option('later', 'tolvanePinterest', aText, 'tolvane_app'),
  productQueryDistanceInMeters: option(
    'later',
    'productQueryDistanceInMeters',
    aNumber,
    PRODUCT_QUERY_DEFAULT_DISTANCE_IN_METERS,
  ),
  signInProviders: option('always', 'STORAGE_SIGN_IN_PROVIDERS', providers, []),
  /** Without PayPal a deal is paid in cash, in person. */
  payPalOffered: option('always', 'STORAGE_PAYPAL_OFFERED', aFlag, false),
  /** Without tiles, maps show plain ground. */
  mapTileUrl: option('always', 'STORAGE_MAP_TILE_URL', aText, ''),
  mapAttribution: option('always', 'STORAGE_MAP_ATTRIBUTION', aText, ''),
  /** In percent. */
  paypalCommission: option('always', 'STORAGE_PAYPAL_COMMISSION', aText, '10'),
  /** "a", or "b" for a way out of the profile step of the sign-up. */
  abTestSignupStep: option('once', 'abTestSignupStep', drawnCase, 'a'),
  /** "say_hi" or "go_to_chat". */
  abTestDirectChatBtnActionType: option('once', 'abTestDirectChatBtnActionType', drawnCase, 'say_hi'),
  /** Where listings may be boosted. */
  iapProductPromotionLocations: option('always', 'STORAGE_IAP_PRODUCT_PROMOTION_LOCATION', areas, [
    { lat: 51.520261, lng: -0.02934, radius: 10_000 },
    { lat: 22.340261, lng: 114.1402934, radius: 10_000 },
  ]),
  personalizedFeedEnabled: option('always', 'STORAGE_PERSONALIZED_FEED_ENABLED_OPTION', aFlag, false),
  tolvanePinnedRatingLimit: option(
    'always',
    'STORAGE_TOLVANE_PINNED_RATING_LIMIT',
    aNumber,
    DEFAULT_PIN_LIMIT,
  ),
}

export type RemoteOptions = {
  [Name in keyof typeof REMOTE_OPTIONS]: (typeof REMOTE_OPTIONS)[Name]['fallback']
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
