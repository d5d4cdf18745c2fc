import { randomUUID } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { z } from 'zod'
import {
  type ClientFrame,
  chatFeedChannel,
  HEARTBEAT_MS,
  type ServerFrame,
} from '../../contract/wire/channels'
import { acceptsApiKey } from '../api/apiKey'
import type { Services } from '../context'
import { sql } from '../database/sql'
import type { Check } from '../functions/family'
import { networkReader } from '../http/network'
import { takeBackLetter } from '../notices/delivery'
import { type Caller, identify } from '../people/sessions'
import { Refusal } from '../refusals'
import { digestOf } from '../secrets'
import { waitingLine } from '../waitingLines'
import { type Broadcast, hearBroadcasts } from './broadcast'
import { NOTE_ALIVE_MS, noteAlive, noteConnected, noteDisconnected, publishPresence } from './presence'

const MAX_FRAME_BYTES = 4096
const MAX_SUBSCRIPTIONS = 1000
/** How many frames may wait to be dealt with. An app sends one for each of its groups when it connects. */
const MAX_WAITING = MAX_SUBSCRIPTIONS / 2
/** How many connections one person may have with this process, from several devices and windows of a browser. */
const MAX_CONNECTIONS = 10
/** A connection that leaves more unread is ended, since nobody is listening there. */
const MAX_UNREAD_BYTES = 1024 * 1024
const POLICY_VIOLATION = 1008
const SERVICE_RESTART = 1012
/** How many pings in a row may stay unanswered: a phone can lose some in a tunnel. */
const LONGEST_SILENCE = 2
const BEAT = JSON.stringify({ beat: true } satisfies ServerFrame)

const clientFrame: Check<ClientFrame> = z.discriminatedUnion('type', [
  z.object({ type: z.literal('auth'), api_key: z.string(), access_token: z.string() }),
  z.object({ type: z.enum(['subscribe', 'unsubscribe']), channel: z.string() }),
  z.object({
    type: z.literal('publish'),
    channel: z.string(),
    payload: z.object({ event: z.enum(['online', 'offline']) }),
  }),
  z.object({ type: z.literal('beat') }),
])

function parseFrame(text: string): ClientFrame | undefined {
  try {
    return clientFrame.parse(JSON.parse(text))
  } catch {
    return undefined
  }
}

interface Connection {
  id: string
  socket: WebSocket
  network: string
  /** The digest of the token that the other side has sent. It may end while its person is still looked up. */
  session?: string
  caller?: Caller
  channels: Set<string>
  unansweredPings: number
  /**
   * The ids of pushes that also wait to be sent by other means. A push is taken back when the ping with its id is
   * answered.
   */
  letters: Set<string>
}

/** The event connections of this process. What they are sent comes from all processes, by `broadcast`. */
export class EventHub {
  private readonly server = new WebSocketServer({
    noServer: true,
    maxPayload: MAX_FRAME_BYTES,
    autoPong: false,
    // Other requests get their turn between two frames.
    allowSynchronousEvents: false,
  })
  /** Each look-up is short, but a thousand at once would hold up everybody's calls. */
  private readonly lookUps = waitingLine(2)
  private readonly networkOf
  private readonly connections = new Set<Connection>()
  private readonly timers = [
    setInterval(() => this.beat(), HEARTBEAT_MS).unref(),
    setInterval(() => this.noteAlive(), NOTE_ALIVE_MS).unref(),
  ]

  constructor(private readonly services: Services) {
    this.networkOf = networkReader(services.settings.trustedProxies)
  }

  listen(): Promise<void> {
    // An app that has lost its connection reloads its lists, which makes up for what was missed.
    const dropAll = () => {
      for (const { socket } of this.connections) socket.close(SERVICE_RESTART)
    }
    return hearBroadcasts(this.services.database, (message) => this.deliver(message), dropAll)
  }

  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    this.server.handleUpgrade(request, stream, head, (socket) => this.accept(socket, this.networkOf(request)))
  }

  async close(): Promise<void> {
    for (const timer of this.timers) clearInterval(timer)
    for (const { socket } of this.connections) socket.terminate()
    await new Promise((closed) => this.server.close(closed))
  }

  private accept(socket: WebSocket, network: string) {
    const connection: Connection = {
      id: randomUUID(),
      socket,
      network,
      channels: new Set(),
      unansweredPings: 0,
      letters: new Set(),
    }
    this.connections.add(connection)

    let last: Promise<unknown> = Promise.resolve()
    let waiting = 0
    const inTurn = (step: () => unknown) => {
      waiting++
      if (socket.bufferedAmount > MAX_UNREAD_BYTES || waiting > MAX_WAITING) socket.terminate()
      // What comes faster than it is dealt with waits at its sender, not in this process's memory.
      socket.pause()
      const turn = last.then(step)
      const done = turn
        .catch(() => socket.close(SERVICE_RESTART))
        .then(() => {
          waiting--
          if (last === done) socket.resume()
        })
      last = done
      this.services.inBackground('An event connection', () => turn)
    }

    socket.on('message', (data) =>
      inTurn(() => socket.readyState === socket.OPEN && this.receive(connection, parseFrame(String(data)))),
    )
    // Pings are answered in turn, so a pong tells the other side that its earlier frames have taken effect.
    socket.on('ping', (data) => inTurn(() => socket.pong(data)))
    socket.on('pong', (data) => {
      // Whoever never logs in would stay for good.
      if (connection.caller) connection.unansweredPings = 0
      const letter = String(data)
      if (connection.letters.delete(letter))
        this.services.inBackground('A confirmed push', () => takeBackLetter(this.services.database, letter))
    })
    socket.on('error', () => socket.terminate())
    socket.on('close', () => {
      this.connections.delete(connection)
      inTurn(() => this.noteClosed(connection))
    })
  }

  /** Notes the ends of a person's connections one after the other: two close together would both count as the last. */
  private noteClosed({ id, caller }: Connection) {
    return caller && this.lookUps({ caller }, () => noteDisconnected(this.services.database, id, caller.id))
  }

  private receive(connection: Connection, frame: ClientFrame | undefined) {
    const { caller, channels, network, socket } = connection
    if (caller && frame?.type === 'beat') return socket.send(BEAT)
    if (caller && frame?.type === 'unsubscribe') return channels.delete(frame.channel)
    const consult = () =>
      caller ? this.serve(caller, channels, frame) : this.authenticate(connection, frame)
    return this.lookUps({ caller, network }, consult)
  }

  /** Frames that ask for more than the person may have are passed over. */
  private async serve(caller: Caller, channels: Set<string>, frame: ClientFrame | undefined) {
    if (frame?.type === 'subscribe' && channels.size < MAX_SUBSCRIPTIONS) {
      if (await this.maySubscribe(caller, frame.channel)) channels.add(frame.channel)
    }
    if (frame?.type === 'publish' && frame.channel === caller.id) {
      await publishPresence(this.services.database, caller.id, frame.payload)
    }
  }

  private async authenticate(connection: Connection, frame: ClientFrame | undefined) {
    const hasKey = frame?.type === 'auth' && acceptsApiKey(this.services.settings, frame.api_key)
    const token = hasKey ? frame.access_token : undefined
    connection.session = token && digestOf(token)
    const caller = await identify(this.services, token)
    if (caller instanceof Refusal || caller.state !== 'active') {
      return connection.socket.close(POLICY_VIOLATION, 'access token not accepted')
    }
    const own = [...this.connections].filter((other) => other.caller?.id === caller.id)
    if (own.length >= MAX_CONNECTIONS)
      return connection.socket.close(POLICY_VIOLATION, 'too many connections')
    connection.caller = caller
    connection.unansweredPings = 0
    await noteConnected(this.services.database, connection.id, caller.id)
  }

  private async maySubscribe({ id }: Caller, channel: string) {
    if (channel === chatFeedChannel(id)) return true
    const grounds = await this.services.database.query(sql`
      select 1 from priv_user where _id = ${id} and fields->>'pubsub_channel' = ${channel}
      union all select 1 from person where id = ${channel}
      union all select 1 from group_tolvane_user member join group_topic using ("group")
        where member.tolvane_user = ${id} and 'group_topic/' || group_topic._id = ${channel}`)
    return grounds.length > 0
  }

  private deliver(message: Broadcast) {
    for (const { socket, session, caller, channels, letters } of this.connections) {
      if (message.kind === 'ended') {
        if (session && message.sessions.includes(session)) socket.close(POLICY_VIOLATION, 'session ended')
        continue
      }
      if (!caller) continue
      if (message.kind === 'payload') {
        const channel = message.channels.find((name) => channels.has(name))
        if (channel && (message.onlyFor?.includes(caller.id) ?? true)) {
          socket.send(JSON.stringify({ channel, payload: message.payload }))
        }
      } else if (message.sessions.includes(caller.session)) {
        socket.send(JSON.stringify({ notification: message.notification }))
        const letter = message.letters?.[caller.session]
        if (letter) {
          letters.add(letter)
          socket.ping(letter)
        }
      }
    }
  }

  /** A connection that has not logged in is never pinged, so it is ended like one that does not answer. */
  private beat() {
    for (const connection of this.connections) {
      const { socket, unansweredPings } = connection
      if (unansweredPings === LONGEST_SILENCE || socket.bufferedAmount > MAX_UNREAD_BYTES) socket.terminate()
      else if (connection.caller) {
        socket.ping()
        socket.send(BEAT)
      }
      connection.unansweredPings++
    }
  }

  private noteAlive() {
    const ids = [...this.connections].map(({ id }) => id)
    if (ids.length > 0)
      this.services.inBackground('The heartbeat', () => noteAlive(this.services.database, ids))
  }
}
