import { TolvaneApplication } from '../../../device/phone/application'
import { deviceInformation, platform } from '../../../device/phone/platform'
import { geoip } from '../../../device/places/geo'
import { LogModule } from '../../../device/reports/log'
import { redact } from '../../../device/reports/redact'
import { appConfig } from '../../config/appConfig'
import { type AsyncThunk, action, asyncAction, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { NotificationHandler } from '../../store/appLevel/app'
import type { BackHandler } from '../../store/appLevel/backButton'
import {
  type DeviceSettings,
  type DistanceUnit,
  type ImageAutoDownloadSetting,
  keepSetting,
} from '../../store/appLevel/deviceSettings'
import { isLoggedIn } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { loadLaunchSettings } from '../../store/storage/launchSettings'
import { storage } from '../../store/storage/storage'
import { targetFacebook, targetSkygear } from '../../store/tracking/eventTracking'
import { tagABTestCase } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import type { AbCases } from '../../store/vocabulary/abCases'
import type { RouteName } from '../../store/vocabulary/routeNames'
import { checkCurrentVersionIsSupported as askVersionSupport } from '../functions/appFunctions'

const ADS_DEEPLINK_HOST = 'facebookads'

async function loadAbCases(): Promise<AbCases> {
  const [abTestHiButton, abTestRadar] = await Promise.all([
    storage.getOrAssignAbTestHiButton(),
    storage.getOrAssignAbTestRadar(),
  ])
  return { abTestHiButton, abTestRadar }
}

/** Each call counts as one more launch. */
export const reloadAppOptionsAndSettings = (): AsyncThunk => async (dispatch) => {
  await dispatch(asyncAction(ActionTypes.LOAD_APP_OPTIONS_SETTINGS, loadLaunchSettings()))
}

export const launchApp = (): AsyncThunk => async (dispatch) => {
  const isInAppRatingSupported = TolvaneApplication.checkIfInAppRatingSupported()
  await Promise.all([
    dispatch(reloadAppOptionsAndSettings()),
    dispatch(asyncAction(ActionTypes.LOAD_AB_TEST, loadAbCases())),
    dispatch(asyncAction(ActionTypes.CHECK_APP_INSTALLED, TolvaneApplication.checkIfAppsInstalled())),
    dispatch(asyncAction(ActionTypes.CHECK_IN_APP_RATING_SUPPORTED, Promise.resolve(isInAppRatingSupported))),
  ])
}

/** Remembers which advertisement brought an anonymous person in. */
export const handleDeferredAppLinkFromFacebook =
  (link: string): Thunk =>
  (dispatch, getState) => {
    const [, scheme, host, query] = /^([^:]+):\/\/([^/?#]*)[^?#]*\?([^#]+)/.exec(link) ?? []
    if (scheme !== appConfig.appUriScheme || host !== ADS_DEEPLINK_HOST || isLoggedIn(getState())) return
    const parameters = new URLSearchParams(query)
    const origin = { campaign: parameters.get('campaign'), channel: parameters.get('channel') }
    inBackground(() => storage.setFacebookCampaignAndChannel(origin))
    dispatch(action(ActionTypes.UPDATE_FACEBOOK_CAMPAIGN_CHANNEL, origin))
  }

export const changeSetting =
  <Name extends keyof DeviceSettings>(name: Name, value: DeviceSettings[Name]): AsyncThunk =>
  (dispatch) => {
    dispatch(action(ActionTypes.APP_CHANGE_SETTING, { [name]: value }))
    return keepSetting(name, value)
  }

export const changeImageAutoDownloadSetting =
  (imageAutoDownloadSetting: ImageAutoDownloadSetting): AsyncThunk =>
  (dispatch) => {
    dispatch(action(ActionTypes.APP_CHANGE_IMAGE_AUTO_DOWNLOAD_OPTION, { imageAutoDownloadSetting }))
    return storage.setImageAutoDownloadSetting(imageAutoDownloadSetting)
  }

export const onSelectDistanceUnit =
  (unit: DistanceUnit): AsyncThunk =>
  async (dispatch) => {
    await storage.setDistanceUnit(unit)
    dispatch(action(ActionTypes.APP_ON_SELEC_DISTANCE_UNIT, { unit }))
  }

export const updateGeoIP = (): AsyncThunk => async (dispatch) => {
  try {
    const found = await geoip()
    if (found)
      dispatch(action(ActionTypes.UPDATE_GEO_IP, { countryCode: found.country_code, city: found.city }))
  } finally {
    dispatch(action(ActionTypes.FETCHED_GEO_IP))
  }
}

/**
 * Asks the back end whether it still serves this version, and stores the server's switches. Fails without an alert: the
 * caller words its own.
 */
export const checkCurrentVersionIsSupported = (): AsyncThunk<boolean> => async (dispatch) => {
  const currentVersion = await deviceInformation.getAppVersion()
  const { isAppSupported, isPurchaseFlowSupported, isAnonymousUserChatSupported, ...flags } = await dispatch(
    askVersionSupport({ os: platform.OS, currentVersion }),
  )
  dispatch(
    action(ActionTypes.APP_DID_FETCH_PURCHASE_FLOW_SUPPORTED, { isSupported: isPurchaseFlowSupported }),
  )
  dispatch(
    action(ActionTypes.APP_DID_FETCH_ANONYMOUS_USER_SUPPORTED, { isSupported: isAnonymousUserChatSupported }),
  )
  dispatch(action(ActionTypes.APP_DID_FETCH_FEATURE_FLAGS, flags))
  return isAppSupported
}

export const onLaunchAppLocationPermissionAsked = (): AsyncThunk => async (dispatch, getState) => {
  const { app, abTest } = getState()
  const radar_case = app.isFirstTimeLaunchApp ? 'show-radar-first-install' : abTest.abTestRadar
  const attributes = (await storage.getUserDidChangeNewFeedSortOrder()) ? {} : { radar_case }
  dispatch(tagABTestCase(TRACKING_EVENTS.AB_LAUNCH_APP, attributes, targetSkygear | targetFacebook))
}

/** `line` reads "<Component>#<method>#<step>". The log goes with the report of a start that got stuck. */
export function addLaunchAppLog(line: string) {
  LogModule.log(line)
  return action(ActionTypes.ADD_LAUNCH_APP_LOG, { currentTimestamp: Date.now(), log: redact(line) })
}

export const addBackButtonHandler = (handler: BackHandler) =>
  action(ActionTypes.ADD_BACK_BUTTON_HANDLER, { handler })

export const removeBackButtonHandler = (handler: BackHandler) =>
  action(ActionTypes.REMOVE_BACK_BUTTON_HANDLER, { handler })

export const appAction = {
  launchApp,
  reloadAppOptionsAndSettings,
  handleDeferredAppLinkFromFacebook,
  changeImageAutoDownloadSetting,
  onSelectDistanceUnit,
  updateGeoIP,
  checkCurrentVersionIsSupported,
  onLaunchAppLocationPermissionAsked,
  addLaunchAppLog,
  addBackButtonHandler,
  removeBackButtonHandler,
  addOnClickNotificationHandler: (handler: NotificationHandler) =>
    action(ActionTypes.ADD_ON_CLICK_NOTIFICATION_HANDLER, { handler }),
  removeOnClickNotificationHandler: (handler: NotificationHandler) =>
    action(ActionTypes.REMOVE_ON_CLICK_NOTIFICATION_HANDLER, { handler }),
  resetStoreToDefaultState: () => action(ActionTypes.STORE_RESET_TO_DEFAULT_STATE),
  resolveInitialSceneName: (sceneName: RouteName) =>
    action(ActionTypes.APP_RESOLVE_INITIAL_SCENE_NAME, { sceneName }),
  onSplashScreenDismissed: () => action(ActionTypes.ON_SPLASH_SCREEM_DISMISSED),
}
