import { createServer } from 'node:http'
import { writeDefaultPictures } from './assets/defaultPictures'
import { EventHub } from './channels/EventHub'
import { startChores } from './chores'
import { createServices, type Services } from './context'
import { openDatabase } from './database/openDatabase'
import { listen } from './http/listen'
import { createRouter } from './http/router'
import { openNetworkDatabase } from './places/networkPlaces'
import { routes } from './routes'
import { fillFirstData } from './seed/firstData'
import type { Settings } from './settings'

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
  let closeServer = async () => {}
  try {
    const { port, close } = await listen(server, settings)
    closeServer = close
    // The port is known only now; requests that come before all is ready wait for it.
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
        await Promise.all([closeServer(), hub.close()])
        await services.backgroundDone()
        await database.close()
      },
    }
  } catch (error) {
    await closeServer()
    await database.close()
    throw error
  }
}

async function prepare(services: Services) {
  await openNetworkDatabase(services.settings)
  await writeDefaultPictures(services.settings)
  await fillFirstData(services)
  const hub = new EventHub(services)
  await hub.listen()
  return { services, hub, route: createRouter(routes, services) }
}
