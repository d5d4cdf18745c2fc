import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { exportJWK, generateKeyPair, type JWTPayload, SignJWT, UnsecuredJWT } from 'jose'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SocialProvider } from '../../contract/people/account'
import { ErrorCode } from '../../contract/wire/errors'
import { emailPerson, ownAddress, PASSWORD, press } from '../../testing/accounts'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { stranger } from '../../testing/people'
import type { Backend } from '../startBackend'
import { signStandInToken } from './standInTokens'
import { askProvider } from './tokenChecks'

// A back end as it runs outside development, with one small server in the place of the world around it.

const published = await generateKeyPair('RS256')
const foreign = await generateKeyPair('RS256')

const FACEBOOK_TOKENS: Record<string, object> = {
  good: { is_valid: true, app_id: 'our-app', user_id: '17' },
  ended: { is_valid: false, app_id: 'our-app', user_id: '17' },
  foreign: { is_valid: true, app_id: 'their-app', user_id: '17' },
}

const mails: { text: string }[] = []

const world = createServer(async (request, response) => {
  const { pathname, searchParams } = new URL(request.url ?? '', 'http://world')
  const answer = (value: object) => response.end(JSON.stringify(value))
  if (pathname === '/keys')
    return answer({ keys: [{ ...(await exportJWK(published.publicKey)), kid: 'one' }] })
  if (pathname === '/check' && request.headers.authorization === 'Bearer our-app|our-secret')
    return answer({ data: FACEBOOK_TOKENS[searchParams.get('input_token') ?? ''] })
  if (pathname !== '/mail') return response.writeHead(503).end()
  mails.push((await json(request)) as { text: string })
  return answer({})
})

let backend: Backend
const worldUrl = (path: string) => `http://127.0.0.1:${(world.address() as AddressInfo).port}/${path}`
const client = () => stranger(new URL(backend.url).origin)

beforeAll(async () => {
  await once(world.listen(0, '127.0.0.1'), 'listening')
  backend = await startTestBackend({
    development: false,
    demandVerifiedEmail: true,
    mailWebhookUrl: worldUrl('mail'),
    google: {
      clientIds: ['our-web-app', 'our-app'],
      clientSecret: '',
      issuerUrl: google.iss,
      keysUrl: worldUrl('keys'),
    },
    apple: {
      clientIds: ['our-app'],
      teamId: '',
      keyId: '',
      privateKey: '',
      issuerUrl: apple.iss,
      keysUrl: worldUrl('keys'),
    },
    facebook: {
      appId: 'our-app',
      appSecret: 'our-secret',
      loginUrl: worldUrl('login'),
      graphUrl: worldUrl('graph'),
      tokenCheckUrl: worldUrl('check'),
    },
  })
})

afterAll(async () => {
  await backend.stop()
  world.close()
})

const google = {
  iss: 'https://accounts.google.com',
  aud: 'our-app',
  sub: '17',
  exp: Date.now() / 1000 + 3600,
}
const apple = { ...google, iss: 'https://appleid.apple.com' }

const sign = (claims: JWTPayload, { privateKey } = published) =>
  new SignJWT(claims).setProtectedHeader({ alg: 'RS256', kid: 'one' }).sign(privateKey)

const logIn = (type: SocialProvider, token: string) =>
  client().call('tolvane:login_with_social', {
    type,
    [type === 'apple' ? 'identity_token' : 'access_token']: token,
  })

test.each([
  ['google', google, true, true],
  ['google', google, false, false],
  ['apple', apple, 'true', true],
  ['apple', apple, 'false', false],
] as const)('a token of %s logs in (%#)', async (type, claims, email_verified, isVerified) => {
  const email = ownAddress()
  const { tolvane_user, priv_user } = await logIn(
    type,
    await sign({ ...claims, sub: email, email, email_verified }),
  )
  expect(tolvane_user).toMatchObject({ [`${type}_verified`]: true, email_verified: isVerified })
  expect(priv_user.email).toBe(isVerified ? email : undefined)
})

test('the same id at two providers is two people', async () => {
  const logins = [await logIn('facebook', 'good'), await logIn('google', await sign(google))]
  expect(logins[0]?.tolvane_user.facebook_verified).toBe(true)
  expect(logins[0]?.priv_user._id).not.toBe(logins[1]?.priv_user._id)
})

const standIn = { name: 'Robin', email: '', isEmailVerified: false }

test.each<[string, SocialProvider, () => string | Promise<string>]>([
  ['for another app', 'google', () => sign({ ...google, aud: 'their-app' })],
  ['of another issuer', 'apple', () => sign(google)],
  ['that has ended', 'google', () => sign({ ...google, exp: 1 })],
  ['that never ends', 'google', () => sign({ ...google, exp: undefined })],
  ['about nobody', 'google', () => sign({ ...google, sub: undefined })],
  ['signed with another key', 'google', () => sign(google, foreign)],
  ['without a signature', 'google', () => new UnsecuredJWT(google).encode()],
  ['that is empty', 'apple', () => ''],
  ['of the stand-in', 'google', () => signStandInToken(backend.services.database, 'google', standIn)],
  ['that has ended', 'facebook', () => 'ended'],
  ['for another app', 'facebook', () => 'foreign'],
  ['that is unknown', 'facebook', () => 'unknown'],
])('a token %s is refused for %s', async (_, type, token) => {
  await expect(logIn(type, await token())).rejects.toMatchObject({ code: ErrorCode.WrongCredentials })
})

test('a provider that is not set up or not reachable does not look like a wrong token', async () => {
  const { settings } = backend.services
  const isDown = settings.google && { ...settings.google, keysUrl: worldUrl('down') }
  const token = await sign(google)
  await expect(askProvider({ ...settings, google: undefined }, 'google', token)).rejects.toThrow('not set up')
  await expect(askProvider({ ...settings, google: isDown }, 'google', token)).rejects.toThrow('200 OK')
})

test('the e-mail gate, where it is switched on, opens with the mailed link', async () => {
  const person = await emailPerson(ownAddress(), client())
  expect(person.login.priv_user.should_blocked_for_not_email_verified).toBe(true)
  await expect.poll(() => mails).toHaveLength(1)
  await press(String(mails[0]?.text.match(/http\S+/)), { proof: PASSWORD })
  expect((await person.call('tolvane:get_myself')).priv_user.should_blocked_for_not_email_verified).toBe(
    false,
  )
})
