import { once } from 'node:events'
import type { Server } from 'node:http'
import { type AddressInfo, createServer } from 'node:net'
import type { Settings } from '../settings'

const STOP_GRACE_MS = 3000
/**
 * How long an idle connection stays open. Proxies and clients give up theirs sooner: a request that met the end of one
 * would be lost.
 */
const IDLE_CONNECTION_MS = 75_000
/** Requests can come without waiting for the answers to those before. All are read at once, and would fill the memory. */
const MOST_REQUESTS_PER_CONNECTION = 100
const NO_IPV6 = ['EADDRNOTAVAIL', 'EAFNOSUPPORT']

function refuse({ message }: Error): never {
  throw new Error(`Nothing can be served where PORT and LISTEN_HOST say: ${message}`)
}

/** Clients differ in which of the two loopback addresses they take "localhost" for, so it is served on both. */
export async function listen(server: Server, { port: wantedPort, host }: Pick<Settings, 'port' | 'host'>) {
  server.keepAliveTimeout = IDLE_CONNECTION_MS
  server.maxRequestsPerSocket = MOST_REQUESTS_PER_CONNECTION
  const twin = createServer({ allowHalfOpen: true, noDelay: true }, (socket) =>
    server.emit('connection', socket),
  )
  await once(server.listen(wantedPort, host === 'localhost' ? '127.0.0.1' : host), 'listening').catch(refuse)
  const { port } = server.address() as AddressInfo
  if (host === 'localhost') {
    await once(twin.listen(port, '::1'), 'listening').catch((error) => {
      if (NO_IPV6.includes(error.code)) return
      server.close()
      refuse(error)
    })
  }

  return {
    port,
    /** Requests that are under way get a moment to finish. */
    async close() {
      // Each connection ends with its last answer.
      server.keepAliveTimeout = 1
      const impatience = setTimeout(() => server.closeAllConnections(), STOP_GRACE_MS)
      await Promise.all([server, twin].map((listener) => new Promise((closed) => listener.close(closed))))
      clearTimeout(impatience)
    },
  }
}
