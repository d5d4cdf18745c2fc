import * as Expo from 'expo-notifications'
import { runAfterInteractions } from '../interactions'
import type { Notifications } from './notifications'

const CHANNEL = 'default'

const dataOf = (response: Expo.NotificationResponse) => response.notification.request.content.data ?? {}

export const notifications: Notifications = {
  subscription: async () => null,
  async launchTap() {
    const response = Expo.getLastNotificationResponse()
    Expo.clearLastNotificationResponse()
    return response && dataOf(response)
  },
  watch({ onTap }) {
    Expo.setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: true,
        shouldShowList: true,
        shouldPlaySound: true,
        shouldSetBadge: false,
      }),
    })
    Expo.addNotificationResponseReceivedListener((response) => onTap(dataOf(response)))
  },
  async schedule({ id, title, body, data, afterMs }) {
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
  momentToAsk: () => runAfterInteractions(),
}
