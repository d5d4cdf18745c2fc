import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DEFAULT_HOME_PLACE, type Settings } from '../backend/settings'
import { type Backend, startBackend } from '../backend/startBackend'

export const temporaryFolder = () => mkdtemp(join(tmpdir(), 'tolvane-'))

/** A back end on a free port with a folder that goes when it stops; on `DATABASE_URL` when that is set. */
export async function startTestBackend(settings: Partial<Settings> = {}): Promise<Backend> {
  const dataFolder = await temporaryFolder()
  const databaseUrl = process.env.DATABASE_URL || undefined
  const backend = await startBackend({
    port: 0,
    development: true,
    dataFolder,
    databaseUrl,
    homePlace: DEFAULT_HOME_PLACE,
    ...settings,
  })
  return {
    ...backend,
    async stop() {
      await backend.stop()
      await rm(dataFolder, { recursive: true, force: true })
    },
  }
}
