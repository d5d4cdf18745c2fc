import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import type { ErrorBody } from '../../contract/errors'
import type { Services } from '../context'
import { logFailure } from '../log'
import { notFoundPage } from '../pages/page'
import { malformed, Refusal } from '../refusals'
import { isLoopbackHost } from '../settings'
import { jsonReply, type Reply, send } from './reply'

const MAX_FORM_BYTES = 64 * 1024

export interface Request {
  /** Its origin is the public one, whatever the request claims. */
  url: URL
  /** What stood for `:name` and `*name` in the route's path, decoded. */
  params: Record<string, string>
  headers: IncomingHttpHeaders
  /** The network address of the other end of the connection. */
  address: string
  body(maxBytes: number): Promise<Buffer>
  /** The fields of a posted form, still unchecked. */
  form(maxBytes?: number): Promise<unknown>
}

export interface Route {
  method: 'GET' | 'POST'
  /** `:name` stands for one segment, `*name` for the rest. */
  path: string
  /** Exists in development only, for this machine only, and not for the scripts of other sites. */
  localOnly?: true
  /** Without a reply the next route is asked. A thrown refusal is answered as JSON. */
  handle(request: Request, services: Services): Reply | undefined | Promise<Reply | undefined>
}

// Sessions travel in a header and never in a cookie, so any origin may ask.
const ANY_ORIGIN = { 'Access-Control-Allow-Origin': '*' }

const PREFLIGHT: Reply = {
  status: 204,
  headers: {
    ...ANY_ORIGIN,
    'Access-Control-Allow-Methods': 'GET, POST',
    'Access-Control-Allow-Headers': 'Authorization, Content-Type, X-Api-Key, X-Call-Id',
    'Access-Control-Max-Age': '86400',
  },
}

export const errorBody = ({ code, message }: { code: number; message: string }): ErrorBody => ({
  error: { code, message },
})

const patternOf = (path: string) =>
  new RegExp(
    `^${path
      .replaceAll('.', '\\.')
      .replace(/([:*])(\w+)/g, (_, kind, name) => `(?<${name}>${kind === ':' ? '[^/]+' : '.*'})`)}$`,
  )

function decoded(groups: Record<string, string> = {}) {
  try {
    return Object.fromEntries(
      Object.entries(groups).map(([name, value]) => [name, decodeURIComponent(value)]),
    )
  } catch {
    throw malformed('the address is not valid')
  }
}

/** A proxy on this machine and a foreign name that points here both come from the loopback address too. */
const isLocal = ({ socket, headers }: IncomingMessage) =>
  /^(::1$|(::ffff:)?127\.)/.test(socket.remoteAddress ?? '') &&
  isLoopbackHost(headers.host) &&
  !headers['x-forwarded-for'] &&
  !headers.forwarded

function readBody(incoming: IncomingMessage, maxBytes: number) {
  return new Promise<Buffer>((resolve, reject) => {
    const chunks: Buffer[] = []
    let size = 0
    incoming.on('data', (chunk: Buffer) => {
      size += chunk.length
      // The rest is read and dropped: a sender that is cut off never sees the refusal.
      if (size <= maxBytes) chunks.push(chunk)
      else reject(malformed('the request is too large', 413))
    })
    incoming.on('end', () => resolve(Buffer.concat(chunks)))
    incoming.on('error', () => reject(malformed('the request broke off')))
  })
}

async function readForm(incoming: IncomingMessage, maxBytes: number) {
  const body = new Uint8Array(await readBody(incoming, maxBytes))
  const headers = { 'Content-Type': incoming.headers['content-type'] ?? '' }
  try {
    const form = await new Response(body, { headers }).formData()
    return Object.fromEntries(form as unknown as Iterable<[string, unknown]>)
  } catch {
    throw malformed('the body must be a form')
  }
}

export function createRouter(routes: readonly Route[], services: Services) {
  const patterns = routes.map((route) => ({ route, pattern: patternOf(route.path) }))
  const { origin } = new URL(services.settings.publicUrl)

  async function dispatch(incoming: IncomingMessage): Promise<Reply> {
    if (incoming.method === 'OPTIONS') return PREFLIGHT
    if (!incoming.url?.startsWith('/')) throw malformed('the address is not valid')
    const url = new URL(origin + incoming.url)
    const method = incoming.method === 'HEAD' ? 'GET' : incoming.method
    for (const { route, pattern } of patterns) {
      const match = route.method === method && pattern.exec(url.pathname)
      if (!match) continue
      if (route.localOnly && !(services.settings.development && isLocal(incoming))) return notFoundPage()
      const request: Request = {
        url,
        params: decoded(match.groups),
        headers: incoming.headers,
        address: incoming.socket.remoteAddress ?? '',
        body: (maxBytes) => readBody(incoming, maxBytes),
        form: (maxBytes = MAX_FORM_BYTES) => readForm(incoming, maxBytes),
      }
      const reply = await route.handle(request, services)
      if (reply) return route.localOnly ? reply : forAnyOrigin(reply)
    }
    if (url.pathname.startsWith('/api/')) throw malformed('unknown request', 404)
    return notFoundPage()
  }

  return async (incoming: IncomingMessage, response: ServerResponse) => {
    response.setHeader('X-Content-Type-Options', 'nosniff')
    try {
      await send(incoming, response, await dispatch(incoming).catch(failureReply))
    } catch (error) {
      logFailure('Sending a reply', error)
      response.destroy()
    }
  }
}

const forAnyOrigin = (reply: Reply): Reply => ({ ...reply, headers: { ...ANY_ORIGIN, ...reply.headers } })

/** An error without a message makes the app show its maintenance alert. */
function failureReply(error: unknown): Reply {
  if (error instanceof Refusal) return forAnyOrigin(jsonReply(errorBody(error), error.status))
  logFailure('A request', error)
  return forAnyOrigin(jsonReply(errorBody({ code: 10000, message: '' }), 500))
}
