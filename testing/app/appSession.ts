import { expect, onTestFinished } from 'vitest'
import { initUser } from '../../app/account/session/session'
import { createAppStore } from '../../app/shell/createAppStore'
import { getNetworkQueue } from '../../app/store/networkQueue'
import { storage } from '../../app/store/storage/storage'
import type { TestDevice } from '../../device/testing'
import { startApp } from './startApp'

/** The app once its first screen is up: with the session of `as`, else with a new anonymous one. */
export async function startAppWithSession(script: Parameters<typeof startApp>[0] = {}) {
  const app = await startApp(script)
  if (script.as) await storage.setProfileId(script.as.reference.id)
  await app.dispatch(initUser())
  getNetworkQueue().drain()
  onTestFinished(() => getNetworkQueue().dropCurrentInstance())

  return { ...app, answerAlert: alertAnswerer(app.device) }
}

/** Makes a function that waits for the topmost alert to say `text`, then presses its button. */
export const alertAnswerer =
  (device: TestDevice) =>
  async (text: string, button = 'OK') => {
    const said = () =>
      device
        .dialogs()
        .map(({ title, message }) => `${title}\n${message}`)
        .at(-1) ?? ''
    await expect.poll(said).toContain(text)
    device.press(button)
  }

/** Starts the app anew on the same device, with a new store. */
export const restartApp = createAppStore
