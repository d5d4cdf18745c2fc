import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { writeDefaultPictures } from './assets/defaultPictures'
import { EventHub } from './channels/EventHub'
import { startChores } from './chores'
import { createServices, type Services } from './context'
import { openDatabase } from './database/openDatabase'
import { createRouter } from './http/router'
import { routes } from './routes'
import { fillFirstData } from './seed/firstData'
import type { Settings } from './settings'

const STOP_GRACE_MS = 3000

export interface Backend {
  /** The public root address, ending in a slash. */
  url: string
  /** For the process that started it: first data, tests, measurements. */
  services: Services
  stop(): Promise<void>
}

export async function startBackend(settings: Settings): Promise<Backend> {
  const database = await openDatabase(settings)
  const server = createServer()
  try {
    await once(server.listen(settings.port, settings.host), 'listening')
    // The port is known only now; requests that come before all is ready wait for it.
    const { port } = server.address() as AddressInfo
    const url = (settings.publicUrl ?? `http://localhost:${port}`).replace(/\/?$/, '/')
    const ready = createServices({ ...settings, publicUrl: url }, database).then(prepare)

    server.on('request', (request, response) =>
      ready.then(
        ({ route }) => route(request, response),
        () => response.destroy(),
      ),
    )
    server.on('upgrade', (request, stream, head) => {
      const drop = () => stream.destroy()
      stream.on('error', drop)
      if (request.url === '/api/events') ready.then(({ hub }) => hub.upgrade(request, stream, head), drop)
      else drop()
    })

    const { services, hub } = await ready
    const stopChores = startChores(services)
    return {
      url,
      services,
      async stop() {
        stopChores()
        await Promise.all([closeServer(server), hub.close()])
        await services.backgroundDone()
        await database.close()
      },
    }
  } catch (error) {
    server.close()
    await database.close()
    throw error
  }
}

async function prepare(services: Services) {
  await writeDefaultPictures(services.settings)
  await fillFirstData(services)
  const hub = new EventHub(services)
  await hub.listen()
  return { services, hub, route: createRouter(routes, services) }
}

/** Requests that are under way get a moment to finish. */
async function closeServer(server: Server) {
  const impatience = setTimeout(() => server.closeAllConnections(), STOP_GRACE_MS)
  await new Promise((closed) => server.close(closed))
  clearTimeout(impatience)
}
