import type { TestProject } from 'vitest/node'
import { buildForPhone } from '../phone/bundle'
import { launchOptions } from '../scripts/browser'
import { buildWeb, WEB_FOLDER } from '../scripts/expo'
import { startRunBackend } from '../testing/run/flowSetup'

/** What `npm start` brings up, in a folder of its own. */
export default async function setup({ config }: TestProject) {
  const [{ variables, stop }] = await Promise.all([
    startRunBackend({ webAppFolder: WEB_FOLDER, exampleData: true }),
    buildWeb(),
    buildForPhone(),
    // The browser is unpacked here, once: workers that did it side by side would run a half-written file.
    launchOptions(),
  ])
  config.env = { ...config.env, ...variables }
  return stop
}
