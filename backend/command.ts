import { createServices, type Services } from './context'
import { openDatabase } from './database/openDatabase'
import type { Settings } from './settings'

/** For a command that works on the database without serving anybody. */
export async function runCommand(settings: Settings, work: (services: Services) => Promise<void>) {
  const database = await openDatabase(settings)
  try {
    const publicUrl = settings.publicUrl ?? `http://localhost:${settings.port}/`
    const services = await createServices({ ...settings, publicUrl }, database)
    await work(services)
    await services.backgroundDone()
  } finally {
    await database.close()
  }
}
