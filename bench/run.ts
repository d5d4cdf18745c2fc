// Runs every benchmark of this folder, or the named ones: `npm run bench -- entities`.
import { readdirSync } from 'node:fs'

interface Benchmark {
  /** Prints its figures and tells whether what it guards holds. */
  measure(): boolean | Promise<boolean>
}

const known = readdirSync(new URL('.', import.meta.url))
  .filter((file) => file.endsWith('.ts') && file !== 'run.ts')
  .map((file) => file.replace(/\.ts$/, ''))
const named = process.argv.slice(2)

for (const name of named.length > 0 ? named : known) {
  if (!known.includes(name)) {
    console.error(`There is no benchmark "${name}". There are: ${known.join(', ')}`)
    process.exit(1)
  }
  console.log(`\n${name}`)
  const benchmark: Benchmark = await import(`./${name}.ts`)
  const holds = await benchmark.measure()
  console.log(holds ? '  holds' : '  DOES NOT HOLD')
  if (!holds) process.exitCode = 1
}
