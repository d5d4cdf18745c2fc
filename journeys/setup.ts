import { launchOptions } from '../scripts/browser'
import { buildWeb, WEB_FOLDER } from '../scripts/expo'
import { startRunBackend } from '../testing/flowSetup'

/** What `npm start` brings up, in a folder of its own. */
export default async function setup() {
  const [, , stopBackend] = await Promise.all([
    // First, so that it is not made for the address that the back end puts into the environment.
    buildWeb(),
    // The browser is unpacked here, once: workers that did it side by side would run a half-written file.
    launchOptions(),
    startRunBackend({ webAppFolder: WEB_FOLDER, exampleData: true }),
  ])
  return stopBackend
}
