import { SignJWT } from 'jose'
import { z } from 'zod'
import { BadAnswer } from '../log'
import type { FirebaseSettings } from './serviceAccount'

const TIMEOUT_MS = 10_000
const SCOPE = 'https://www.googleapis.com/auth/firebase.messaging'

/** Errors that another try would not change. */
const FINAL_ERRORS = ['UNREGISTERED', 'SENDER_ID_MISMATCH', 'INVALID_ARGUMENT'] as const
type FinalError = (typeof FINAL_ERRORS)[number]

export interface PhoneMessage {
  text: string
  data: Record<string, unknown>
  /** A push takes the place of an earlier one with the same tag in the phone's tray. */
  tag: string
}

const accessToken = z.object({ access_token: z.string(), expires_in: z.number() })

const failure = z.object({
  error: z.object({ details: z.array(z.object({ errorCode: z.string().optional() })).default([]) }),
})

const kept = new WeakMap<FirebaseSettings, { token: Promise<string>; endsAt: number }>()

async function askForToken({ account, keyId, key, tokenUrl }: FirebaseSettings) {
  const assertion = await new SignJWT({ scope: SCOPE })
    .setProtectedHeader({ alg: 'RS256', kid: keyId })
    .setIssuer(account)
    .setAudience(tokenUrl)
    .setIssuedAt()
    .setExpirationTime('5 minutes')
    .sign(key)
  const response = await fetch(tokenUrl, {
    method: 'POST',
    body: new URLSearchParams({ grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer', assertion }),
    signal: AbortSignal.timeout(TIMEOUT_MS),
  })
  if (!response.ok) throw new BadAnswer('Firebase, asked for an access token,', response.status)
  return accessToken.parse(await response.json())
}

/** The access token: one for all who ask, until a minute before it ends. */
function tokenFor(settings: FirebaseSettings): Promise<string> {
  const known = kept.get(settings)
  if (known && known.endsAt > Date.now()) return known.token
  const asked = {
    endsAt: Number.POSITIVE_INFINITY,
    token: askForToken(settings).then(({ access_token, expires_in }) => {
      asked.endsAt = Date.now() + (expires_in - 60) * 1000
      return access_token
    }),
  }
  kept.set(settings, asked)
  asked.token.catch(() => kept.delete(settings))
  return asked.token
}

/**
 * Sends a push to a phone. Returns why the phone will never get it, if so, and rejects when a later try may succeed.
 */
export async function sendToPhone(
  settings: FirebaseSettings,
  phone: string,
  { text, data, tag }: PhoneMessage,
): Promise<FinalError | undefined> {
  const signal = AbortSignal.timeout(TIMEOUT_MS)
  const response = await fetch(`${settings.apiUrl}/v1/projects/${settings.projectId}/messages:send`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${await tokenFor(settings)}`, 'Content-Type': 'application/json' },
    body: JSON.stringify({
      message: {
        token: phone,
        notification: { body: text },
        data: Object.fromEntries(Object.entries(data).map(([name, value]) => [name, String(value)])),
        android: { priority: 'HIGH', notification: { tag } },
      },
    }),
    signal,
  })
  if (response.ok) return undefined
  if (response.status === 401) kept.delete(settings)
  const { data: answer } = failure.safeParse(await response.json().catch(() => undefined))
  const codes = answer?.error.details.map(({ errorCode }) => errorCode) ?? []
  const final = FINAL_ERRORS.find((code) => codes.includes(code))
  if (final) return final
  throw new BadAnswer('Firebase', response.status)
}
