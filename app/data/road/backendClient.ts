import type { ArgumentsOf, FunctionName, ReplyOf } from '../../../contract/functions'
import type { AuthResponse } from '../../../contract/people/account'
import type { Asset } from '../../../contract/values'
import { type ErrorBody, ErrorCode } from '../../../contract/wire/errors'
import type { Database } from '../../../contract/wire/query'
import { fromWire, toWire } from '../../../contract/wire/wire'
import { emitter } from '../../../device/core/emitter'
import { fetchWithProgress, type OnProgress } from '../../../device/core/fetchWithProgress'
import { uuid } from '../../../device/core/ids'
import type { CallOptions } from '../../../device/core/settings'
import { platform } from '../../../device/phone/platform'
import { uploadPart } from '../../../device/storage/files'
import { type Session, SessionStore } from '../../../device/storage/session'
import { appConfig } from '../../config/appConfig'
import { connectionFailure, RequestFailure } from './requestFailure'
import { learnServerTime } from './serverClock'

export const REQUEST_TIME_LIMIT_MS = 20_000
const UPLOAD_TIME_LIMIT_MS = 120_000

export type DatabaseOperation = 'query' | 'save' | 'delete'

/**
 * One logical call. Its repeats share the id, by which the back end knows them, and the token, so that none runs in the
 * name of somebody who has logged in meanwhile.
 */
export interface Call {
  id: string
  accessToken: string | null
}

interface ClientSettings {
  apiKey: string
  endPoint: string
}

let settings: ClientSettings = appConfig
let session: Session | null = null
const events = emitter<{ sessionChange: [] }>()

function takeSession(next: Session | null): void {
  const changed = next?.accessToken !== session?.accessToken
  session = next
  if (changed) events.emit('sessionChange')
}

export const beginCall = (): Call => ({ id: uuid(), accessToken: session?.accessToken ?? null })

async function exchange(path: string, request: RequestInit, timeLimit: number, onProgress?: OnProgress) {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), timeLimit)
  try {
    const response = await fetchWithProgress(
      settings.endPoint + path,
      { ...request, signal: abort.signal },
      onProgress,
    )
    const date = response.headers.get('Date')
    return { status: response.status, text: await response.text(), date }
  } catch {
    throw connectionFailure(abort.signal.aborted ? 'The request timed out' : 'The connection failed')
  } finally {
    clearTimeout(timer)
  }
}

type Answer = { result?: unknown } & Partial<ErrorBody>

/** Nothing for what is not the back end's own answer, such as the page of a proxy or of a hotel's network. */
function readAnswer(text: string): Answer | undefined {
  try {
    const answer = fromWire(JSON.parse(text)) as Answer | null
    // Some gateways report in the same shape, with the status as their code.
    if (answer?.error && !(answer.error.code >= ErrorCode.Internal)) return undefined
    return answer ?? undefined
  } catch {
    return undefined
  }
}

async function send<Result>(
  path: string,
  { body, method = body === undefined ? 'GET' : 'POST' }: CallOptions,
  call: Call,
  onProgress?: OnProgress,
): Promise<Result> {
  const isUpload = body instanceof FormData
  const isJson = body !== undefined && !isUpload
  const headers = {
    'X-Api-Key': settings.apiKey,
    'X-Call-Id': call.id,
    ...(call.accessToken && { Authorization: `Bearer ${call.accessToken}` }),
    ...(isJson && { 'Content-Type': 'application/json' }),
  }
  const calledAt = Date.now()
  const { status, text, date } = await exchange(
    path,
    { method, headers, body: isJson ? JSON.stringify(toWire(body)) : body },
    isUpload ? UPLOAD_TIME_LIMIT_MS : REQUEST_TIME_LIMIT_MS,
    onProgress,
  )
  const answer = readAnswer(text)
  if (answer) learnServerTime(date, calledAt)
  if (status < 400 && answer?.result !== undefined) return answer.result as Result
  throw new RequestFailure({ code: answer?.error?.code, message: answer?.error?.message ?? '' }, status)
}

async function clientOperation(body: { operation: string } & Record<string, string>): Promise<void> {
  await send('client', { body }, beginCall())
}

/**
 * Makes single attempts and fails with a `RequestFailure`. The offline check, the repeats and the alerts are
 * the request road's; nearly everything goes through that.
 */
export const backendClient = {
  /** Takes up the session that the device kept. */
  async configure(given: ClientSettings = appConfig): Promise<void> {
    settings = given
    takeSession(await SessionStore.load())
  },

  get settings(): ClientSettings {
    return settings
  },
  get accessToken(): string | null {
    return session?.accessToken ?? null
  },
  /** Typeless. */
  get currentUserId(): string | null {
    return session?.userId ?? null
  },
  setSession({ access_token, user_id }: AuthResponse): Promise<void> {
    const next = { accessToken: access_token, userId: user_id }
    takeSession(next)
    return SessionStore.save(next)
  },
  clearSession(options?: { keepsFiles: boolean }): Promise<void> {
    takeSession(null)
    return SessionStore.clear(options)
  },
  /** Whether another tab of the browser has ended this session and begun a new one, which the device now keeps. */
  async isReplaced(): Promise<boolean> {
    const kept = await SessionStore.load().catch(() => null)
    return kept !== null && kept.accessToken !== session?.accessToken
  },
  addSessionListener: (listener: () => void) => events.addListener('sessionChange', listener),

  lambda: <Name extends FunctionName>(name: Name, args: ArgumentsOf<Name>, call = beginCall()) =>
    send<ReplyOf<Name>>('fn', { body: { name, args } }, call),

  makeRequest: (action: string, payload: object, call = beginCall()) =>
    send<unknown>('raw', { body: { action, payload } }, call),

  database: (database: Database, operation: DatabaseOperation, subject: object, call = beginCall()) =>
    send<unknown>(
      'db',
      { body: { database, operation, [operation === 'query' ? 'query' : 'record']: subject } },
      call,
    ),

  async upload({ name, contentType, file, url }: Asset, call = beginCall(), onProgress?: OnProgress) {
    const form = new FormData()
    form.append('name', name)
    form.append('content_type', contentType)
    form.append('file', await uploadPart(file ?? { url }), name)
    return send<Pick<Asset, 'name' | 'url'>>('asset', { body: form }, call, onProgress)
  },

  changePassword: (old_password: string, new_password: string) =>
    clientOperation({ operation: 'change_password', old_password, new_password }),
  registerDevice: (token: string) =>
    clientOperation({ operation: 'register_device', token, platform: platform.OS }),
  unregisterDevice: () => clientOperation({ operation: 'unregister_device' }),

  /** Any other request below the end point, with the session; the device's facilities are given this. */
  call: (path: string, options: CallOptions = {}) => send<unknown>(path, options, beginCall()),
}
