import { expect, test, vi } from 'vitest'
import type { UserChannelPayload } from '../../../contract/wire/channels'
import { startApp } from '../../../testing/app/startApp'
import { backstage } from '../../../testing/backstage'
import { type Person, registeredPerson } from '../../../testing/people'
import { backendClient } from './backendClient'
import { pubsub } from './pubsub'

const tell = (person: Person, blocked_by: string) =>
  backstage.publishToPerson(person.id, { action: 'action_blocked_by', blocked_by })

test('subscriptions outlast a broken connection and move with the session', async () => {
  const [ann, bob] = await Promise.all([registeredPerson(), registeredPerson()])
  const { sockets, listening } = await startApp({ as: ann })
  const heard: UserChannelPayload[] = []
  for (const { channel } of [ann, bob])
    pubsub.subscribe<UserChannelPayload>(channel, (payload) => heard.push(payload))
  const reconnected = vi.fn()
  pubsub.addReconnectListener(reconnected)
  pubsub.connect()
  await listening()
  expect(reconnected).not.toHaveBeenCalled()

  sockets[0]?.terminate()
  await listening()
  expect(reconnected).toHaveBeenCalledOnce()
  await tell(ann, 'after the loss')
  await expect.poll(() => heard).toMatchObject([{ blocked_by: 'after the loss' }])

  await backendClient.setSession({ access_token: String(bob.token), user_id: bob.id })
  await listening()
  await tell(ann, 'for the person before')
  await tell(bob, 'for the new person')
  await expect.poll(() => heard.slice(1)).toMatchObject([{ blocked_by: 'for the new person' }])
})

test('others see my presence, and a notification comes over the connection', async () => {
  const [me, other] = await Promise.all([registeredPerson(), registeredPerson()])
  const { device, listening } = await startApp({ as: me })
  const watcher = await other.subscribe(me.id)
  pubsub.publish(me.id, { event: 'online' })
  pubsub.connect()
  await listening()
  await expect.poll(() => watcher.payloads).toEqual([{ event: 'online' }])
  await watcher.close()

  await backendClient.registerDevice('events:this-phone')
  const data = { tolvane_notification_type: 'announcement', tolvane_message_ios: 'Hello' } as const
  await backstage.sendPush({ to: me.id, data })
  await expect.poll(() => device.notifications.shown).toMatchObject([{ body: 'Hello', data }])
})
