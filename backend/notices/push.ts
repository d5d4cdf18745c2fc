import * as webPush from 'web-push'
import { z } from 'zod'
import { EVENTS_TOKEN_PREFIX, type NotificationData, type PushNotification } from '../../contract/channels'
import type { NotificationSwitch } from '../../contract/peopleRecords'
import { typeless } from '../../contract/values'
import { broadcast } from '../channels/broadcast'
import type { Context, Services } from '../context'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { isBlockBetween } from '../people/people'
import { keptSecret } from '../secrets'
import { writeToOutbox } from './outbox'

/** A device names the address that the server will post to, so only the browsers' own services count. */
const PUSH_SERVICE =
  /^https:\/\/([a-z0-9-]+\.)*(fcm\.googleapis\.com|push\.services\.mozilla\.com|push\.apple\.com|notify\.windows\.com)\//

const PUSH_TIMEOUT_MS = 15_000
const SUBSCRIPTION_GONE = [404, 410]

const subscription = z.object({
  endpoint: z.string(),
  keys: z.object({ p256dh: z.string(), auth: z.string() }),
})

function subscriptionOf(token: string) {
  try {
    return subscription.parse(JSON.parse(token))
  } catch {
    return undefined
  }
}

export const deviceToken = z
  .string()
  .max(4000)
  .refine(
    (token) => token.startsWith(EVENTS_TOKEN_PREFIX) || subscriptionOf(token),
    'Expected a device token',
  )

/** A browser's subscription serves whoever logged in there last. */
export async function registerDevice(
  { query }: Queries,
  session: string,
  device: { token: string; platform: string },
) {
  const { token, platform } = device
  if (subscriptionOf(token)) await query(sql`delete from push_device where token = ${token}`)
  await query(sql`
    insert into push_device values (${session}, ${token}, ${platform})
    on conflict (session_digest) do update set token = excluded.token, platform = excluded.platform`)
}

export async function unregisterDevice({ query }: Queries, session: string) {
  await query(sql`delete from push_device where session_digest = ${session}`)
}

export async function pushKeys({ settings, database }: Services): Promise<webPush.VapidKeys> {
  const { pushPublicKey: publicKey, pushPrivateKey: privateKey } = settings
  if (publicKey && privateKey) return { publicKey, privateKey }
  return JSON.parse(
    await keptSecret(database, 'push keys', () => JSON.stringify(webPush.generateVAPIDKeys())),
  )
}

export interface Push {
  to: string
  /** Whose doing it tells of: nobody is told of their own, or across a block. */
  from?: string
  /** The receiver's switch that turns it off. */
  unless?: NotificationSwitch
  data: NotificationData
}

/** To every registered device of an active person, once the call commits. */
export async function sendPush(context: Context, { to, from, unless, data }: Push): Promise<void> {
  const { records, query, settings } = context
  const account = await records.get('priv_user', to)
  if (account?.active_state !== 'active') return
  const switches = { ...account, ...(account.is_anonymous && (await records.get('a_user', to))) }
  if (unless && switches[unless] === false) return
  if (
    from &&
    (typeless(from) === account._id || (await isBlockBetween(context, typeless(from), account._id)))
  )
    return

  const notification = { alert: data.tolvane_message_ios, data }
  if (settings.development) {
    const subject = data.tolvane_notification_type
    await writeToOutbox(context, { kind: 'push', receiver: account._id, subject, text: notification.alert })
  }
  const devices = await query<{ session: string; token: string }>(sql`
    select digest as session, token from push_device join session on digest = session_digest
    where person_id = ${account._id}`)
  for (const { session, token } of devices) {
    // In development nothing leaves the machine.
    const target = settings.development ? undefined : subscriptionOf(token)
    if (target && PUSH_SERVICE.test(target.endpoint)) {
      context.afterCommit((services) => postToPushService(services, session, target, notification))
    } else {
      await sendAsFrame(context, session, notification)
    }
  }
}

const sendAsFrame = (queries: Queries, session: string, notification: PushNotification) =>
  broadcast(queries, { kind: 'notification', sessions: [session], notification })

async function postToPushService(
  services: Services,
  session: string,
  target: webPush.PushSubscription,
  notification: PushNotification,
) {
  try {
    const subject = `https://${new URL(services.settings.publicUrl).host}`
    await webPush.sendNotification(target, JSON.stringify(notification), {
      vapidDetails: { subject, ...(await pushKeys(services)) },
      timeout: PUSH_TIMEOUT_MS,
    })
  } catch (error) {
    await services.transaction((context) => sendAsFrame(context, session, notification))
    if (!(error instanceof webPush.WebPushError && SUBSCRIPTION_GONE.includes(error.statusCode))) throw error
    await unregisterDevice(services.database, session)
  }
}
