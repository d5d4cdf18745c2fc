import { rm } from 'node:fs/promises'
import { freshDatabase } from './freshDatabase'
import { freshDataFolder } from './testBackend'

/**
 * Where back ends that a test starts keep everything, as settings and as the variables that say the same. On the
 * database of the run they would do its chores with other files, and send its letters elsewhere.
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
