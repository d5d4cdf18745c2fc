// The process of the test run's back end, which `startRunBackend` starts.
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { openDatabase } from '../../backend/database/openDatabase'
import { startTestBackend, temporaryFolder } from '../ownBackend/testBackend'
import { openBackstage } from './backstageDoor'

const { DATABASE_URL: databaseUrl } = process.env
const folder = await temporaryFolder()
if (!databaseUrl) {
  await (await openDatabase({ dataFolder: folder })).close()
  process.env.EMPTY_DATABASE = join(folder, 'database')
}

const backend = await startTestBackend({ databaseUrl, ...JSON.parse(process.argv[2] ?? '{}') })
const backstage = await openBackstage(backend.services)

// The test run is over, however it has ended.
process.once('disconnect', async () => {
  backstage.close()
  await backend.stop()
  await rm(folder, { recursive: true })
  process.exit()
})

process.send?.({
  EXPO_PUBLIC_ORIGIN: new URL(backend.url).origin,
  TEST_BACKSTAGE_URL: backstage.url,
  EMPTY_DATABASE: process.env.EMPTY_DATABASE,
})
