// npm run support -- you@example.com, npm run close -- <link>…, npm run suspend -- <link>…; each with --undo.
import { answerInTerminal, runCommand } from '../command'
import { readSettings } from '../settings'
import { commands, readOrder } from './commands'

await answerInTerminal(async () => {
  const { name, targets, isUndone } = readOrder(process.argv.slice(2), process.env.npm_config_undo)
  return runCommand(readSettings(), async (services) => {
    for (const target of targets) await answerInTerminal(() => commands[name](services, target, isUndone))
    return undefined
  })
})
