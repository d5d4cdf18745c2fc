import { DEFAULT_PIN_LIMIT } from '../../../contract/listings/listings'
import type { RecordOf } from '../../../contract/records'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { OptionsState, PromotionArea, RemoteOptions } from '../../store/appLevel/options'
import { store } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { getNetworkQueue } from '../../store/networkQueue'
import { storage } from '../../store/storage/storage'
import { crashReporter } from '../../store/tracking/crashReporter'
import { pickRandomCase } from '../../store/vocabulary/abCases'
import { PRODUCT_QUERY_DEFAULT_DISTANCE_IN_METERS } from '../../store/vocabulary/geoConstants'
import { skygearPublicDBQueryAction } from '../road/backendActions'
import { recordQuery } from '../road/recordQuery'

type Key = keyof RemoteOptions

interface Option<Value> {
  /**
   * When the server is asked: at every start; once, until a value is stored; or after the first screen
   * shows, for the next start.
   */
  ask: 'always' | 'once' | 'later'
  fallback: Value
  /** Reads the text of the server's record. Throws when it is no such value. */
  parse(text: string): Value
  get(): Promise<Value | null>
  set(value: Value): Promise<void>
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

const drawCase = (text: string) => pickRandomCase(jsonOf(isCases)(text))

const option = <Value>(
  ask: Option<Value>['ask'],
  fallback: NoInfer<Value>,
  parse: Option<Value>['parse'],
  get: Option<NoInfer<Value>>['get'],
  set: Option<NoInfer<Value>>['set'],
): Option<Value> => ({ ask, fallback, parse, get, set })

const DEFAULT_PROMOTION_AREAS = [
  { lat: 51.520261, lng: -0.02934, radius: 10_000 },
  { lat: 22.340261, lng: 114.1402934, radius: 10_000 },
]

const OPTIONS: { [Name in Key]: Option<RemoteOptions[Name]> } = {
  tolvaneInstagram: option(
    'later',
    'tolvane',
    String,
    storage.getTolvaneInstagram,
    storage.setTolvaneInstagram,
  ),
  tolvaneFacebookId: option('later', '0', String, storage.getTolvaneFacebookId, storage.setTolvaneFacebookId),
  tolvaneFacebookUrl: option(
    'later',
    'https://www.facebook.com/tolvane',
    String,
    storage.getTolvaneFacebookUrl,
    storage.setTolvaneFacebookUrl,
  ),
  tolvaneTwitter: option('later', 'tolvane', String, storage.getTolvaneTwitter, storage.setTolvaneTwitter),
  tolvaneSnapchat: option(
    'later',
    'tolvaneapp',
    String,
    storage.getTolvaneSnapchat,
    storage.setTolvaneSnapchat,
  ),
  tolvanePinterest: option(
    'later',
    'tolvane_app',
    String,
    storage.getTolvanePinterest,
    storage.setTolvanePinterest,
  ),
  productQueryDistanceInMeters: option(
    'later',
    PRODUCT_QUERY_DEFAULT_DISTANCE_IN_METERS,
    jsonOf(isNumber),
    storage.getProductQueryDistanceInMeters,
    storage.setProductQueryDistanceInMeters,
  ),
  paypalCommission: option('always', '10', String, storage.getPaypalCommission, storage.setPaypalCommission),
  abTestSignupStep: option('once', 'a', drawCase, storage.getABTestSignupStep, storage.setABTestSignupStep),
  abTestDirectChatBtnActionType: option(
    'once',
    'say_hi',
    drawCase,
    storage.getABTestDirectChatBtnActionType,
    storage.setABTestDirectChatBtnActionType,
  ),
  iapProductPromotionLocations: option(
    'always',
    DEFAULT_PROMOTION_AREAS,
    jsonOf(isAreas),
    storage.getIAPProductPromotionLocation,
    storage.setIAPProductPromotionLocation,
  ),
  personalizedFeedEnabled: option(
    'always',
    false,
    jsonOf(isFlag),
    storage.getPersonalizedFeedEnabledOption,
    storage.setPersonalizedFeedEnabledOption,
  ),
  tolvanePinnedRatingLimit: option(
    'always',
    DEFAULT_PIN_LIMIT,
    jsonOf(isNumber),
    storage.getTolvanePinnedRatingLimit,
    storage.setTolvanePinnedRatingLimit,
  ),
}

const KEYS = Object.keys(OPTIONS) as Key[]

type Records = readonly RecordOf<'options'>[]

const queryOptions = (keys: Key[], suppressErrorAlert = false): Promise<Records> =>
  store.dispatch(
    skygearPublicDBQueryAction(recordQuery('options', { anyOf: { key: keys }, limit: keys.length }), {
      suppressErrorAlert,
    }),
  )

/** A broken value is reported and counts as missing: a typing error on the server must not stop every start. */
function serverValue<Name extends Key>(key: Name, records: Records): RemoteOptions[Name] | undefined {
  const text = records.filter((record) => record.key === key).at(-1)?.value
  try {
    return text ? OPTIONS[key].parse(text) : undefined
  } catch (error) {
    crashReporter.captureExceptionWithLineTag(error, 'OptionsRecord#parse error', { option: key })
    return undefined
  }
}

function keep<Name extends Key>(key: Name, value: RemoteOptions[Name]): RemoteOptions[Name] {
  inBackground(() => OPTIONS[key].set(value))
  return value
}

/** Null when the server has to be asked first. */
async function localValue<Name extends Key>(key: Name): Promise<RemoteOptions[Name] | null> {
  const { ask, get, fallback } = OPTIONS[key]
  if (ask === 'always') return null
  return (await get()) ?? (ask === 'later' ? keep(key, fallback) : null)
}

async function refreshForNextStart(): Promise<void> {
  const keys = KEYS.filter((key) => OPTIONS[key].ask === 'later')
  const records = await queryOptions(keys, true)
  for (const key of keys) {
    const value = serverValue(key, records)
    if (value !== undefined) keep(key, value)
  }
}

export const OptionsRecord = {
  /** Fills the `options` slice. Fails when the server cannot be asked, after the request road's alert. */
  async init({ suppressErrorAlert = false } = {}): Promise<void> {
    const local = await Promise.all(KEYS.map(async (key) => [key, await localValue(key)] as const))
    const toAsk = local.filter(([, value]) => value === null).map(([key]) => key)
    const records = await queryOptions(toAsk, suppressErrorAlert)
    const values: OptionsState = Object.fromEntries(
      local.map(([key, value]) => [
        key,
        value ?? keep(key, serverValue(key, records) ?? OPTIONS[key].fallback),
      ]),
    )
    store.dispatch(action(ActionTypes.OPTIONS_INIT, values))
    getNetworkQueue().enqueue(refreshForNextStart)
  },
}
