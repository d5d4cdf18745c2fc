import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import * as webPush from 'web-push'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { anonymousPerson } from '../../testing/people'
import { sql } from '../database/sql'
import type { Backend } from '../startBackend'
import { deliverLetters } from './delivery'
import { sendPush } from './push'

// Only the browsers' own services are posted to, and none can be reached from here.
vi.mock('web-push', async (importActual) => ({
  ...(await importActual<typeof webPush>()),
  sendNotification: vi.fn(),
}))
const service = vi.mocked(webPush.sendNotification)
const taken = { statusCode: 201, body: '', headers: {} }

let backend: Backend
beforeAll(async () => {
  backend = await startTestBackend({ development: false })
})
afterAll(() => backend.stop())

test.each([
  [503, { tries: 2, devices: 1, frames: 0 }],
  [429, { tries: 2, devices: 1, frames: 0 }],
  [413, { tries: 1, devices: 1, frames: 0 }],
  [410, { tries: 1, devices: 0, frames: 1 }],
])('after one answer of %i a push to a browser has %o', async (status, { tries, devices, frames }) => {
  const person = await anonymousPerson(backend.url.slice(0, -1))
  const endpoint = `https://fcm.googleapis.com/fcm/send/${randomUUID()}`
  const token = JSON.stringify({ endpoint, keys: { p256dh: 'key', auth: 'secret' } })
  await person.post('client', { operation: 'register_device', token, platform: 'android' })
  const listener = await person.subscribe()
  const push = () =>
    backend.services.transaction((context) =>
      sendPush(context, {
        to: person.id,
        data: { tolvane_notification_type: 'item_chat', tolvane_message_ios: 'Is it still there?' },
      }),
    )
  const settled = () =>
    expect
      .poll(async () => {
        await deliverLetters(backend.services)
        return backend.services.database.query(sql`select from letter`)
      })
      .toEqual([])

  service.mockReset().mockResolvedValue(taken)
  service.mockRejectedValueOnce(new webPush.WebPushError('No', status, {}, '', endpoint))
  await push()
  await settled()
  expect(service.mock.calls.map(([target]) => target.endpoint)).toEqual(Array(tries).fill(endpoint))
  await expect.poll(() => listener.notifications.length).toBe(frames)
  expect(await push()).toHaveLength(devices)
  await settled()
  await listener.close()
})
