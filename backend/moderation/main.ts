// npm run support -- you@example.com, npm run close -- <link>, npm run suspend -- <link>; each with --undo.
import { parseArgs } from 'node:util'
import { answerInTerminal, runCommand } from '../command'
import { readSettings } from '../settings'
import { commands } from './commands'

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: { undo: { type: 'boolean', default: false } },
})
const [name, target = ''] = positionals as [keyof typeof commands, string?]

await answerInTerminal(async () => {
  if (!target && !(name === 'support' && values.undo))
    throw new Error(`Say for what: npm run ${name} -- ${name === 'support' ? 'you@example.com' : '<link>'}`)
  return runCommand(readSettings(), (services) => commands[name](services, target, values.undo))
})
