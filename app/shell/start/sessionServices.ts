import { PaypalMagnesModule } from '../../../device/outside/payPalData'
import { FacebookModule } from '../../../device/outside/signIn'
import { deviceInformation } from '../../../device/phone/platform'
import { loadAndFetchBlockedUsers } from '../../account/me/blocking'
import { updateWithAttributes } from '../../account/me/ownRecords'
import { nameMeInCrashReports } from '../../account/session/afterLogin'
import { syncCurrentAppTrackingSettings } from '../../account/session/session'
import { handleDeferredAppLinkFromFacebook } from '../../data/appLevel/appAction'
import { requestDeviceToken, syncCurrentDeviceSettings } from '../../data/appLevel/deviceAction'
import { TopicFetcher } from '../../data/cache/chatFetchers'
import { fetchLatestNotRatedTopic } from '../../deal/chats/itemChat'
import { fetchMyTolvaneFriendsIds } from '../../people/following/following'
import { isInChat, whenUndisturbed } from '../../prompts/undisturbed'
import type { AsyncThunk, Thunk } from '../../store/action'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { isLoggedIn } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { getNetworkQueue } from '../../store/networkQueue'
import { storage } from '../../store/storage/storage'
import { initEventTracking } from '../../store/tracking/trackEventAction'
import { LAZILY, openItemChat } from '../links/destinations'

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

const askForMissingRating: AsyncThunk = async (dispatch, getState) => {
  const topicId = await dispatch(fetchLatestNotRatedTopic())
  // The chat is fetched before the wait: after it, a slow answer might close what the person has opened since.
  const topic = topicId && (await new TopicFetcher().fetchById(topicId, LAZILY))
  if (!topic) return
  const open = () => {
    // It would take the place of the chat that the person has opened.
    if (isInChat(getState())) return
    inBackground(() => dispatch(updateWithAttributes({ lastPushRatingTimestamp: Date.now() })))
    return dispatch(openItemChat(topic._id, 'not_rated_topic', topic.product.id))
  }
  // The services after this one do not wait for a quiet moment.
  inBackground(() => whenUndisturbed(open))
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

/** The work that follows a start and that no screen waits for. With a destination nobody is asked for a rating. */
export const startSessionServices = ({ hasDestination }: { hasDestination: boolean }): Thunk =>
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
    afterSplash: [
      askAboutTracking,
      syncCurrentDeviceSettings(),
      sendPayPalDeviceData,
      ...(hasDestination ? [] : [askForMissingRating]),
    ],
  })

/** The same for a later login, which itself renews the push token and the tracking. */
export const startLoginServices = (): Thunk =>
  start({
    now: [loadAndFetchBlockedUsers(), fetchMyTolvaneFriendsIds()],
    afterSplash: [sendPayPalDeviceData],
  })
