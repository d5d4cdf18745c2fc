import * as webPush from 'web-push'
import { z } from 'zod'
import type { PushNotification } from '../../contract/wire/channels'
import type { Services } from '../context'
import { BadAnswer } from '../log'
import { keptSecret } from '../secrets'

/** A device names the address that the server will post to, so only the browsers' own services count. */
const PUSH_SERVICE =
  /^https:\/\/([a-z0-9-]+\.)*(fcm\.googleapis\.com|push\.services\.mozilla\.com|push\.apple\.com|notify\.windows\.com)\//

const PUSH_TIMEOUT_MS = 15_000
const SUBSCRIPTION_GONE = [404, 410]
const TOO_MANY_REQUESTS = 429

const subscription = z.object({
  endpoint: z.string(),
  keys: z.object({ p256dh: z.string(), auth: z.string() }),
})

export function subscriptionOf(token: string) {
  try {
    return subscription.parse(JSON.parse(token))
  } catch {
    return undefined
  }
}

export function isReachableBrowser(token: string): boolean {
  const target = subscriptionOf(token)
  return !!target && PUSH_SERVICE.test(target.endpoint)
}

export async function pushKeys({ settings, database }: Services): Promise<webPush.VapidKeys> {
  const { pushPublicKey: publicKey, pushPrivateKey: privateKey } = settings
  if (publicKey && privateKey) return { publicKey, privateKey }
  return JSON.parse(
    await keptSecret(database, 'push keys', () => JSON.stringify(webPush.generateVAPIDKeys())),
  )
}

/**
 * Sends a push to a browser. Returns why the browser will never get it, if so, and rejects when a later try may
 * succeed.
 */
export async function sendToBrowser(
  services: Services,
  token: string,
  notification: PushNotification,
): Promise<'UNREGISTERED' | number | undefined> {
  const target = subscriptionOf(token)
  if (!target || !isReachableBrowser(token)) return 'UNREGISTERED'
  const subject = `https://${new URL(services.settings.publicUrl).host}`
  const vapidDetails = { subject, ...(await pushKeys(services)) }
  try {
    await webPush.sendNotification(target, JSON.stringify(notification), {
      vapidDetails,
      timeout: PUSH_TIMEOUT_MS,
    })
    return undefined
  } catch (error) {
    if (!(error instanceof webPush.WebPushError)) throw error
    const { statusCode } = error
    if (SUBSCRIPTION_GONE.includes(statusCode)) return 'UNREGISTERED'
    // The error itself holds the subscription's address.
    if (statusCode >= 500 || statusCode === TOO_MANY_REQUESTS)
      throw new BadAnswer('The push service', statusCode)
    return statusCode
  }
}
