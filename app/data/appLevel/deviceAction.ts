import { requestDeviceToken as requestAndroidDeviceToken } from '../../../device/notifications/push'
import { PermissionModule } from '../../../device/phone/permissions'
import { deviceInformation, platform } from '../../../device/phone/platform'
import type { AsyncThunk } from '../../store/action'
import { syncDeviceSettings } from '../functions/appFunctions'
import { backendClient } from '../road/backendClient'

/** The token comes back as an event, on which the app root registers the device. */
export const requestDeviceToken = (): AsyncThunk => async () => {
  if (platform.OS !== 'ios') return requestAndroidDeviceToken()
  const { pushNotification } = await PermissionModule.checkIsPushNotificationPermissionGranted()
  if (pushNotification === PermissionModule.PERMISSION_GRANTED)
    PermissionModule.refreshPushNotificationToken()
}

/** Tells the back end the device's time zone, languages, app version and position. Does nothing without a session. */
export const syncCurrentDeviceSettings = (): AsyncThunk => async (dispatch, getState) => {
  if (!backendClient.accessToken) return
  const app_version = await deviceInformation.getAppVersion()
  const { app, geolocation } = getState()
  await dispatch(
    syncDeviceSettings({
      timezone_offset: new Date().getTimezoneOffset(),
      preferred_languages: [...app.preferredLanguages],
      app_version,
      geo: geolocation.lastKnownGeolocation ?? undefined,
      geo_source: geolocation.source ?? undefined,
    }),
  )
}
