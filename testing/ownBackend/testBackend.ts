import { cpSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DEFAULT_HOME_PLACE, type Settings } from '../../backend/settings'
import { type Backend, startBackend } from '../../backend/startBackend'
import { freshDatabase } from './freshDatabase'

export const temporaryFolder = () => mkdtemp(join(tmpdir(), 'tolvane-'))

/** Making an empty embedded database takes seconds, so the one of the test run is copied where there is one. */
export async function freshDataFolder() {
  const folder = await temporaryFolder()
  if (process.env.EMPTY_DATABASE)
    cpSync(process.env.EMPTY_DATABASE, join(folder, 'database'), { recursive: true })
  return folder
}

/**
 * Starts a back end on a free port, with a data folder and, where `DATABASE_URL` names a server, a database of its own.
 * Both are removed when it stops. In a shared database another test's back end would run its chores, and send its
 * letters elsewhere.
 */
export async function startTestBackend(settings: Partial<Settings> = {}): Promise<Backend> {
  const dataFolder = await freshDataFolder()
  const database = 'databaseUrl' in settings ? undefined : await freshDatabase()
  const backend = await startBackend({
    port: 0,
    development: true,
    dataFolder,
    databaseUrl: database?.url,
    homePlace: DEFAULT_HOME_PLACE,
    ...settings,
  })
  return {
    ...backend,
    async stop() {
      await backend.stop()
      await database?.drop()
      await rm(dataFolder, { recursive: true, force: true })
    },
  }
}
