import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { backstage, records } from '../../testing/backstage'
import {
  anonymousPerson,
  backendOrigin,
  outboxOf,
  type Person,
  refusal,
  registeredPerson,
} from '../../testing/people'
import type { Push } from './push'

const push = (to: Person, text: string, more: Partial<Push> = {}) =>
  backstage.sendPush({
    to: to.id,
    data: { tolvane_notification_type: 'liked_item', tolvane_message_ios: text },
    ...more,
  })

test('a push reaches a device while it is registered', async () => {
  const person = await anonymousPerson()
  const listener = await person.subscribe()
  const register = () =>
    person.post('client', { operation: 'register_device', token: 'events:1', platform: 'ios' })

  await register()
  await push(person, 'First')
  await person.post('client', { operation: 'unregister_device' })
  await push(person, 'Unheard')
  await register()
  await push(person, 'Last')

  await expect.poll(() => listener.notifications.map(({ alert }) => alert)).toEqual(['First', 'Last'])
  await listener.close()
})

test('a device that registers while its session ends is no failure of the back end', async () => {
  const people = await Promise.all(Array.from({ length: 8 }, () => anonymousPerson()))
  const registrations = people.map(async (person) => {
    const loggingOut = person.logOut()
    const device = { operation: 'register_device', token: 'events:1', platform: 'ios' }
    await person
      .post('client', device)
      .catch((error) => expect(error).toMatchObject(refusal('AccessTokenNotAccepted')))
    await loggingOut
  })
  await Promise.all(registrations)
})

test('no push goes to its author, across a block or past a switch', async () => {
  const [person, blocker, friend] = await Promise.all([
    anonymousPerson(),
    registeredPerson(),
    registeredPerson(),
  ])
  await records.insert('blocked_user', { block_by: blocker.id, block_user: person.id })
  await records.update({ recordType: 'a_user', _id: person.id }, { new_item_notification_enabled: false })

  await push(person, 'Own', { from: person.id })
  await push(person, 'Blocked', { from: blocker.id })
  await push(person, 'Off', { unless: 'new_item_notification_enabled' })
  await push(person, 'Wanted', { from: friend.id, unless: 'remind_push_make_offer' })

  expect((await outboxOf(person.id)).map(({ text }) => text)).toEqual(['Wanted'])
})

test('the outbox shows links alive and markup as text, to this machine alone', async () => {
  const to = `${randomUUID()}@example.org`
  await backstage.sendMail({ to, subject: '<script>', text: 'Open https://example.org/a?b="c" now' })
  const address = `${backendOrigin()}/outbox?to=${to}`
  const response = await fetch(address)
  const markup = await response.text()

  expect(markup).toContain('<a href="https://example.org/a?b=&#34;c&#34;">')
  expect(markup).not.toContain('<script>')
  expect(response.headers.has('access-control-allow-origin')).toBe(false)
  expect((await fetch(address, { headers: { 'X-Forwarded-For': '203.0.113.9' } })).status).toBe(401)
})
