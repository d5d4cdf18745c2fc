import { deviceInformation } from '../../device/platform'
import { syncDeviceSettings } from '../data/appFunctions'
import { backendClient } from '../data/backendClient'
import type { AsyncThunk } from './action'

/** Tells the back end the device's time zone, languages, app version and position. Nothing without a session. */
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

export const deviceAction = { syncCurrentDeviceSettings }
