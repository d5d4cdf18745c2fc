import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { HEARTBEAT_MS } from '../../../contract/wire/channels'
import { installTestDevice } from '../../../device/testing'
import { backendClient } from './backendClient'
import { pubsub } from './pubsub'

/** A connection that only ever does what the test tells it to. */
class ScriptedSocket {
  static made: ScriptedSocket[] = []
  readonly OPEN = 1
  readyState = 0
  sent: unknown[] = []
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: () => void

  constructor() {
    ScriptedSocket.made.push(this)
  }
  accept() {
    this.readyState = this.OPEN
    this.onopen?.()
  }
  beat() {
    this.onmessage?.({ data: '{"beat":true}' })
  }
  send(frame: string) {
    this.sent.push(JSON.parse(frame))
  }
  close() {
    this.readyState = 3
    this.onclose?.()
  }
}

function latest() {
  const socket = ScriptedSocket.made.at(-1)
  if (!socket) throw new Error('No connection was made')
  return socket
}

beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', ScriptedSocket)
  ScriptedSocket.made = []
  installTestDevice()
  await backendClient.setSession({ access_token: 'token-of-ann', user_id: 'ann' })
  pubsub.connect()
})

afterEach(() => {
  pubsub.disconnect()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('the waits double while connections are refused, up to half a minute, and a steady one resets them', () => {
  vi.spyOn(Math, 'random').mockReturnValue(1)
  function waitAfter(lifetime: number) {
    latest().accept()
    vi.advanceTimersByTime(lifetime)
    const lostAt = Date.now()
    latest().close()
    vi.advanceTimersToNextTimer()
    return Date.now() - lostAt
  }
  expect([0, 0, 0, 0, 0, 0, 0, 0, 20_000].map(waitAfter)).toEqual([
    500, 1000, 2000, 4000, 8000, 16_000, 30_000, 30_000, 500,
  ])
})

test('a connection that outlasts the network is replaced when that is back, and listeners catch up', () => {
  const catchUp = vi.fn()
  const listener = pubsub.addReconnectListener(catchUp)
  latest().accept()
  pubsub.suspend()
  pubsub.connect()
  latest().accept()
  expect(catchUp).not.toHaveBeenCalled()
  latest().beat()
  latest().beat()
  listener.remove()
  expect(ScriptedSocket.made.map(({ readyState }) => readyState)).toEqual([3, 1])
  expect(catchUp).toHaveBeenCalledOnce()
})

test('a connection that has fallen silent is replaced, though it never closes', () => {
  latest().accept()
  for (let beats = 0; beats < 5; beats++) {
    vi.advanceTimersByTime(HEARTBEAT_MS)
    latest().beat()
  }
  expect(ScriptedSocket.made).toHaveLength(1)
  vi.advanceTimersByTime(2 * HEARTBEAT_MS)
  expect(ScriptedSocket.made).toHaveLength(1)
  vi.advanceTimersByTime(HEARTBEAT_MS)
  expect(ScriptedSocket.made).toHaveLength(2)
})

test('back in the app or on another network, one that still answers stays, and a dead one goes soon', () => {
  latest().accept()
  pubsub.connect()
  expect(latest().sent.at(-1)).toEqual({ type: 'beat' })
  latest().beat()
  vi.advanceTimersByTime(HEARTBEAT_MS)
  expect(ScriptedSocket.made).toHaveLength(1)

  pubsub.connect()
  vi.advanceTimersByTime(HEARTBEAT_MS)
  expect(ScriptedSocket.made).toHaveLength(2)
})

test('a channel stays subscribed until its last listener has gone', () => {
  latest().accept()
  const [first, second] = [pubsub.subscribe('bob', vi.fn()), pubsub.subscribe('bob', vi.fn())]
  first.remove()
  first.remove()
  expect(latest().sent.slice(1)).toEqual([{ type: 'subscribe', channel: 'bob' }])
  second.remove()
  expect(latest().sent.at(-1)).toEqual({ type: 'unsubscribe', channel: 'bob' })
})

test('presence is told again after a loss, but not for the next person; without a session nothing is open', async () => {
  pubsub.publish('ann', { event: 'online' })
  latest().close()
  pubsub.connect()
  latest().accept()
  expect(latest().sent).toContainEqual({ type: 'publish', channel: 'ann', payload: { event: 'online' } })

  await backendClient.setSession({ access_token: 'token-of-bob', user_id: 'bob' })
  latest().accept()
  expect(latest().sent).toMatchObject([{ type: 'auth', access_token: 'token-of-bob' }])

  await backendClient.clearSession()
  vi.runAllTimers()
  expect(ScriptedSocket.made.map((socket) => socket.readyState)).toEqual([3, 3, 3])
})
