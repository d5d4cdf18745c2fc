import type { TypedId } from '../../contract/values'
import { textOf } from '../core/answers'
import { deviceState, facility } from '../core/facility'
import { uuid } from '../core/ids'
import { ignore } from '../core/settling'
import { TolvaneApplication } from '../phone/application'
import { AppState } from '../phone/appState'
import { obtainPermission } from '../phone/permissions'
import { platform } from '../phone/platform'
import { consent } from '../phone/system/consent'
import { plainStore } from '../storage/system/storage'
import { pushEvents, pushToken } from './pushToken'
import { type NotificationData, notifications, type PushMessage } from './system/notifications'
import { countUnreadMessage } from './unreadCount'

export type { NotificationData, PushMessage }

const ASKED_KEY = 'tolvane.askedForNotifications'

/** The service worker knows these members too. */
const CHAT_IDS = {
  topic: 'topic_id',
  group_topic: 'tolvane_group_topic_id',
  direct_topic: 'tolvane_direct_topic_id',
}

/** The typed id of the chat that a notification is about. */
export function chatOf(data: NotificationData) {
  const [typedId] = Object.entries(CHAT_IDS).flatMap(([type, member]): TypedId[] =>
    data[member] ? [`${type}/${textOf(data[member])}`] : [],
  )
  return typedId
}

/** Shows a notification that has reached the running app, in the way that fits what the person sees. */
export async function deliver(message: PushMessage) {
  pushEvents.emit('received', message)
  const chat = chatOf(message.data)
  if (AppState.currentState === 'active') {
    if (chat && chat === TolvaneApplication.getActiveChatTypedId()) return
    if (platform.OS === 'ios') return pushEvents.emit('notification', message)
  } else if (chat) {
    await countUnreadMessage().catch(ignore)
  }
  await notifications
    .schedule({ id: uuid(), body: message.alert, data: message.data, afterMs: 0 })
    .catch(ignore)
}

const listen = deviceState(() => notifications.watchPushes(deliver))

const addListener: typeof pushEvents.addListener = (name, handler) => {
  listen()
  return pushEvents.addListener(name, handler)
}

const register = (deviceToken: string) => pushEvents.emit('remoteNotificationsRegistered', { deviceToken })

/** Asks whether notifications are allowed, once for each installation: on Android nothing else does. */
const askOnce = deviceState(async () => {
  if (await plainStore.get(ASKED_KEY)) return
  if ((await consent.check('pushNotification')) === 'PERMISSION_GRANTED') return
  const tokenBefore = await pushToken()
  await notifications.momentToAsk()
  await plainStore.set(ASKED_KEY, 'true')
  await obtainPermission('pushNotification')
  const token = await pushToken()
  if (token !== tokenBefore) register(token)
})

/**
 * The token comes as `EVENT_REMOTE_NOTIFICATIONS_REGISTERED`. It does not wait for the system's question,
 * which may never be answered; when the answer brings a better token, that follows as a further event.
 */
export async function requestDeviceToken() {
  listen()
  register(await pushToken())
  askOnce().catch(ignore)
}

const launch = deviceState(() => ({ isGiven: false }))

export const TolvanePushNotificationModule = facility('TolvanePushNotificationModule', {
  EVENT_REMOTE_NOTIFICATIONS_REGISTERED: 'remoteNotificationsRegistered',
  /** Also "received" for every push and, on iOS, "register" with the token and "notification" for the app's banner. */
  addListener,
  requestDeviceToken,
  /** The data of the tap that started the app, given once. */
  async getInitialNotification() {
    if (launch().isGiven) return null
    launch().isGiven = true
    return notifications.launchTap()
  },
})
