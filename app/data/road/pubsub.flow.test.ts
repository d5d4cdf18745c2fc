import { expect, test, vi } from 'vitest'
import WebSocket from 'ws'
import type { UserChannelPayload } from '../../../contract/wire/channels'
import { startApp } from '../../../testing/app'
import { backstage } from '../../../testing/backstage'
import { type Person, registeredPerson } from '../../../testing/people'
import { backendClient } from './backendClient'
import { pubsub } from './pubsub'

/** Connects the app, keeping hold of its connections so that a test can break them. */
function connect() {
  const sockets: WebSocket[] = []
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(address: string) {
        super(address)
        sockets.push(this)
      }
    },
  )
  pubsub.connect()
  return sockets
}

/** The back end answers a ping only after the frames before it. */
async function settled(sockets: WebSocket[]) {
  await expect.poll(() => sockets.at(-1)?.readyState).toBe(WebSocket.OPEN)
  await new Promise((answered) => sockets.at(-1)?.once('pong', answered).ping())
}

const tell = (person: Person, blocked_by: string) =>
  backstage.publishToPerson(person.id, { action: 'action_blocked_by', blocked_by })

test('subscriptions outlast a broken connection and move with the session', async () => {
  const [ann, bob] = await Promise.all([registeredPerson(), registeredPerson()])
  await startApp({ as: ann })
  const heard: UserChannelPayload[] = []
  for (const { channel } of [ann, bob])
    pubsub.subscribe<UserChannelPayload>(channel, (payload) => heard.push(payload))
  const reconnected = vi.fn()
  pubsub.addReconnectListener(reconnected)
  const sockets = connect()
  await settled(sockets)
  expect(reconnected).not.toHaveBeenCalled()

  sockets[0]?.terminate()
  await settled(sockets)
  expect(reconnected).toHaveBeenCalledOnce()
  await tell(ann, 'after the loss')
  await expect.poll(() => heard).toMatchObject([{ blocked_by: 'after the loss' }])

  await backendClient.setSession({ access_token: String(bob.token), user_id: bob.id })
  await settled(sockets)
  await tell(ann, 'for the person before')
  await tell(bob, 'for the new person')
  await expect.poll(() => heard.slice(1)).toMatchObject([{ blocked_by: 'for the new person' }])
})

test('others see my presence, and a notification comes over the connection', async () => {
  const [me, other] = await Promise.all([registeredPerson(), registeredPerson()])
  const { device } = await startApp({ as: me })
  const watcher = await other.subscribe(me.id)
  pubsub.publish(me.id, { event: 'online' })
  await settled(connect())
  await expect.poll(() => watcher.payloads).toEqual([{ event: 'online' }])
  await watcher.close()

  await backendClient.registerDevice('events:this-phone')
  const data = { tolvane_notification_type: 'announcement', tolvane_message_ios: 'Hello' } as const
  await backstage.sendPush({ to: me.id, data })
  await expect.poll(() => device.notifications.shown).toMatchObject([{ body: 'Hello', data }])
})
