// Holds every import of the product against the floors. Tests stand outside the house and reach any floor.
import { readdirSync, readFileSync } from 'node:fs'
import { objectionTo } from './floors'

const IMPORT = /\b(?:from|import|import\(|require\(|declare module)\s*'([^']+)'/g

const files = ['app', 'backend', 'contract', 'device']
  .flatMap((root) => readdirSync(root, { recursive: true }).map((file) => `${root}/${file}`))
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\.tsx?$/.test(file) && !file.includes('.test.'))

for (const file of files) {
  const source = readFileSync(file, 'utf8')
  for (const { 1: specifier = '', index } of source.matchAll(IMPORT)) {
    const objection = objectionTo(file, specifier)
    if (!objection) continue
    console.error(
      `${file}:${source.slice(0, index).split('\n').length} imports '${specifier}'\n  ${objection}`,
    )
    process.exitCode = 1
  }
}
