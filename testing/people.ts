import { randomUUID } from 'node:crypto'
import WebSocket from 'ws'
import type { OutboxEntry } from '../backend/notices/outbox'
import type { NewPerson } from '../backend/people/people'
import type { ArgumentsOf, FunctionName, ReplyOf } from '../contract/functions'
import type { LoginReply } from '../contract/people/account'
import type { AnyRecord, RecordOf, RecordType } from '../contract/records'
import { type LatLng, reference } from '../contract/values'
import type { ClientFrame, ServerFrame } from '../contract/wire/channels'
import { ErrorCode } from '../contract/wire/errors'
import { type Comparable, keyPath, type Predicate, type Query } from '../contract/wire/query'
import { fromWire, toWire } from '../contract/wire/wire'
import { backstage } from './backstage'

/** The address of the test run's back end, without a slash at the end. */
export const backendOrigin = () => String(process.env.EXPO_PUBLIC_ORIGIN)

/** What a refused request rejects with. */
export class Refused extends Error {
  constructor(
    readonly status: number,
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}

/** For `expect(request).rejects.toMatchObject(refusal('NotAllowed'))`. */
export const refusal = (code: keyof typeof ErrorCode) => ({ code: ErrorCode[code] })

/** Speaks to the back end as the app does, but sends everything once. */
export class Client {
  constructor(
    readonly token?: string,
    readonly origin = backendOrigin(),
    /** The network address to call from. Only a back end that trusts a proxy on this machine believes it. */
    readonly network?: string,
  ) {}

  /** Sends a request to a path below `/api/`. A text or a form goes as it is, anything else as JSON. */
  async post<Result = unknown>(path: string, body: unknown, callId: string = randomUUID()): Promise<Result> {
    const response = await fetch(`${this.origin}/api/${path}`, {
      method: 'POST',
      headers: {
        'X-Call-Id': callId,
        ...(this.token && { Authorization: `Bearer ${this.token}` }),
        ...(this.network && { 'X-Forwarded-For': this.network }),
      },
      body: typeof body === 'string' || body instanceof FormData ? body : JSON.stringify(toWire(body)),
    })
    const { result, error } = await response.json()
    if (error) throw new Refused(response.status, error.code, error.message)
    return fromWire(result) as Result
  }

  call<Name extends FunctionName>(name: Name, ...args: ArgumentsOf<Name>): Promise<ReplyOf<Name>> {
    return this.post('fn', { name, args })
  }

  /** The records whose fields equal `where`. */
  query<Type extends RecordType>(
    type: Type,
    where: Record<string, Comparable> = {},
    more: Partial<Query<Type>> = {},
  ): Promise<RecordOf<Type>[]> {
    const equalities = Object.entries(where).map(([field, value]): Predicate => ['eq', keyPath(field), value])
    const query = { record_type: type, predicate: ['and', ...equalities], ...more }
    return this.post('db', { database: 'publicDB', operation: 'query', query })
  }

  save<Saved extends AnyRecord>(record: Saved): Promise<Saved> {
    return this.post('db', { database: 'publicDB', operation: 'save', record })
  }

  delete(record: AnyRecord): Promise<unknown> {
    return this.post('db', { database: 'publicDB', operation: 'delete', record })
  }

  upload(content: Uint8Array, name = 'image.jpg'): Promise<{ name: string; url: string }> {
    const form = new FormData()
    form.set('name', name)
    form.set('content_type', 'image/jpeg')
    form.set('file', new Blob([new Uint8Array(content)]), name)
    return this.post('asset', form)
  }

  logOut(): Promise<unknown> {
    return this.post('raw', { action: 'auth:logout', payload: {} })
  }

  /** Opens an event connection and resolves once the subscriptions are in force. */
  async subscribe(...channels: string[]): Promise<Listener> {
    const listener = new Listener(this.origin)
    await new Promise((opened) => listener.socket.once('open', opened))
    await listener.send(
      { type: 'auth', api_key: '', access_token: this.token ?? '' },
      ...channels.map((channel) => ({ type: 'subscribe' as const, channel })),
    )
    return listener
  }
}

/** An event connection. Wait for what arrives with `expect.poll(() => listener.payloads)`. */
export class Listener {
  /** All frames received except heartbeats, which come at any time. */
  readonly frames: ServerFrame[] = []
  readonly socket: WebSocket
  /** Resolves to the close code. */
  readonly closed: Promise<number>

  constructor(origin: string) {
    this.socket = new WebSocket(`${origin.replace('http', 'ws')}/api/events`)
    this.socket.on('message', (data) => {
      const frame = fromWire(JSON.parse(String(data))) as ServerFrame
      if (!('beat' in frame)) this.frames.push(frame)
    })
    this.closed = new Promise((resolve) => this.socket.once('close', resolve))
  }

  get payloads() {
    return this.frames.flatMap((frame) => ('payload' in frame ? [frame.payload] : []))
  }

  get notifications() {
    return this.frames.flatMap((frame) => ('notification' in frame ? [frame.notification] : []))
  }

  /** Resolves once the back end has dealt with the frames. */
  async send(...frames: ClientFrame[]): Promise<void> {
    for (const frame of frames) this.socket.send(JSON.stringify(frame))
    this.socket.ping()
    await Promise.race([new Promise((answered) => this.socket.once('pong', answered)), this.closed])
  }

  async close(): Promise<void> {
    this.socket.close()
    await this.closed
  }
}

/** A client with the session of a login. */
export class Person extends Client {
  /** Typeless. */
  readonly id: string
  readonly reference
  readonly channel: string

  constructor(
    readonly login: LoginReply,
    origin?: string,
    network?: string,
  ) {
    super(login.auth_response?.access_token, origin, network)
    this.id = login.tolvane_user._id
    this.reference = reference('tolvane_user', this.id)
    this.channel = login.priv_user.pubsub_channel
  }
}

/** Somebody without a token. */
export const stranger = (origin?: string, network?: string) => new Client(undefined, origin, network)

export const anonymousPerson = async (origin?: string, network?: string) =>
  new Person(await stranger(origin, network).call('tolvane:a_user_signup', {}), origin, network)

/** An account, made backstage. */
export async function registeredPerson({ profile, account }: Pick<NewPerson, 'profile' | 'account'> = {}) {
  const { priv_user } = await backstage.createPerson({
    anonymous: false,
    profile: { display_full_name: 'Robin T.', display_first_name: 'Robin', ...profile },
    account: { fullName: 'Robin Tester', ...account },
  })
  return new Person(await backstage.openSession(priv_user._id))
}

/** What was sent to an address, a phone number or (pushes) a person's id; newest first. */
export async function outboxOf(receiver: string): Promise<OutboxEntry[]> {
  return (await fetch(`${backendOrigin()}/outbox.json?to=${encodeURIComponent(receiver)}`)).json()
}

/** On the open Pacific, farther from all other places of the run than a feed, an alert or a neighbour reaches. */
export const ownPlace = (): Promise<LatLng> => backstage.nextPlace()

/** A place for things that need one, in tests where it does not matter. */
export const AT_SEA: LatLng = { lat: -40.271828, lng: 100.314159 }
