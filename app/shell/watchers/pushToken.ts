import { TolvanePushNotificationModule as push } from '../../../device/notifications/push'
import { backendClient } from '../../data/road/backendClient'
import { pubsub } from '../../data/road/pubsub'
import { runRequestWithRetryAndAlert } from '../../data/road/requestRoad'
import { inBackground } from '../../store/inBackground'
import { stopAll, type Watcher } from './watcher'

/** Tells the back end where this device takes its notifications. Each platform has its own event. */
export const watchPushToken: Watcher = ({ dispatch }) => {
  /** The token that the back end lacks. It is sent again, or no notification would come until the next start. */
  let untold: string | undefined

  function register(token: string) {
    untold = token
    inBackground(async () => {
      const tell = () => backendClient.registerDevice(token)
      await dispatch(runRequestWithRetryAndAlert(tell, { suppressErrorAlert: true }))
      if (untold === token) untold = undefined
    })
  }

  return stopAll(
    push.addListener(push.EVENT_REMOTE_NOTIFICATIONS_REGISTERED, ({ deviceToken }) => register(deviceToken)),
    push.addListener('register', register),
    pubsub.addReconnectListener(() => untold && register(untold)),
  )
}
