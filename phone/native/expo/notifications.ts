import { later } from '../engine'
import { type Notification, setup } from '../machine'
import { changeAppState, outside, permission } from '../person'
import { type ModuleDouble, made } from './objects'

const consent = permission('notifications')

const responseTo = (request: Notification) => ({
  actionIdentifier: 'expo.modules.notifications.actions.DEFAULT',
  notification: { date: Date.now(), request },
})

/** Taps the newest notification, which brings the app to the front. */
export function tapNotification() {
  const request = outside.notifications.pop()
  if (!request) throw new Error('There is no notification')
  changeAppState('active')
  made.ExpoNotificationsEmitter?.emit('onDidReceiveNotificationResponse', responseTo(request))
}

/** Notifications that have come while the app is in front, until it says whether to show them. */
const undecided = new Map<string, Notification>()

function arrive(request: Notification) {
  if (setup.permissions.notifications !== 'granted') return
  if (outside.appState !== 'active') return void outside.notifications.push(request)
  undecided.set(request.identifier, request)
  const { notification } = responseTo(request)
  made.ExpoNotificationsHandlerModule?.emit('onHandleNotification', { id: request.identifier, notification })
}

let tapped = setup.tapped && responseTo(setup.tapped)

export const notifications: Record<string, ModuleDouble> = {
  ExpoBadgeModule: { module: { setBadgeCountAsync: async () => false } },
  ExpoNotificationChannelManager: {
    module: { setNotificationChannelAsync: async (id: string, channel: object) => ({ id, ...channel }) },
  },
  ExpoNotificationsEmitter: {
    module: {
      getLastNotificationResponse: () => tapped,
      clearLastNotificationResponse() {
        tapped = null
      },
    },
  },
  ExpoNotificationPresenter: {
    module: { dismissAllNotificationsAsync: async () => void outside.notifications.splice(0) },
  },
  ExpoNotificationsHandlerModule: {
    module: {
      async handleNotificationAsync(id: string, { shouldShowList }: { shouldShowList: boolean }) {
        const request = undecided.get(id)
        if (request && shouldShowList) outside.notifications.push(request)
      },
    },
  },
  ExpoNotificationScheduler: {
    module: {
      async scheduleNotificationAsync(
        identifier: string,
        content: Notification['content'],
        { timestamp = 0 }: { timestamp?: number },
      ) {
        later(() => arrive({ identifier, content }), timestamp && timestamp - Date.now())
        return identifier
      },
    },
  },
  ExpoNotificationPermissionsModule: {
    module: { getPermissionsAsync: consent.get, requestPermissionsAsync: consent.request },
  },
  NotificationsServerRegistrationModule: { module: { getRegistrationInfoAsync: async () => null } },
  ExpoPushTokenManager: {
    module: {
      async getDevicePushTokenAsync() {
        if (setup.pushToken) return setup.pushToken
        throw Object.assign(new Error('The build has no Firebase project'), { code: 'E_REGISTRATION_FAILED' })
      },
    },
  },
}
