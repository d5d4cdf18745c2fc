import * as Expo from 'expo-notifications'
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

const dataOf = (response: Expo.NotificationResponse) => response.notification.request.content.data ?? {}

export const notifications: Notifications = {
  subscription: async () => null,
  async launchTap() {
    const response = Expo.getLastNotificationResponse()
    Expo.clearLastNotificationResponse()
    return response && dataOf(response)
  },
  watchTaps: (onTap) => Expo.addNotificationResponseReceivedListener((response) => onTap(dataOf(response))),
  // On the phone every push comes over the event connection.
  watchPushes() {},
  async schedule({ id, title, body, data, afterMs }) {
    Expo.setNotificationHandler({ handleNotification: async () => SHOWN_IN_FRONT })
    await Expo.setNotificationChannelAsync(CHANNEL, {
      name: 'Tolvane',
      importance: Expo.AndroidImportance.HIGH,
    })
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
