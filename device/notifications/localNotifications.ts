import { facility } from '../core/facility'
import { ignore } from '../core/settling'
import { type LocalNotification, notifications } from './system/notifications'

/** A tap on one arrives like the tap on a push. */
export const LocalNotifications = facility('LocalNotifications', {
  schedule: (notification: LocalNotification) => notifications.schedule(notification).catch(ignore),
  cancel: (id: string) => notifications.cancel(id).catch(ignore),
})
