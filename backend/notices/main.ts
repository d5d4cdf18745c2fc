import { runCommand } from '../command'
import { readSettings } from '../settings'
import { announce } from './announcement'

const text = process.argv.slice(2).join(' ').trim()
if (!text) throw new Error('Give the text: npm run announce -- "…"')
const devices = await runCommand(readSettings(), (services) => announce(services, text))
console.log(`Devices that the announcement has been sent to: ${devices}`)
