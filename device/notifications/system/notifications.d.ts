export type NotificationData = Record<string, unknown>

export interface PushMessage {
  alert: string
  data: NotificationData
}

export interface LocalNotification {
  id: string
  title?: string
  body: string
  data: NotificationData
  afterMs: number
}

export interface Notifications {
  /**
   * The token under which pushes reach even an app that does not run: a Web Push subscription as JSON text, or that
   * of Firebase with its prefix. Null where they come over the event connection alone.
   */
  subscription(): Promise<string | null>
  /** The data of the tap that started the app. */
  launchTap(): Promise<NotificationData | null>
  watchTaps(onTap: (data: NotificationData) => void): void
  /** Pushes that arrive while the app is in front. */
  watchPushes(onPush: (message: PushMessage) => void): void
  /** Replaces a waiting notification with the same id. */
  schedule(notification: LocalNotification): Promise<void>
  cancel(id: string): Promise<void>
  dismissAll(): Promise<void>
  /** Resolves when the system's question would be allowed and would cover nothing important. */
  momentToAsk(): Promise<void>
}

export const notifications: Notifications
