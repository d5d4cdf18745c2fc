import { buildWeb, WEB_FOLDER } from '../scripts/expo'
import { startRunBackend } from '../testing/flowSetup'
import { launchOptions } from './browser'

/** What `npm start` brings up, in a folder of its own. */
export default async function setup() {
  // The browser is unpacked here, once: workers that did it side by side would run a half-written file.
  await Promise.all([buildWeb(), launchOptions()])
  return startRunBackend({ webAppFolder: WEB_FOLDER, exampleData: true })
}
