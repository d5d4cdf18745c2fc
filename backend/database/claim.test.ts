import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { claim, isInContainer } from './claim'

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

test.skipIf(await isInContainer())(
  'a former release that is still at work keeps its folder, and its note does not outlast it',
  async () => {
    const folder = join(parent, 'former')
    const note = `${folder}.pid`
    await writeFile(note, String(process.ppid))
    await expect(claim(folder)).rejects.toThrow(`as process ${process.ppid}`)

    const ended = spawn(process.execPath, ['-e', ''])
    await once(ended, 'exit')
    await writeFile(note, String(ended.pid))
    await (await claim(folder))()
    expect(await readdir(parent)).not.toContain('former.pid')
  },
)

/** Claims the folder in a process of its own, and returns that and what became of it. */
async function claimElsewhere(folder: string, command = process.execPath, ...before: string[]) {
  const code = `import('./backend/database/claim.ts').then(({ claim }) => claim(${JSON.stringify(folder)})).then(
    () => setInterval(() => console.log('mine'), 100),
    ({ message }) => console.log(message))`
  const holder = spawn(command, [...before, '--import', 'tsx', '-e', code], {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, TMPDIR: join(parent, 'a-long-name-'.repeat(12)) },
  })
  const [said] = await once(holder.stdout, 'data')
  return { holder, said: String(said) }
}

test('a claim ends with its process, though that had no time to withdraw it', async () => {
  const folder = join(parent, 'killed')
  const { holder } = await claimElsewhere(folder)
  await expect(claim(folder)).rejects.toThrow('Another process uses')

  holder.kill('SIGKILL')
  await once(holder, 'exit')
  await (await claim(folder))()
})

test.runIf(process.platform === 'linux' && process.getuid?.() === 0)(
  'containers see the claims of each other, and take no number of a process for their own',
  async () => {
    const folder = join(parent, 'shared')
    const inContainer = () =>
      claimElsewhere(folder, 'unshare', '--pid', '--fork', '--mount-proc', '--kill-child', process.execPath)
    const { holder, said } = await inContainer()
    expect(said).toBe('mine\n')
    expect((await inContainer()).said).toMatch('Another process uses')
    holder.kill('SIGKILL')
    await once(holder.stdout, 'close')

    await writeFile(`${folder}.pid`, '1')
    expect((await inContainer()).said).toMatch('A former release may still use')
    await rm(`${folder}.pid`)
    await (await claim(folder))()
  },
)
