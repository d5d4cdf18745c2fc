import { FIREBASE_TOKEN_PREFIX, type PushNotification } from '../../contract/wire/channels'
import type { Services } from '../context'
import { sql } from '../database/sql'
import { sendToPhone } from '../firebase/sendToPhone'
import { logFailure } from '../log'

/** A push on its way to the phone that a session has registered. */
export interface PhonePush {
  session: string
  notification: PushNotification
}

/** Whoever has logged out in the meantime gets none. */
export async function pushToPhone(
  { database, settings }: Services,
  id: string,
  { session, notification: { alert, data } }: PhonePush,
) {
  const [device] = await database.query<{ token: string }>(
    sql`select token from push_device where session_digest = ${session}`,
  )
  if (!settings.firebase || !device?.token.startsWith(FIREBASE_TOKEN_PREFIX)) return
  const refusal = await sendToPhone(settings.firebase, device.token.slice(FIREBASE_TOKEN_PREFIX.length), {
    text: alert,
    data,
    tag: data.topic_id ?? data.tolvane_group_topic_id ?? data.tolvane_direct_topic_id ?? id,
  })
  if (refusal === 'UNREGISTERED') {
    await database.query(
      sql`delete from push_device where session_digest = ${session} and token = ${device.token}`,
    )
  } else if (refusal) {
    logFailure('A push to a phone', new Error(`Firebase answered ${refusal}`))
  }
}
