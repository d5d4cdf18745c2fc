import type { Settings } from '../backend/settings'
import { openBackstage } from './backstageDoor'
import { startTestBackend } from './testBackend'

/** Starts the one back end of a run. The tests' processes, and the app in them, find it in the environment. */
export async function startRunBackend(settings?: Partial<Settings>) {
  const backend = await startTestBackend({ databaseUrl: process.env.DATABASE_URL || undefined, ...settings })
  const backstage = await openBackstage(backend.services)
  process.env.EXPO_PUBLIC_ORIGIN = new URL(backend.url).origin
  process.env.TEST_BACKSTAGE_URL = backstage.url
  return async () => {
    // A later build of this process would be made for a back end that is gone.
    delete process.env.EXPO_PUBLIC_ORIGIN
    backstage.close()
    await backend.stop()
  }
}

export default () => startRunBackend()
