import type { NotificationData } from '../../../contract/wire/channels'
import type { ShareTarget } from '../../../device/outside/system/outside'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { isLanguageTag, prioritizeLocales } from '../../i18n/locales'
import { fulfilled, type Signal } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'
import type { RouteName } from '../vocabulary/routeNames'
import {
  DEFAULT_SETTINGS,
  type DeviceSettings,
  type DistanceUnit,
  type ImageAutoDownloadSetting,
} from './deviceSettings'

export type ConnectivityType = 'wifi' | 'cell' | 'none' | 'unknown'

/** Asked first when a notification is tapped; answers true when it dealt with the tap. */
export type NotificationHandler = (data: Partial<NotificationData>) => boolean

export type InstalledApps = Partial<Record<ShareTarget | 'copyLink' | 'directChat', boolean>>

export interface AppState extends DeviceSettings {
  numberOfAppSessions: number
  isFirstTimeLaunchApp?: boolean
  firstTimeLaunchAppTimestamp: number
  numberOfSellItemPageSeen: number

  connectivityType: ConnectivityType
  /** Pictures may be downloaded without a tap. */
  imageCanFetchFromRemote: boolean

  initialSceneName: RouteName | null
  splashScreenDismissed: boolean
  lastLaunchAppLogTimestamp: number | null
  launchAppLog: string[]
  launchAppLogWithTime: string[]

  currencyCode: string
  currencySymbol: string
  /** Country and city by the IP address. */
  countryCode: string
  city: string
  /** The look-up by IP address has ended, with or without an answer. */
  fetchedGeoByIp: boolean
  countryCodeByGPS: string | null
  /** The country of a fresh position has been found. */
  fetchedGeoByGPS: boolean
  systemCountryIso: string
  simCountryIso: string
  localeCountryCode: string
  /** The language of the message catalogue in use. */
  bcp47: string
  preferredLanguages: readonly string[]

  onClickNotificationHandlers: NotificationHandler[]
  installedApps: InstalledApps
  isInAppRatingSupported?: boolean
  /** An offline or maintenance alert is on screen. */
  isAPIErrorAlertShowing: boolean

  // Switches that the server sends with the version check
  isPurchaseFlowSupported: boolean
  isAnonymousUserChatSupported?: boolean
  isMutualAidActive?: boolean
  isNHSBannerActive?: boolean
}

declare module '../action' {
  interface Actions {
    [ActionTypes.APP_CHANGE_IMAGE_AUTO_DOWNLOAD_OPTION]: {
      payload: { imageAutoDownloadSetting: ImageAutoDownloadSetting }
    }
    [ActionTypes.APP_CHANGE_SETTING]: { payload: Partial<DeviceSettings> }
    [ActionTypes.APP_SYNC_NET_INFO]: { payload: { connectivityType: ConnectivityType } }
    [ActionTypes.APP_DID_SEE_SELL_ITEM_PAGE]: Signal
    [ActionTypes.APP_RESOLVE_INITIAL_SCENE_NAME]: { payload: { sceneName: RouteName } }
    [ActionTypes.ON_SPLASH_SCREEM_DISMISSED]: Signal
    [ActionTypes.UPDATE_CURRENCY]: { payload: { currencyCode: string } }
    [ActionTypes.ADD_ON_CLICK_NOTIFICATION_HANDLER]: { payload: { handler: NotificationHandler } }
    [ActionTypes.REMOVE_ON_CLICK_NOTIFICATION_HANDLER]: { payload: { handler: NotificationHandler } }
    [ActionTypes.UPDATE_GEO_IP]: { payload: { countryCode: string; city: string } }
    [ActionTypes.FETCHED_GEO_IP]: Signal
    [ActionTypes.UPDATE_GPS_COUNTRY_CODE]: { payload: { countryCodeByGPS: string } }
    [ActionTypes.FETCHED_GPS_COUNTRY_CODE]: Signal
    [ActionTypes.ADD_LAUNCH_APP_LOG]: { payload: { currentTimestamp: number; log: string } }
    [ActionTypes.CHECK_APP_INSTALLED]: { result: InstalledApps }
    [ActionTypes.CHECK_IN_APP_RATING_SUPPORTED]: { result: boolean }
    [ActionTypes.SHOWED_API_ERROR_ALERT]: Signal
    [ActionTypes.DID_PRESS_API_ERROR_ALERT_OK]: Signal
    [ActionTypes.APP_ON_SELEC_DISTANCE_UNIT]: { payload: { unit: DistanceUnit } }
    [ActionTypes.APP_DID_FETCH_PURCHASE_FLOW_SUPPORTED]: { payload: { isSupported: boolean } }
    [ActionTypes.APP_DID_FETCH_ANONYMOUS_USER_SUPPORTED]: { payload: { isSupported: boolean } }
    [ActionTypes.APP_DID_FETCH_FEATURE_FLAGS]: {
      payload: { isMutualAidActive: boolean; isNHSBannerActive: boolean }
    }
  }
}

const DEFAULT_LANGUAGE = 'en'

const currency = (currencyCode: string) => ({
  currencyCode,
  currencySymbol: getCurrencySymbolByCurrencyCode(currencyCode),
})

const initialState: AppState = {
  ...DEFAULT_SETTINGS,
  numberOfAppSessions: 0,
  firstTimeLaunchAppTimestamp: 0,
  numberOfSellItemPageSeen: 0,
  connectivityType: 'unknown',
  imageCanFetchFromRemote: false,
  initialSceneName: null,
  splashScreenDismissed: false,
  lastLaunchAppLogTimestamp: null,
  launchAppLog: [],
  launchAppLogWithTime: [],
  ...currency('GBP'),
  countryCode: 'GB',
  city: 'London',
  fetchedGeoByIp: false,
  countryCodeByGPS: null,
  fetchedGeoByGPS: false,
  systemCountryIso: '',
  simCountryIso: '',
  localeCountryCode: 'en',
  bcp47: DEFAULT_LANGUAGE,
  preferredLanguages: [DEFAULT_LANGUAGE],
  onClickNotificationHandlers: [],
  installedApps: { email: true, sms: true, copyLink: true, directChat: true, nativeShare: true },
  isAPIErrorAlertShowing: false,
  isPurchaseFlowSupported: true,
}

function withDownloadRule(state: AppState): AppState {
  const { imageAutoDownloadSetting: setting, connectivityType } = state
  const imageCanFetchFromRemote =
    (setting === 'Wi-Fi and Mobile' && connectivityType === 'cell') ||
    ((setting === 'Wi-Fi and Mobile' || setting === 'Wi-Fi') && connectivityType === 'wifi')
  return { ...state, imageCanFetchFromRemote }
}

function negotiateLanguage(preferredLanguages: readonly string[]): string {
  const withoutScripts = preferredLanguages.map((tag) => tag.replace(/-\w+-/, '-')).filter(isLanguageTag)
  return prioritizeLocales([DEFAULT_LANGUAGE], withoutScripts, DEFAULT_LANGUAGE)[0] ?? DEFAULT_LANGUAGE
}

/** The facts of the running app as a whole. */
export const app = createSlice(initialState, {
  [fulfilled(ActionTypes.LOAD_APP_OPTIONS_SETTINGS)]: (state, launch) => ({
    ...state,
    ...launch.settings,
    numberOfAppSessions: launch.numberOfAppSessions,
    isFirstTimeLaunchApp: launch.isFirstTimeLaunchApp,
    firstTimeLaunchAppTimestamp: launch.firstTimeLaunchAppTimestamp,
    numberOfSellItemPageSeen: launch.numberOfSellItemPageSeen,
    localeCountryCode: launch.systemCountryIso,
    systemCountryIso: launch.systemCountryIso,
    simCountryIso: launch.simCountryIso,
    preferredLanguages: launch.preferredLanguages,
    bcp47: negotiateLanguage(launch.preferredLanguages),
  }),
  [ActionTypes.APP_CHANGE_IMAGE_AUTO_DOWNLOAD_OPTION]: (state, { imageAutoDownloadSetting }) =>
    withDownloadRule({ ...state, imageAutoDownloadSetting }),
  [ActionTypes.APP_CHANGE_SETTING]: (state, setting) => withDownloadRule({ ...state, ...setting }),
  [ActionTypes.APP_SYNC_NET_INFO]: (state, { connectivityType }) =>
    withDownloadRule({ ...state, connectivityType }),
  [ActionTypes.APP_DID_SEE_SELL_ITEM_PAGE]: (state) => ({
    ...state,
    numberOfSellItemPageSeen: state.numberOfSellItemPageSeen + 1,
  }),
  [ActionTypes.APP_RESOLVE_INITIAL_SCENE_NAME]: (state, { sceneName }) =>
    state.initialSceneName ? state : { ...state, initialSceneName: sceneName },
  [ActionTypes.ON_SPLASH_SCREEM_DISMISSED]: (state) => ({ ...state, splashScreenDismissed: true }),
  [ActionTypes.UPDATE_CURRENCY]: (state, { currencyCode }) =>
    currencyCode ? { ...state, ...currency(currencyCode) } : state,
  [ActionTypes.ADD_ON_CLICK_NOTIFICATION_HANDLER]: (state, { handler }) => ({
    ...state,
    onClickNotificationHandlers: [...state.onClickNotificationHandlers, handler],
  }),
  [ActionTypes.REMOVE_ON_CLICK_NOTIFICATION_HANDLER]: (state, { handler }) => ({
    ...state,
    onClickNotificationHandlers: state.onClickNotificationHandlers.filter((added) => added !== handler),
  }),
  [ActionTypes.UPDATE_GEO_IP]: (state, { countryCode, city }) => ({ ...state, countryCode, city }),
  [ActionTypes.FETCHED_GEO_IP]: (state) => ({ ...state, fetchedGeoByIp: true }),
  [ActionTypes.UPDATE_GPS_COUNTRY_CODE]: (state, { countryCodeByGPS }) => ({ ...state, countryCodeByGPS }),
  [ActionTypes.FETCHED_GPS_COUNTRY_CODE]: (state) => ({ ...state, fetchedGeoByGPS: true }),
  [ActionTypes.ADD_LAUNCH_APP_LOG]: (state, { currentTimestamp, log }) => {
    const gap = currentTimestamp - (state.lastLaunchAppLogTimestamp ?? currentTimestamp)
    return {
      ...state,
      lastLaunchAppLogTimestamp: currentTimestamp,
      launchAppLog: [...state.launchAppLog, log],
      launchAppLogWithTime: [...state.launchAppLogWithTime, `${currentTimestamp} - ${log} - ${gap}ms`],
    }
  },
  [fulfilled(ActionTypes.CHECK_APP_INSTALLED)]: (state, found) => ({
    ...state,
    installedApps: { ...state.installedApps, ...found },
  }),
  [fulfilled(ActionTypes.CHECK_IN_APP_RATING_SUPPORTED)]: (state, isInAppRatingSupported) => ({
    ...state,
    isInAppRatingSupported,
  }),
  [ActionTypes.SHOWED_API_ERROR_ALERT]: (state) => ({ ...state, isAPIErrorAlertShowing: true }),
  [ActionTypes.DID_PRESS_API_ERROR_ALERT_OK]: (state) => ({ ...state, isAPIErrorAlertShowing: false }),
  [ActionTypes.APP_ON_SELEC_DISTANCE_UNIT]: (state, { unit }) => ({ ...state, distanceUnit: unit }),
  [ActionTypes.APP_DID_FETCH_PURCHASE_FLOW_SUPPORTED]: (state, { isSupported }) => ({
    ...state,
    isPurchaseFlowSupported: isSupported,
  }),
  [ActionTypes.APP_DID_FETCH_ANONYMOUS_USER_SUPPORTED]: (state, { isSupported }) => ({
    ...state,
    isAnonymousUserChatSupported: isSupported,
  }),
  [ActionTypes.APP_DID_FETCH_FEATURE_FLAGS]: (state, { isMutualAidActive, isNHSBannerActive }) => ({
    ...state,
    isMutualAidActive,
    isNHSBannerActive,
  }),
})
