import { ignore, once } from '../../../device/core/settling'
import { type NotificationData, TolvanePushNotificationModule } from '../../../device/notifications/push'
import { KeyUnreadMessageCount, TolvaneKeyValueStoreModule } from '../../../device/notifications/unreadCount'
import { TolvaneApplication } from '../../../device/phone/application'
import { platform } from '../../../device/phone/platform'
import { afterNextFrame } from '../../../device/screen/interactions'
import { watchParkedActions } from '../../account/gates/authGate'
import { appAction } from '../../data/appLevel/appAction'
import { fetchCachedLocation, initializeDetailedLocationCache } from '../../data/appLevel/geolocationAction'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { backendClient } from '../../data/road/backendClient'
import { watchPresses } from '../../data/road/telling'
import { getCurrentRoute } from '../../navigation/navigation'
import { incrementNumberOfAppSessions, loadMessageSentCount } from '../../prompts/rateCounters'
import type { AsyncThunk } from '../../store/action'
import { permissionAction } from '../../store/appLevel/permissionAction'
import type { AppStore } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN } from '../../store/eventNames'
import { storage } from '../../store/storage/storage'
import { crashReporter } from '../../store/tracking/crashReporter'
import { loadPages } from '../laterPages'
import { watchAccountState } from '../watchers/accountState'
import { watchBackButton } from '../watchers/backButton'
import { watchBoosts } from '../watchers/boosts'
import { watchCachedLikes } from '../watchers/cachedLikes'
import { watchChats } from '../watchers/chats'
import { watchConnectivity } from '../watchers/connectivity'
import { watchFacebookAppEvents } from '../watchers/facebookAppEvents'
import { watchForeground } from '../watchers/foreground'
import { watchFriends } from '../watchers/friends'
import { watchGroups } from '../watchers/groups'
import { watchHomeLandings } from '../watchers/homeLandings'
import { watchLinksAndTaps } from '../watchers/linksAndTaps'
import { watchLocationRequests } from '../watchers/locationRequests'
import { watchLongAbsence } from '../watchers/longAbsence'
import { watchOrientation } from '../watchers/orientation'
import { watchOwnChannel } from '../watchers/ownChannel'
import { watchPushToken } from '../watchers/pushToken'
import { watchRateMoment } from '../watchers/rateMoment'
import { watchSession } from '../watchers/session'
import { watchSplashEnd } from '../watchers/splashEnd'
import { watchViewHistory } from '../watchers/viewHistory'
import type { Stop, Watcher } from '../watchers/watcher'
import { chooseFirstScreen } from './firstScreen'
import { logLaunch, reportingFailure } from './launchLog'
import { reachBackEnd } from './reachBackEnd'
import { SplashController } from './SplashController'
import { startSessionServices } from './sessionServices'

/** Watchers run from the moment there is a session. */
const WATCHERS: Watcher[] = [
  watchAccountState,
  watchBackButton,
  watchBoosts,
  watchCachedLikes,
  watchChats,
  watchGroups,
  watchFacebookAppEvents,
  watchForeground,
  watchFriends,
  watchHomeLandings,
  watchLongAbsence,
  watchOrientation,
  watchOwnChannel,
  watchParkedActions,
  watchPresses,
  watchPushToken,
  watchRateMoment,
  watchSession,
  watchViewHistory,
]

/** The records are only a copy of the back end's: a store that will not open is thrown away, then done without. */
async function openLocalDatabase(): Promise<void> {
  const report = (failure: unknown) =>
    crashReporter.captureExceptionWithLineTag(failure, 'TolvaneAppAll#_initializeRealm error')
  try {
    await LocalDatabase.init()
  } catch (failure) {
    report(failure)
    try {
      await TolvaneApplication.deleteDefaultRealm()
      await LocalDatabase.init()
    } catch (secondFailure) {
      report(secondFailure)
      await LocalDatabase.continueInMemory()
    }
  }
}

/** A step that fails is reported and answers nothing; what it should have read keeps its initial value. */
const attempt = <Result>(name: string, step: () => Result | Promise<Result>) =>
  reportingFailure(`TolvaneAppAll#${name} error`, step)

/** Reads side by side what the first requests need of the device. */
const readDevice: AsyncThunk = async (dispatch) => {
  const steps: Record<string, () => unknown> = {
    launchApp: () => dispatch(appAction.launchApp()),
    launchCount: () => dispatch(incrementNumberOfAppSessions()),
    messageCount: () => dispatch(loadMessageSentCount()),
    configureClient: () => backendClient.configure(),
    filters: storage.setFilterDefaultValues,
    cachedLocation: () => dispatch(fetchCachedLocation()),
    cachedAddresses: () => dispatch(initializeDetailedLocationCache()),
    keptLink: () => platform.OS === 'ios' && storage.resetLastOpenUriBeforeLogin(),
  }
  await Promise.all(Object.entries(steps).map(([name, step]) => attempt(name, step)))
}

/** Notes the notification that is tapped during the start. The answered function stops that and returns it. */
function catchTap(): () => Promise<NotificationData | null> {
  let tapped: NotificationData | null = null
  const launchTap = TolvanePushNotificationModule.getInitialNotification().catch(ignore)
  const taps = TolvaneApplication.addListener(TolvaneApplication.EVENT_CLICKED_NOTIFICATION, (data) => {
    tapped = data
  })
  return async () => {
    taps.remove()
    return (await launchTap) ?? tapped
  }
}

/** Takes the app from its first moment to its first screen. What it sets going runs until `end` is aborted. */
export async function startUp(store: AppStore, end?: AbortSignal): Promise<void> {
  const { dispatch, getState } = store
  dispatch(appAction.resetStoreToDefaultState())
  const ended = new Promise((resolve) => end?.addEventListener('abort', resolve))
  const untilEnd = (stop: Stop) => void ended.then(stop)
  const splash = new SplashController(store)
  const takeTap = catchTap()
  untilEnd(splash.stop)
  untilEnd(watchSplashEnd(store))
  logLaunch('TolvaneAppAll#startUp')

  // These reads take as long as a round trip, and no request needs them.
  const slowReads = Promise.all([
    attempt('unreadCount', () => TolvaneKeyValueStoreModule.getNonnegativeInt(KeyUnreadMessageCount)),
    attempt('openLocalDatabase', openLocalDatabase),
    attempt('permissions', () => dispatch(permissionAction.checkAllPermissions())),
  ])
  await dispatch(readDevice)
  logLaunch('TolvaneAppAll#readDevice#resolve')
  untilEnd(watchConnectivity(store))

  await dispatch(reachBackEnd())
  const [unreadCount] = await slowReads
  for (const watch of WATCHERS) untilEnd(watch(store))
  untilEnd(watchLocationRequests(store, splash.onLocationReceive))
  untilEnd(watchLinksAndTaps(store, () => splash.dismiss()))

  const choose = async () => dispatch(chooseFirstScreen({ tapped: await takeTap(), unreadCount }))
  const firstScreen = (await attempt('afterProfileReturned', choose)) ?? 'feed'
  logLaunch(`TolvaneAppAll#chooseFirstScreen#${firstScreen}`)
  if (firstScreen !== 'feed') await loadPages().catch(ignore)
  dispatch(appAction.resolveInitialSceneName(getCurrentRoute(getState()).routeName))

  await afterNextFrame()
  const hasDestination = firstScreen !== 'feed'
  splash.begin({ hasDestination })
  if (firstScreen === 'createProfile') {
    untilEnd(
      eventBus.addListener(
        ACTION_USER_LOGIN,
        once(() => splash.replay()),
      ).remove,
    )
  }
  dispatch(startSessionServices())
}
