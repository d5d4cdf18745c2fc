import {
  type ChannelPayload,
  type ClientFrame,
  HEARTBEAT_MS,
  type PresencePayload,
  type ServerFrame,
} from '../../../contract/wire/channels'
import { fromWire } from '../../../contract/wire/wire'
import { emitter, type Subscription } from '../../../device/core/emitter'
import { once } from '../../../device/core/settling'
import { deliver } from '../../../device/notifications/push'
import { backendClient } from './backendClient'

const FIRST_WAIT_MS = 500
const LONGEST_WAIT_MS = 30_000
/** A connection that ends sooner, such as one whose token is refused, does not reset the back-off. */
const STEADY_AFTER_MS = 10_000
/** After so long without a word a connection is dead, though no event may ever say so. */
const LONGEST_SILENCE_MS = 2.5 * HEARTBEAT_MS
/** The longest wait for a connection to open, and for the back end to answer whether it is still there. */
const ANSWER_LIMIT_MS = 8_000

const payloads = emitter<Record<string, [ChannelPayload]>>()
const events = emitter<{ reconnect: [] }>()
const listenerCounts = new Map<string, number>()
/** The presence messages to send on every new connection, since the back end tells "offline" when one ends. */
const presence = new Map<string, PresencePayload>()

let sessionWatch: Subscription | undefined
let socket: WebSocket | undefined
let openedAt: number | undefined
/** Runs out when the connection has been silent for too long or, without one, when the next try is due. */
let timer: ReturnType<typeof setTimeout> | undefined
/** Connections lost since the last steady one. */
let losses = 0
/** News may have been missed, until the back end has answered on this connection. */
let isBehind = false

function sendFrame(frame: ClientFrame): void {
  if (socket && socket.readyState === socket.OPEN) socket.send(JSON.stringify(frame))
}

function readFrame(data: unknown): ServerFrame | undefined {
  try {
    const frame = fromWire(JSON.parse(String(data)))
    return typeof frame === 'object' && frame !== null ? (frame as ServerFrame) : undefined
  } catch {
    return undefined
  }
}

function wait(time: number, then: () => void): void {
  clearTimeout(timer)
  timer = setTimeout(then, time)
}

function receive({ data }: MessageEvent): void {
  wait(LONGEST_SILENCE_MS, lose)
  const frame = readFrame(data)
  if (!frame) return
  if ('notification' in frame) deliver(frame.notification)
  else if ('payload' in frame) payloads.emit(frame.channel, frame.payload)
  else catchUp()
}

function catchUp(): void {
  if (!isBehind) return
  isBehind = false
  events.emit('reconnect')
}

function close(): void {
  clearTimeout(timer)
  if (!socket) return
  socket.onopen = socket.onmessage = socket.onclose = null
  socket.close()
  socket = undefined
}

function lose(): void {
  close()
  if (openedAt && Date.now() - openedAt >= STEADY_AFTER_MS) losses = 0
  const time = Math.min(FIRST_WAIT_MS * 2 ** losses++, LONGEST_WAIT_MS)
  // The tries are spread out, so that a restarted back end does not meet all its clients at once.
  wait(time * (0.5 + Math.random() / 2), open)
}

function open(): void {
  close()
  const { accessToken, settings } = backendClient
  if (!accessToken) return

  openedAt = undefined
  isBehind = false
  socket = new WebSocket(`${settings.endPoint.replace(/^http/, 'ws')}events`)
  wait(ANSWER_LIMIT_MS, lose)
  socket.onmessage = receive
  // Every error is followed by the close, which deals with it.
  socket.onerror = () => {}
  socket.onopen = () => {
    openedAt = Date.now()
    wait(LONGEST_SILENCE_MS, lose)
    sendFrame({ type: 'auth', api_key: settings.apiKey, access_token: accessToken })
    for (const channel of listenerCounts.keys()) sendFrame({ type: 'subscribe', channel })
    for (const [channel, payload] of presence) sendFrame({ type: 'publish', channel, payload })
    // The answer tells that the subscriptions are in force. Data that is loaded again before that may miss some news.
    isBehind = losses > 0
    if (isBehind) sendFrame({ type: 'beat' })
  }
  socket.onclose = () => {
    // The back end may have refused the session. The calls that follow a `reconnect` will show that.
    catchUp()
    lose()
  }
}

/** Finds out whether an open connection still works: anything that arrives in time proves it. */
function look(): void {
  if (!openedAt) return
  sendFrame({ type: 'beat' })
  wait(ANSWER_LIMIT_MS, lose)
}

function forgetSession(): void {
  losses = 0
  presence.clear()
}

function countListener(channel: string, change: 1 | -1): void {
  const before = listenerCounts.get(channel) ?? 0
  if (before + change > 0) listenerCounts.set(channel, before + change)
  else listenerCounts.delete(channel)
  if (before === 0) sendFrame({ type: 'subscribe', channel })
  else if (before + change === 0) sendFrame({ type: 'unsubscribe', channel })
}

/** The live channels. Subscriptions outlast lost connections and changes of the session. */
export const pubsub = {
  /**
   * From now on a connection is kept whenever there is a session. Calling it again, as when the app or the network
   * is back, ends the wait before the next try, and finds out whether a connection has died unnoticed.
   */
  connect(): void {
    sessionWatch ??= backendClient.addSessionListener(() => {
      forgetSession()
      open()
    })
    if (socket) look()
    else open()
  },

  /**
   * To be called when the network has gone. A connection that seems to outlast that may be dead, or bring news that no
   * call can follow up, so it counts as lost until the next `connect`.
   */
  suspend(): void {
    close()
    losses ||= 1
  },

  disconnect(): void {
    sessionWatch?.remove()
    sessionWatch = undefined
    forgetSession()
    close()
  },

  /** `Payload` says which kind of channel the name belongs to. */
  subscribe<Payload extends ChannelPayload>(
    channel: string,
    handler: (payload: Payload) => void,
  ): Subscription {
    const listener = payloads.addListener(channel, (payload) => handler(payload as Payload))
    countListener(channel, 1)
    return {
      remove: once(() => {
        listener.remove()
        countListener(channel, -1)
      }),
    }
  },

  publish(channel: string, payload: PresencePayload): void {
    presence.set(channel, payload)
    sendFrame({ type: 'publish', channel, payload })
  },

  /** Nothing is replayed after a lost connection, so everything that shows live data has to load it again here. */
  addReconnectListener: (listener: () => void) => events.addListener('reconnect', listener),
}
