// Installs the packages unless those of the present lock file are there. Runs before anything is installed.
import { execSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

const stamp = 'node_modules/.installed-from'
const digest = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')

if (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== digest) {
  execSync('npm install --include=dev --no-save --no-audit --no-fund', { stdio: 'inherit' })
  writeFileSync(stamp, digest)
}
