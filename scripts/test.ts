// All tests but the journeys, as two runs side by side: one run of all takes longer, however many workers it has.
import { type SpawnOptions, spawn } from 'node:child_process'
import { once } from 'node:events'
import { text } from 'node:stream/consumers'

const run = (command: string, stdio: SpawnOptions['stdio']) => spawn(command, { shell: true, stdio })

const embedded = run('vitest run --project flows --maxWorkers 60% 2>&1', ['ignore', 'pipe', 'inherit'])
const server = run(
  'tsx scripts/withPostgres.ts vitest run --project postgres --project unit --maxWorkers 60%',
  'inherit',
)
const [printed, ...ends] = await Promise.all([
  embedded.stdout && text(embedded.stdout),
  once(embedded, 'exit'),
  once(server, 'exit'),
])
console.log(printed)
process.exitCode = ends.every(([code]) => code === 0) ? 0 : 1
