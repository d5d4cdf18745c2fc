import { mkdir, rm, writeFile } from 'node:fs/promises'
import { networkInterfaces } from 'node:os'
import { join } from 'node:path'
import { brotliCompressSync } from 'node:zlib'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import * as webPush from 'web-push'
import { openWebhook } from '../testing/outside/webhook'
import { startTestBackend, temporaryFolder } from '../testing/ownBackend/testBackend'
import { answerCall, operation } from './api/answerCall'
import type { Call } from './api/call'
import type { Context } from './context'
import type { Request } from './http/router'
import { announce } from './notices/announcement'
import { sendMail, sendSms } from './notices/outbox'
import { registerDevice, sendPush } from './notices/push'
import { createPerson } from './people/people'
import { openSession } from './people/sessions'
import { notAllowed } from './refusals'
import { digestOf, randomToken } from './secrets'
import { readSettings } from './settings'
import type { Backend } from './startBackend'

// A back end as it runs outside development.

vi.mock('web-push', async (original) => ({ ...(await original()), sendNotification: vi.fn() }))

const SCRIPT = `entry-${'0a'.repeat(16)}.js`
const ANDROID_FINGERPRINTS = Array(32).fill('0F').join(':')

let mailer: Awaited<ReturnType<typeof openWebhook>>
let backend: Backend
let folder: string

beforeAll(async () => {
  folder = await temporaryFolder()
  const webAppFolder = join(folder, 'web')
  await mkdir(webAppFolder)
  await writeFile(join(folder, 'private.txt'), 'not for the web')
  await writeFile(join(webAppFolder, 'index.html'), 'start page')
  await writeFile(join(webAppFolder, SCRIPT), 'script')
  await writeFile(join(webAppFolder, `${SCRIPT}.br`), brotliCompressSync('script'))
  await writeFile(join(webAppFolder, 'empty.txt'), '')
  mailer = await openWebhook()
  const { androidPackage, androidFingerprints } = readSettings({ ANDROID_FINGERPRINTS })
  backend = await startTestBackend({
    host: 'localhost',
    development: false,
    apiKey: 'letters',
    webAppFolder,
    mailWebhookUrl: mailer.url,
    androidPackage,
    androidFingerprints,
  })
})

afterAll(async () => {
  await backend.stop()
  mailer.close()
  await rm(folder, { recursive: true })
})

beforeEach(() => void vi.clearAllMocks())

const get = (path: string, headers = {}) => fetch(backend.url + path, { headers })

async function run(work: (context: Context) => Promise<unknown>) {
  await backend.services.transaction(work).finally(backend.services.backgroundDone)
}

test('the API key is demanded when one is set', async () => {
  const body = JSON.stringify({ name: 'tolvane:getServerTimeInSec' })
  const statusWith = async (key: string) =>
    (await fetch(`${backend.url}api/fn`, { method: 'POST', headers: { 'X-Api-Key': key }, body })).status
  expect([await statusWith('letters'), await statusWith('guessed')]).toEqual([200, 401])
})

test.each([
  [{ DEVELOPMENT: '1' }, 'localhost'],
  [{ DEVELOPMENT: '1', PUBLIC_URL: 'http://localhost:9000' }, 'localhost'],
  [{ DEVELOPMENT: '1', PUBLIC_URL: 'http://192.0.2.7:8080' }, undefined],
  [{ DEVELOPMENT: '1', LISTEN_HOST: '0.0.0.0' }, '0.0.0.0'],
  [{}, undefined],
])('with %j the host to listen on is %s', (variables, host) => {
  expect(readSettings(variables).host).toBe(host)
})

test('"localhost" means both loopback addresses of this machine and no other', async () => {
  const { port } = new URL(backend.url)
  const addresses = Object.values(networkInterfaces()).flatMap((ofInterface) => ofInterface ?? [])
  for (const { address, family, internal } of addresses.filter(({ scopeid }) => !scopeid)) {
    const answers = await fetch(`http://${family === 'IPv6' ? `[${address}]` : address}:${port}/`, {
      signal: AbortSignal.timeout(20_000),
    }).then(
      ({ ok }) => ok,
      () => false,
    )
    expect([address, answers]).toEqual([address, internal && ['127.0.0.1', '::1'].includes(address)])
  }
})

test('an idle connection stays open for longer than the minute in which proxies use it again', async () => {
  const { headers } = await get('')
  expect(Number(/timeout=(\d+)/.exec(headers.get('keep-alive') ?? '')?.[1])).toBeGreaterThan(60)
})

test('Android learns which app may open links to this server', async () => {
  const [{ target }] = await (await get('.well-known/assetlinks.json')).json()
  expect(target).toEqual({
    namespace: 'android_app',
    package_name: 'com.tolvane.app',
    sha256_cert_fingerprints: [ANDROID_FINGERPRINTS],
  })
  expect(() => readSettings({ ANDROID_FINGERPRINTS: '0F' })).toThrow('ANDROID_FINGERPRINTS')
})

test('the web app is served compressed, its hashed files for good, its start page for links', async () => {
  const link = await get('i/red-bike')

  for (const [accepted, encoding] of [
    ['gzip, br', 'br'],
    ['gzip', 'gzip'],
    ['identity', null],
  ]) {
    const script = await get(SCRIPT, { 'Accept-Encoding': String(accepted) })
    expect([script.headers.get('content-encoding'), await script.text()]).toEqual([encoding, 'script'])
    expect(script.headers.get('cache-control')).toContain('immutable')
  }
  expect([await link.text(), link.headers.get('cache-control')]).toEqual(['start page', 'no-cache'])
  expect((await get('', { 'If-None-Match': link.headers.get('etag') })).status).toBe(304)
  expect((await get('empty.txt')).status).toBe(200)
  for (const path of ['missing.js', '..%2Fprivate.txt', 'outbox', 'outbox.json']) {
    expect([path, (await get(path)).status]).toEqual([path, 404])
  }
})

test('a mail goes to its webhook if the call commits; an SMS without a webhook is refused', async () => {
  const mail = { to: 'ada@example.org', subject: 'Hello', text: 'There' }
  await run((context) => sendMail(context, mail))
  await expect(
    run(async (context) => {
      await sendMail(context, { ...mail, subject: 'Undone' })
      await sendSms(context, { to: '447700900123', text: 'There' }, 'news')
    }),
  ).rejects.toThrow('not set up to send text messages')

  expect(mailer.delivered).toEqual([mail])
})

test('pushes are posted to push services and to no other address', async () => {
  const service = 'https://fcm.googleapis.com/fcm/send/1'
  await run(async (context) => {
    const to = (await createPerson(context, { anonymous: false })).priv_user._id
    for (const endpoint of [service, 'http://localhost/', 'https://fcm.googleapis.com.example.org/']) {
      const { auth_response } = await openSession(context, to)
      const token = JSON.stringify({ endpoint, keys: { p256dh: 'key', auth: 'secret' } })
      await registerDevice(context, digestOf(auth_response.access_token), { token, platform: 'android' })
    }
    await sendPush(context, {
      to,
      data: { tolvane_notification_type: 'weekly', tolvane_message_ios: 'News' },
    })
  })

  expect(vi.mocked(webPush.sendNotification).mock.calls.map(([{ endpoint }]) => endpoint)).toEqual([service])
})

test('an announcement reaches everybody who has not switched it off', async () => {
  const endpointOf = (wanted: boolean) => `https://fcm.googleapis.com/fcm/send/${wanted}`
  await run(async (context) => {
    for (const general_tolvane_announcements of [true, false]) {
      const { priv_user } = await createPerson(context, {
        anonymous: false,
        account: { general_tolvane_announcements },
      })
      const { auth_response } = await openSession(context, priv_user._id)
      const endpoint = endpointOf(general_tolvane_announcements)
      const token = JSON.stringify({ endpoint, keys: { p256dh: 'key', auth: 'secret' } })
      await registerDevice(context, digestOf(auth_response.access_token), { token, platform: 'android' })
    }
  })
  await announce(backend.services, 'We have groups now')

  const reached = vi.mocked(webPush.sendNotification).mock.calls.map(([{ endpoint }]) => endpoint)
  expect([true, false].map((wanted) => reached.includes(endpointOf(wanted)))).toEqual([true, false])
})

test.each([
  ['a refusal undoes', notAllowed(), 0],
  ['a refusal that keeps writes keeps', notAllowed().keepingWrites(), 1],
])('%s what the call wrote, and slow work is done once', async (_, refusal, kept) => {
  const [name, slowWork] = [randomToken(), vi.fn(async () => 'done')]
  async function refuse({ records, outside }: Call<'open'>) {
    await records.insert('keyword', { name })
    if ((await outside('slow', slowWork)) === 'done') throw refusal
  }
  const request = { headers: {}, url: new URL(backend.url) } as Request
  const { status } = await answerCall(backend.services, request, '', operation('open', refuse))

  expect(status).toBe(403)
  expect(slowWork).toHaveBeenCalledOnce()
  expect(await backend.services.transaction(({ records }) => records.count('keyword', { name }))).toBe(kept)
})
