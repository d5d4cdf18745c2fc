import { answerInTerminal, runCommand } from '../command'
import { readSettings } from '../settings'
import { announce } from './announcement'

const text = process.argv.slice(2).join(' ').trim()

await answerInTerminal(async () => {
  if (!text) throw new Error('Give the text: npm run announce -- "…"')
  const devices = await runCommand(readSettings(), (services) => announce(services, text))
  return `Devices that the announcement has been sent to: ${devices}`
})
