import * as Expo from 'expo-notifications'
import { FIREBASE_TOKEN_PREFIX } from '../../../contract/wire/channels'
import { whenSplashIsGone } from '../../overlays/splashState'
import { runAfterInteractions } from '../../screen/interactions'
import type { Notifications } from './notifications'

const CHANNEL = 'default'

const SHOWN_IN_FRONT = {
  shouldShowBanner: true,
  shouldShowList: true,
  shouldPlaySound: true,
  shouldSetBadge: false,
}

/** The app decides itself what it shows of a push that arrives while it is in front. */
const LEFT_TO_THE_APP = {
  shouldShowBanner: false,
  shouldShowList: false,
  shouldPlaySound: false,
  shouldSetBadge: false,
}

const isPush = ({ request: { trigger } }: Expo.Notification) =>
  !!trigger && 'type' in trigger && trigger.type === 'push'

const openChannel = () =>
  Expo.setNotificationChannelAsync(CHANNEL, { name: 'Tolvane', importance: Expo.AndroidImportance.HIGH })

const dataOf = (response: Expo.NotificationResponse) => response.notification.request.content.data ?? {}

export const notifications: Notifications = {
  /** Rejects in a build without a Firebase project. */
  async subscription() {
    const { data } = await Expo.getDevicePushTokenAsync()
    // Pushes to a stopped app would come through a nameless channel if this one did not exist.
    await openChannel()
    return FIREBASE_TOKEN_PREFIX + data
  },
  async launchTap() {
    const response = Expo.getLastNotificationResponse()
    Expo.clearLastNotificationResponse()
    return response && dataOf(response)
  },
  watchTaps: (onTap) => Expo.addNotificationResponseReceivedListener((response) => onTap(dataOf(response))),
  watchPushes: (onPush) =>
    Expo.addNotificationReceivedListener((notification) => {
      const { body, data } = notification.request.content
      if (isPush(notification)) onPush({ alert: body ?? '', data: data ?? {} })
    }),
  async schedule({ id, title, body, data, afterMs }) {
    Expo.setNotificationHandler({
      handleNotification: async (notification) => (isPush(notification) ? LEFT_TO_THE_APP : SHOWN_IN_FRONT),
    })
    await openChannel()
    await Expo.scheduleNotificationAsync({
      identifier: id,
      content: { title, body, data },
      trigger:
        afterMs > 0
          ? { type: Expo.SchedulableTriggerInputTypes.DATE, date: Date.now() + afterMs, channelId: CHANNEL }
          : { channelId: CHANNEL },
    })
  },
  cancel: (id) => Expo.cancelScheduledNotificationAsync(id),
  dismissAll: () => Expo.dismissAllNotificationsAsync(),
  momentToAsk: () => whenSplashIsGone().then(() => runAfterInteractions()),
}
