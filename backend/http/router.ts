import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import { type ErrorBody, ErrorCode } from '../../contract/wire/errors'
import { type Services, servicesFor } from '../context'
import { logFailure } from '../log'
import { failedPage, notFoundPage } from '../pages/page'
import { malformed, Refusal } from '../refusals'
import { readBody, readForm, readUpload } from './bodies'
import { everyReplysHeaders, pageHeaders } from './contentPolicy'
import { networkReader } from './network'
import { jsonReply, type Reply, send } from './reply'
import { turnAway } from './testers'

export interface Request {
  /** Its origin is the public one, whatever the request claims. */
  url: URL
  /** What stood for `:name` and `*name` in the route's path, decoded. */
  params: Record<string, string>
  headers: IncomingHttpHeaders
  /** That of the session in which the app calls. */
  token?: string
  /** Where the request comes from, for counting only. */
  network: string
  body(maxBytes: number): Promise<Buffer>
  /** The fields of a posted form, still unchecked. */
  form(): Promise<unknown>
  /** The same for a form with a file, which is written to `target`. */
  upload(maxBytes: number, target: string): Promise<unknown>
}

export interface Route {
  method: 'GET' | 'POST'
  /** `:name` stands for one segment, `*name` for the rest. */
  path: string
  /** Exists in development only, for this machine or with the printed password, and not for other sites' scripts. */
  testersOnly?: true
  /** Without a reply the next route is asked. A thrown refusal is answered as JSON. */
  handle(request: Request, services: Services): Reply | undefined | Promise<Reply | undefined>
}

// Sessions travel in a header and never in a cookie, and the API itself turns away the pages of others.
const ANY_ORIGIN = { 'Access-Control-Allow-Origin': '*', 'Access-Control-Expose-Headers': 'Date' }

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

export function createRouter(routes: readonly Route[], services: Services) {
  const patterns = routes.map((route) => ({ route, pattern: patternOf(route.path) }))
  const networkOf = networkReader(services.settings.trustedProxies)
  const { origin } = new URL(services.settings.publicUrl)
  const ofPages = pageHeaders(services.settings)
  const ofAll = new Map(Object.entries(everyReplysHeaders(services.settings)))

  async function dispatch(incoming: IncomingMessage): Promise<Reply> {
    if (incoming.method === 'OPTIONS') return PREFLIGHT
    if (!incoming.url?.startsWith('/')) throw malformed('the address is not valid')
    const url = new URL(origin + incoming.url)
    const method = incoming.method === 'HEAD' ? 'GET' : incoming.method
    const token = /^Bearer (\S+)$/.exec(incoming.headers.authorization ?? '')?.[1]
    for (const { route, pattern } of patterns) {
      const match = route.method === method && pattern.exec(url.pathname)
      if (!match) continue
      const refusal = route.testersOnly && (await turnAway(incoming, services))
      if (refusal) return refusal
      const request: Request = {
        url,
        params: decoded(match.groups),
        headers: incoming.headers,
        token,
        network: networkOf(incoming),
        body: (maxBytes) => readBody(incoming, maxBytes),
        form: () => readForm(incoming),
        upload: (maxBytes, target) => readUpload(incoming, maxBytes, target),
      }
      const reply = await route.handle(request, servicesFor(services, request.network))
      if (reply) return route.testersOnly ? reply : forAnyOrigin(reply)
    }
    if (url.pathname.startsWith('/api/')) throw malformed('unknown request', 404)
    return notFoundPage()
  }

  return async (incoming: IncomingMessage, response: ServerResponse) => {
    response.setHeaders(ofAll)
    try {
      const reply = await dispatch(incoming).catch((error) => failureReply(error, incoming))
      const isPage = reply.headers['Content-Type']?.startsWith('text/html')
      await send(incoming, response, isPage ? { ...reply, headers: { ...ofPages, ...reply.headers } } : reply)
    } catch (error) {
      logFailure('Sending a reply', error)
      response.destroy()
    }
  }
}

const forAnyOrigin = (reply: Reply): Reply => ({ ...reply, headers: { ...ANY_ORIGIN, ...reply.headers } })

/** An error without a message makes the app show its maintenance alert. Whoever looks at a page is told in words. */
function failureReply(error: unknown, { headers }: IncomingMessage): Reply {
  if (error instanceof Refusal) return forAnyOrigin(jsonReply(errorBody(error), error.status))
  logFailure('A request', error)
  if (headers.accept?.includes('text/html')) return failedPage()
  return forAnyOrigin(jsonReply(errorBody({ code: ErrorCode.Internal, message: '' }), 500))
}
