import { buildWeb, WEB_FOLDER } from '../scripts/expo'
import { startRunBackend } from '../testing/flowSetup'

/** What `npm start` brings up, in a folder of its own. */
export default async function setup() {
  await buildWeb()
  return startRunBackend({ webAppFolder: WEB_FOLDER, exampleData: true })
}
