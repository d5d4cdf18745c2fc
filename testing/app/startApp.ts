import { expect, onTestFinished, vi } from 'vitest'
import WebSocket from 'ws'
import { backendClient } from '../../app/data/road/backendClient'
import { pubsub } from '../../app/data/road/pubsub'
import { createAppStore } from '../../app/shell/createAppStore'
import { connectDevice } from '../../app/shell/start/connectDevice'
import { SessionStore } from '../../device/storage/session'
import { type DeviceScript, installTestDevice } from '../../device/testing'
import type { Person } from '../people'

/**
 * Starts the app without its screens, until the test ends: a fresh store, an empty scripted device and a client of the
 * run's back end. With `as`, the device has kept that person's session, which the store has yet to read. There is one
 * app at a time; the other people of a test are clients of their own (`people.ts`).
 */
export async function startApp({ as: person, ...script }: DeviceScript & { as?: Person } = {}) {
  // Node 20 has no WebSocket of its own.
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
  const device = installTestDevice(script)
  connectDevice()
  const store = createAppStore()
  if (person?.token) await SessionStore.save({ accessToken: person.token, userId: person.id })
  await backendClient.configure()
  onTestFinished(pubsub.disconnect)
  return {
    store,
    dispatch: store.dispatch,
    getState: store.getState,
    device,
    /** The app's event connections, so that a test can break them. */
    sockets,
    /** Resolves once the app is connected and its subscriptions are in force. */
    async listening() {
      await expect.poll(() => sockets.at(-1)?.readyState).toBe(WebSocket.OPEN)
      // The back end answers a ping only after the frames before it.
      await new Promise((answered) => sockets.at(-1)?.once('pong', answered).ping())
    },
  }
}
