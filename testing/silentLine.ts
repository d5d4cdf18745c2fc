import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { expect, onTestFinished } from 'vitest'
import { backendOrigin } from './people'

/**
 * A proxy in front of the run's back end, with an origin of its own. After `fallSilent` the live connections through it
 * stay open but carry nothing in either direction, as in a lift; calls and new connections still work. For another
 * server, `silenced` is how the requests begin whose connections fall silent.
 */
export async function openLine(to = backendOrigin(), silenced = 'GET /api/events') {
  const { hostname, port } = new URL(to)
  const sockets = new Set<Socket>()
  const silencers: (() => void)[] = []

  const server = createServer((near) => {
    const far = connect(Number(port), hostname)
    const ends = [near, far] as const
    for (const [end, other] of [ends, [far, near]] as const) {
      sockets.add(end)
      end.pipe(other)
      end.on('error', () => other.destroy())
    }
    near.once('data', (request) => {
      if (!String(request).startsWith(silenced)) return
      silencers.push(() => {
        for (const end of ends) end.unpipe().resume()
      })
    })
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  onTestFinished(() => {
    for (const socket of sockets) socket.destroy()
    server.close()
  })

  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async fallSilent() {
      // A page can be seen before its live connection is there.
      await expect.poll(() => silencers.length).toBeGreaterThan(0)
      for (const silence of silencers.splice(0)) silence()
    },
  }
}
