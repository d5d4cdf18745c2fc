// npm run support -- you@example.com, npm run close -- <link>, npm run suspend -- <link>; each with --undo.
import { parseArgs } from 'node:util'
import { runCommand } from '../command'
import { readSettings } from '../settings'
import { commands } from './commands'

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: { undo: { type: 'boolean', default: false } },
})
const [name, target = ''] = positionals as [keyof typeof commands, string?]

try {
  if (!target && !(name === 'support' && values.undo))
    throw new Error(`Say for what: npm run ${name} -- ${name === 'support' ? 'you@example.com' : '<link>'}`)
  console.log(await runCommand(readSettings(), (services) => commands[name](services, target, values.undo)))
} catch (error) {
  console.error(error instanceof Error ? error.message : error)
  process.exitCode = 1
}
