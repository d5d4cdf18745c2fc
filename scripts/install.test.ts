import { spawnSync } from 'node:child_process'
import { copyFile, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

const NODE_18 = `data:text/javascript,
  Object.defineProperty(process, 'versions', { value: { ...process.versions, node: '18.20.8' } })`

test('a Node that is too old hears which one is needed, before anything is installed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'install-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  await copyFile('package.json', join(folder, 'package.json'))
  const install = ['--import', NODE_18, resolve('scripts/install.mjs')]
  const { status, stderr } = spawnSync(process.execPath, install, { cwd: folder, encoding: 'utf8' })
  expect([status, stderr]).toEqual([1, expect.stringMatching(/^Tolvane needs Node 2\d.* this is Node 18/)])
})
