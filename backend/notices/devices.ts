import { FIREBASE_TOKEN_PREFIX, type PushNotification } from '../../contract/wire/channels'
import { broadcast } from '../channels/broadcast'
import type { Services } from '../context'
import { sql } from '../database/sql'
import { sendToPhone } from '../firebase/sendToPhone'
import { BadAnswer, logFailure } from '../log'
import { sendToBrowser } from './browsers'

/** A push on its way to the device that a session has registered. */
export interface DevicePush {
  session: string
  notification: PushNotification
}

/**
 * Sends a push to a phone. Returns why the phone will never get it, if so, and rejects when a later try may succeed.
 */
async function pushToPhone({ settings }: Services, phone: string, id: string, push: PushNotification) {
  const { alert, data } = push
  // A message takes the place of the chat's last one in the phone's tray, but not of the news that a deal has ended.
  const topicId = data.tolvane_notification_type === 'item_chat' ? data.topic_id : undefined
  const tag = topicId ?? data.tolvane_group_topic_id ?? data.tolvane_direct_topic_id ?? id
  return settings.firebase && sendToPhone(settings.firebase, phone, { text: alert, data, tag })
}

/** Sends a push to a session's device, unless the person has logged out in the meantime. */
export async function pushToDevice(
  services: Services,
  id: string,
  { session, notification }: DevicePush,
): Promise<void> {
  const { database } = services
  const [device] = await database.query<{ token: string }>(
    sql`select token from push_device where session_digest = ${session}`,
  )
  if (!device) return
  const { token } = device
  const isPhone = token.startsWith(FIREBASE_TOKEN_PREFIX)
  const refusal = isPhone
    ? await pushToPhone(services, token.slice(FIREBASE_TOKEN_PREFIX.length), id, notification)
    : await sendToBrowser(services, token, notification)
  if (refusal === 'UNREGISTERED') {
    await database.query(sql`delete from push_device where session_digest = ${session} and token = ${token}`)
    // The app may still be open in that browser, and shows the notification itself.
    if (!isPhone) await broadcast(database, { kind: 'notification', sessions: [session], notification })
  } else if (refusal) {
    logFailure('A push to a device', new BadAnswer('The push service', refusal))
  }
}
