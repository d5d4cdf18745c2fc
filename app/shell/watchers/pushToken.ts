import { TolvanePushNotificationModule as push } from '../../../device/notifications/push'
import { backendClient } from '../../data/road/backendClient'
import { inBackground } from '../../store/inBackground'
import { stopAll, type Watcher } from './watcher'

const register = (token: string) => inBackground(() => backendClient.registerDevice(token))

/** Tells the back end where this device takes its notifications. Each platform has its own event. */
export const watchPushToken: Watcher = () =>
  stopAll(
    push.addListener(push.EVENT_REMOTE_NOTIFICATIONS_REGISTERED, ({ deviceToken }) => register(deviceToken)),
    push.addListener('register', register),
  )
