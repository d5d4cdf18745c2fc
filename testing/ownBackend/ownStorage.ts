import { rm } from 'node:fs/promises'
import { freshDatabase } from './freshDatabase'
import { freshDataFolder } from './testBackend'

/**
 * Storage for back ends that a test starts itself, as settings and as the environment variables that say the same. In
 * the test run's own database they would do its chores with other files, and send its letters elsewhere.
 */
export async function ownStorage() {
  const [dataFolder, database] = await Promise.all([freshDataFolder(), freshDatabase()])
  return {
    settings: { dataFolder, databaseUrl: database?.url },
    variables: { DATA_FOLDER: dataFolder, DATABASE_URL: database?.url ?? '' },
    async remove() {
      await database?.drop()
      await rm(dataFolder, { recursive: true, force: true })
    },
  }
}
