import { appAction } from '../../data/appLevel/appAction'
import type { Thunk } from '../../store/action'
import { eventBus } from '../../store/eventBus'
import { ACTION_SPLASH_SCREEN_DISMISS } from '../../store/eventNames'
import { getNetworkQueue } from '../../store/networkQueue'
import { bypassCheckingTagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { loadPages } from '../laterPages'
import { stopAll, type Watcher } from './watcher'

const STUCK_AFTER_MS = 15_000

const reportStuckLaunch: Thunk = (dispatch, getState) => {
  const { app, geolocation, permission, privUser } = getState()
  dispatch(
    bypassCheckingTagEvent(TRACKING_EVENTS.EVENT_STUCK_WHEN_LAUNCHING, {
      reason: 'unknown',
      launchAppLog: JSON.stringify(app.launchAppLog),
      launchAppLogWithTime: JSON.stringify(app.launchAppLogWithTime),
      numberOfAppSessions: app.numberOfAppSessions,
      lastKnownGeolocation: geolocation.lastKnownGeolocation,
      lastKnownGeolocationType: geolocation.type,
      getLocationErrors: JSON.stringify(geolocation.getLocationErrors),
      locationPermission: permission.location,
      loggedIn: privUser.loggedIn,
    }),
  )
}

/** Releases the work that waits for the splash to close, and reports a splash that does not. */
export const watchSplashEnd: Watcher = ({ dispatch }) => {
  const watchdog = setTimeout(() => dispatch(reportStuckLaunch), STUCK_AFTER_MS)
  const queue = getNetworkQueue()
  let isOver = false
  return stopAll(
    eventBus.addListener(ACTION_SPLASH_SCREEN_DISMISS, () => {
      clearTimeout(watchdog)
      dispatch(appAction.onSplashScreenDismissed())
      // The pages come first on a slow line: the next tap needs them.
      const drain = () => isOver || queue.drain()
      loadPages().then(drain, drain)
    }),
    () => clearTimeout(watchdog),
    () => {
      isOver = true
      queue.dropCurrentInstance()
    },
  )
}
