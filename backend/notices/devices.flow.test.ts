import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { FIREBASE_TOKEN_PREFIX, type NotificationData } from '../../contract/wire/channels'
import { openFirebase } from '../../testing/outside/firebase'
import { startTestBackend, temporaryFolder } from '../../testing/ownBackend/testBackend'
import { anonymousPerson, type Person } from '../../testing/people'
import { sql } from '../database/sql'
import type { Backend } from '../startBackend'
import { deliverLetters } from './delivery'
import { sendPush } from './push'

let folder: string
let firebase: Awaited<ReturnType<typeof openFirebase>>
let backend: Backend

beforeAll(async () => {
  folder = await temporaryFolder()
  firebase = await openFirebase(folder)
  backend = await startTestBackend({ firebase: firebase.settings })
})

afterAll(async () => {
  await backend.stop()
  firebase.close()
  await rm(folder, { recursive: true })
})

const register = (person: Person, phone: string) =>
  person.post('client', {
    operation: 'register_device',
    token: FIREBASE_TOKEN_PREFIX + phone,
    platform: 'android',
  })

async function personWithPhone(phone = randomUUID()) {
  const person = await anonymousPerson(backend.url.slice(0, -1))
  await register(person, phone)
  return { person, phone }
}

/** Returns the devices to which it goes. */
const push = (to: Person, text: string, more: Partial<NotificationData> = {}) =>
  backend.services.transaction((context) =>
    sendPush(context, {
      to: to.id,
      data: { tolvane_notification_type: 'item_chat', tolvane_message_ios: text, ...more },
    }),
  )

const received = (phone: string) =>
  firebase.delivered.flatMap(({ token, notification }) => (token === phone ? [notification.body] : []))

/** Resolves when the back end is done with the one push that has this text. */
const settled = (text: string) =>
  expect
    .poll(async () => {
      await deliverLetters(backend.services)
      return backend.services.database.query(
        sql`select from letter where content->'notification'->>'alert' = ${text}`,
      )
    })
    .toEqual([])

const comeDue = (text: string) =>
  backend.services.database.query(
    sql`update letter set due_at = now() where content->'notification'->>'alert' = ${text}`,
  )

test('a phone whose app is stopped gets a push for its tray, with the data that a tap needs', async () => {
  const { person, phone } = await personWithPhone()
  await push(person, 'Is it still there?', { topic_id: 'chat', tolvane_tolvane_user_is_anonymous: false })

  await expect
    .poll(() => firebase.delivered.find(({ token }) => token === phone))
    .toEqual({
      token: phone,
      notification: { body: 'Is it still there?' },
      data: {
        tolvane_notification_type: 'item_chat',
        tolvane_message_ios: 'Is it still there?',
        tolvane_tolvane_user_is_anonymous: 'false',
        topic_id: 'chat',
      },
      android: { priority: 'HIGH', notification: { tag: 'chat' } },
    })

  // The next message takes the last one's place, and must leave this one.
  await push(person, 'Your deal has ended', { topic_id: 'chat', tolvane_notification_type: 'offer' })
  await expect
    .poll(() => firebase.delivered.find(({ notification }) => notification.body === 'Your deal has ended'))
    .toMatchObject({ android: { notification: { tag: expect.not.stringMatching('chat') } } })
})

test.each([
  [{ status: 429 }, { arrives: 1, devices: 1 }],
  [
    { status: 503, errorCode: 'UNAVAILABLE' },
    { arrives: 1, devices: 1 },
  ],
  [
    { status: 404, errorCode: 'UNREGISTERED' },
    { arrives: 0, devices: 0 },
  ],
  [
    { status: 403, errorCode: 'SENDER_ID_MISMATCH' },
    { arrives: 0, devices: 1 },
  ],
])('after %o a push has %o', async (refusal, { arrives, devices }) => {
  const { person, phone } = await personWithPhone()
  firebase.refusals.set(phone, [refusal])
  await push(person, `To ${phone}`)
  await settled(`To ${phone}`)

  expect(received(phone)).toHaveLength(arrives)
  expect(await push(person, 'Another')).toHaveLength(devices)
})

test('one access token serves many pushes, and another follows when it is refused', async () => {
  const { person, phone } = await personWithPhone()
  await push(person, 'One')
  await expect.poll(() => received(phone)).toEqual(['One'])
  const given = firebase.tokensGiven()
  await push(person, 'Two')
  await expect.poll(() => received(phone)).toEqual(['One', 'Two'])
  expect(firebase.tokensGiven()).toBe(given)

  firebase.forgetTokens()
  await push(person, 'Three')
  await settled('Three')
  expect(received(phone)).toContain('Three')
})

test('a connected phone gets a push once; one that has fallen silent gets it from Firebase', async () => {
  const { person, phone } = await personWithPhone()
  const listener = await person.subscribe()
  await push(person, 'Heard')
  await settled('Heard')
  expect([listener.notifications.map(({ alert }) => alert), received(phone)]).toEqual([['Heard'], []])

  // As an app that Android has frozen: its connection stands and answers nothing.
  listener.socket.pause()
  await push(person, 'Unheard')
  await comeDue('Unheard')
  await settled('Unheard')
  expect(received(phone)).toEqual(['Unheard'])
  listener.socket.terminate()
})

test('a phone gets nothing for whoever has left it', async () => {
  const { person, phone } = await personWithPhone()
  const listener = await person.subscribe()
  listener.socket.pause()
  await push(person, 'Private')
  await personWithPhone(phone)
  await comeDue('Private')
  await settled('Private')

  expect([received(phone), await push(person, 'More')]).toEqual([[], []])
  listener.socket.terminate()
})
