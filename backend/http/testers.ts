import type { IncomingMessage } from 'node:http'
import type { Services } from '../context'
import { html } from '../pages/html'
import { notFoundPage, page } from '../pages/page'
import { digestOf, keptSecret, randomToken } from '../secrets'
import { isLoopbackHost, isPublic } from '../settings'
import type { Reply } from './reply'

/** The password that the start prints: of the example logins, and of the outbox and the stand-ins. */
export const testersPassword = async ({ settings, database }: Services) =>
  settings.examplePassword ?? keptSecret(database, 'example password', () => randomToken(9))

/**
 * Whether a request comes from this machine itself. The loopback address alone does not prove it: requests through a
 * proxy on this machine, or to a foreign name that points here, have it too.
 */
const isLocal = ({ socket, headers }: IncomingMessage) =>
  /^(::1$|(::ffff:)?127\.)/.test(socket.remoteAddress ?? '') &&
  isLoopbackHost(headers.host) &&
  !headers['x-forwarded-for'] &&
  !headers.forwarded

function passwordOf({ headers }: IncomingMessage) {
  const credentials = Buffer.from(/^Basic (\S+)$/i.exec(headers.authorization ?? '')?.[1] ?? '', 'base64')
  return String(credentials).replace(/^[^:]*:/, '')
}

/** What somebody gets in the place of a page for testers; nothing when they may see it. */
export async function turnAway(incoming: IncomingMessage, services: Services): Promise<Reply | undefined> {
  if (!services.settings.development) return notFoundPage()
  if (!isPublic(services.settings) && isLocal(incoming)) return undefined
  if (digestOf(passwordOf(incoming)) === digestOf(await testersPassword(services))) return undefined
  const reply = page('For testers', html`<p>Give any name, and the password that the start printed.</p>`, 401)
  return { ...reply, headers: { ...reply.headers, 'WWW-Authenticate': 'Basic realm="Tolvane testers"' } }
}
