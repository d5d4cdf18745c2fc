import { expect, onTestFinished } from 'vitest'
import { initUser } from '../app/account/session'
import { createAppStore } from '../app/shell/createAppStore'
import { getNetworkQueue } from '../app/store/networkQueue'
import { storage } from '../app/store/storage'
import { startApp } from './app'

/** The app once its first screen is up: with the session of `as`, else with a new anonymous one. */
export async function startAppWithSession(script: Parameters<typeof startApp>[0] = {}) {
  const app = await startApp(script)
  if (script.as) await storage.setProfileId(script.as.reference.id)
  await app.dispatch(initUser())
  getNetworkQueue().drain()
  onTestFinished(() => getNetworkQueue().dropCurrentInstance())

  /** Waits for the topmost alert to say `text`, then presses its button. */
  async function answerAlert(text: string, button = 'OK') {
    const said = () =>
      app.device
        .dialogs()
        .map(({ title, message }) => `${title}\n${message}`)
        .at(-1) ?? ''
    await expect.poll(said).toContain(text)
    app.device.press(button)
  }
  return { ...app, answerAlert }
}

/** The store of the next start on the same device. */
export const restartApp = createAppStore
