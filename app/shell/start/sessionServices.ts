import { PaypalMagnesModule } from '../../../device/outside/payPalData'
import { FacebookModule } from '../../../device/outside/signIn'
import { deviceInformation } from '../../../device/phone/platform'
import { loadAndFetchBlockedUsers } from '../../account/me/blocking'
import { updateWithAttributes } from '../../account/me/ownRecords'
import { nameMeInCrashReports } from '../../account/session/afterLogin'
import { syncCurrentAppTrackingSettings } from '../../account/session/session'
import { handleDeferredAppLinkFromFacebook } from '../../data/appLevel/appAction'
import { requestDeviceToken, syncCurrentDeviceSettings } from '../../data/appLevel/deviceAction'
import { fetchMyTolvaneFriendsIds } from '../../people/following/following'
import type { AsyncThunk, Thunk } from '../../store/action'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { isLoggedIn } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { getNetworkQueue } from '../../store/networkQueue'
import { storage } from '../../store/storage/storage'
import { initEventTracking } from '../../store/tracking/trackEventAction'

const sendPayPalDeviceData: AsyncThunk = async (dispatch, getState) => {
  if (!isLoggedIn(getState())) return
  await dispatch(updateWithAttributes({ paypalClientMetaId: await PaypalMagnesModule.getClientMetaId() }))
}

const askAboutTracking: AsyncThunk = async (dispatch) => {
  await dispatch(permissionAction.requestAppTrackingPermission())
  await dispatch(syncCurrentAppTrackingSettings())
}

const keepAdCampaign: AsyncThunk = async (dispatch) => {
  const { deferredAppLink } = await FacebookModule.getDeferredAppLink()
  if (deferredAppLink) dispatch(handleDeferredAppLinkFromFacebook(deferredAppLink))
}

const noteAppVersion: AsyncThunk = async () =>
  storage.addAppVersionsHistory(await deviceInformation.getAppVersion())

/** Starts each service by itself, so that one that fails does not keep the others from running. */
const start =
  (services: { now: Thunk<unknown>[]; afterSplash: Thunk<unknown>[] }): Thunk =>
  (dispatch) => {
    for (const service of services.now) inBackground(() => dispatch(service))
    for (const service of services.afterSplash) getNetworkQueue().enqueue(() => dispatch(service))
  }

/** The work that follows a start and that no screen waits for. */
export const startSessionServices = (): Thunk =>
  start({
    now: [
      requestDeviceToken(),
      initEventTracking(),
      loadAndFetchBlockedUsers(),
      fetchMyTolvaneFriendsIds(),
      nameMeInCrashReports,
      keepAdCampaign,
      noteAppVersion,
    ],
    afterSplash: [askAboutTracking, syncCurrentDeviceSettings(), sendPayPalDeviceData],
  })

/** The same for a later login, which itself renews the push token and the tracking. */
export const startLoginServices = (): Thunk =>
  start({
    now: [loadAndFetchBlockedUsers(), fetchMyTolvaneFriendsIds()],
    afterSplash: [sendPayPalDeviceData],
  })
