import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { claim } from './claim'

let parent: string
beforeAll(async () => {
  parent = await mkdtemp(join(tmpdir(), 'database-'))
})
afterAll(() => rm(parent, { recursive: true }))

const granted = (claims: PromiseSettledResult<unknown>[]) =>
  claims.filter(({ status }) => status === 'fulfilled').length

test('of those who want a folder at once, one at most gets it, however long its path is', async () => {
  const folder = join(parent, 'a-long-name-'.repeat(12), 'database')
  for (let round = 0; round < 20; round++) {
    const claims = await Promise.allSettled([1, 2, 3].map(() => claim(folder)))
    expect(granted(claims)).toBeLessThanOrEqual(1)
    for (const one of claims) if (one.status === 'fulfilled') await one.value()
  }
  const release = await claim(folder)
  await expect(claim(folder)).rejects.toThrow('Another process uses')
  await release()
  expect(await readdir(`${folder}.claims`)).toEqual([])
})

test('a former release that is still at work keeps its folder, and its note does not outlast it', async () => {
  const folder = join(parent, 'former')
  const note = `${folder}.pid`
  await writeFile(note, String(process.ppid))
  await expect(claim(folder)).rejects.toThrow(`Process ${process.ppid} may be a former release`)

  const ended = spawn(process.execPath, ['-e', ''])
  await once(ended, 'exit')
  await writeFile(note, String(ended.pid))
  await (await claim(folder))()
  expect(await readdir(parent)).not.toContain('former.pid')
})

test('a claim ends with its process, though that had no time to withdraw it', async () => {
  const folder = join(parent, 'killed')
  const hold = `import('./backend/database/claim.ts').then(async ({ claim }) => {
    await claim(${JSON.stringify(folder)})
    console.log('mine')
    setInterval(() => {}, 1000)
  })`
  const holder = spawn(process.execPath, ['--import', 'tsx', '-e', hold], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  await once(holder.stdout, 'data')
  await expect(claim(folder)).rejects.toThrow('Another process uses')

  holder.kill('SIGKILL')
  await once(holder, 'exit')
  await (await claim(folder))()
})
