import { randomUUID } from 'node:crypto'
import { setImmediate } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { chatFeedChannel } from '../../contract/wire/channels'
import { backstage, records } from '../../testing/backstage'
import { anonymousPerson, Client, type Listener, type Person, registeredPerson } from '../../testing/people'
import { storedGroup } from '../../testing/storedRecords'

const added = { action: 'action_user_added_to_group' } as const
const reload = { action: 'action_chat_feed_reload' } as const
const online = { event: 'online' } as const

/** Everything that has reached the listener. Broadcasts keep their order, so a last one shows that all are in. */
async function heard(listener: Listener, person: Person) {
  const last = { action: 'action_chat_feed_delete', chat_feed_id: randomUUID() } as const
  await listener.send({ type: 'subscribe', channel: chatFeedChannel(person.id) })
  await backstage.publishToInbox(person.id, last)
  await expect.poll(() => listener.payloads.at(-1)).toEqual(last)
  await listener.close()
  return listener.payloads.slice(0, -1)
}

test.each([registeredPerson, anonymousPerson])(
  'own channels reach their person alone, once (%#)',
  async (make) => {
    const [person, spy] = await Promise.all([make(), registeredPerson()])
    const channels = [person.channel, person.id, chatFeedChannel(person.id)]
    const [own, spying] = await Promise.all([person.subscribe(...channels), spy.subscribe(...channels)])
    await backstage.publishToPerson(person.id, added)
    await backstage.publishToInbox(person.id, reload)

    expect(await heard(spying, spy)).toEqual([])
    expect(await heard(own, person)).toEqual([added, reload])
  },
)

test('an anonymous person may listen on their plain id, until they unsubscribe', async () => {
  const person = await anonymousPerson()
  const listener = await person.subscribe(person.id)
  await backstage.publishToPerson(person.id, added)
  await expect.poll(() => listener.frames).toEqual([{ channel: person.id, payload: added }])
  await listener.send({ type: 'unsubscribe', channel: person.id })
  await backstage.publishToPerson(person.id, added)

  expect(await heard(listener, person)).toEqual([added])
})

test("a group's message of any length reaches those who are members when it is sent", async () => {
  const [member, removed, outsider] = await Promise.all([
    registeredPerson(),
    registeredPerson(),
    registeredPerson(),
  ])
  const { chat, memberships } = await storedGroup([member, removed])
  const listeners = await Promise.all(
    [member, removed, outsider].map(async (person) => ({
      person,
      listener: await person.subscribe(chat.id),
    })),
  )
  await Promise.all(memberships.slice(1).map((membership) => records.delete(membership)))
  const content = 'Grüße 😀 '.repeat(5000)
  await backstage.postMessages(chat, [{ senderId: member.id, type: 'group_normal', content }])

  const payloads = await Promise.all(listeners.map(({ listener, person }) => heard(listener, person)))
  // The news for the member's inbox may still be on its way when `heard` begins to listen there.
  const messages = payloads.map((all) => all.filter((payload) => 'message' in payload))
  expect(messages).toMatchObject([[{ message: { content } }], [], []])
})

test('people publish their own presence only, and go offline with their last connection', async () => {
  const [person, watcher] = await Promise.all([registeredPerson(), anonymousPerson()])
  const watching = await watcher.subscribe(person.id)
  const [phone, tablet] = await Promise.all([person.subscribe(), person.subscribe()])

  await watching.send({ type: 'publish', channel: person.id, payload: online })
  phone.socket.send(JSON.stringify({ type: 'publish', channel: person.id, payload: added }))
  phone.socket.send('no frame')
  await phone.close()
  await tablet.send({ type: 'publish', channel: person.id, payload: { ...online, ...added } })
  await tablet.close()

  await expect.poll(() => watching.payloads).toEqual([online, { event: 'offline' }])
  await watching.close()
})

test('a connection with an unknown token is closed', async () => {
  expect(await (await new Client('made-up').subscribe()).closed).toBe(1008)
})

test('a flood of frames waits at its sender and holds up nobody else', async () => {
  const [flooder, other] = await Promise.all([anonymousPerson(), anonymousPerson()])
  const { socket } = await flooder.subscribe()
  const frame = JSON.stringify({ type: 'subscribe', channel: 'x'.repeat(4000) })
  for (let sent = 0; sent < 10_000; sent++) socket.send(frame)
  await Promise.all(Array.from({ length: 20 }, () => other.call('tolvane:get_myself')))

  expect(socket.bufferedAmount).toBeGreaterThan(0)
  socket.terminate()
})

test('one person has some ten connections, and one that never reads is ended', async () => {
  const person = await anonymousPerson()
  const listeners = await Promise.all(Array.from({ length: 12 }, () => person.subscribe()))
  const refused = listeners.filter(({ socket }) => socket.readyState !== socket.OPEN)
  expect(await Promise.all(refused.map(({ closed }) => closed))).toEqual([1008, 1008])

  const [{ socket } = await person.subscribe(), ...others] = listeners.filter((it) => !refused.includes(it))
  socket.on('error', () => {}).pause()
  while (socket.readyState === socket.OPEN) {
    for (let sent = 0; sent < 1000; sent++) socket.ping('x'.repeat(125))
    await setImmediate()
  }
  await Promise.all(others.map((listener) => listener.close()))
})
