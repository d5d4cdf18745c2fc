import { buildWeb, WEB_FOLDER } from './expo'

await buildWeb()

process.env.TRYING_OUT = '1'
process.env.WEB_APP_FOLDER ??= WEB_FOLDER
await import('../backend/main')
