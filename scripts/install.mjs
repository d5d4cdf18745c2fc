// Installs the packages unless those of the present lock file are there. Runs before anything is installed, and on
// any Node, if only to say that it is too old: so without younger syntax.
import { execSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

const needed = JSON.parse(readFileSync('package.json', 'utf8')).engines.node.replace('>=', '')
const present = process.versions.node
if (present.localeCompare(needed, 'en', { numeric: true }) < 0) {
  console.error(`Tolvane needs Node ${needed} or later, and this is Node ${present}. See https://nodejs.org`)
  process.exit(1)
}

const stamp = 'node_modules/.installed-from'
const lock = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')
// Some packages come as programs for one system, and are left out on a Node that is too old for them.
const origin = [lock, process.platform, process.arch, present.split('.')[0]].join(' ')

if (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== origin) {
  // The lock file names every package by its content, so npm need not ask whether a kept one is still the latest.
  execSync('npm install --include=dev --no-save --no-audit --no-fund --prefer-offline', { stdio: 'inherit' })
  writeFileSync(stamp, origin)
}
