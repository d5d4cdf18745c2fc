import { statfsSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openEmbeddedDatabase } from './embeddedDatabase'
import { sql } from './sql'

vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>()
  return { ...fs, statfsSync: vi.fn(fs.statfsSync) }
})

test('while the disk is nearly full everything can be read and nothing written', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'database-'))
  const database = await openEmbeddedDatabase(join(folder, 'database'))
  onTestFinished(async () => {
    await database.close()
    await rm(folder, { recursive: true })
  })
  const write = () => database.transaction(({ query }) => query(sql`insert into thing values (1)`))
  const count = async () => (await database.query(sql`select from thing`)).length
  await database.query(sql`create table thing (id integer)`)
  await write()

  const room = statfsSync(folder)
  vi.mocked(statfsSync).mockReturnValue({ ...room, bavail: 1 })
  await expect(write()).rejects.toThrow('disk has less than')
  expect(await count()).toBe(1)
  vi.mocked(statfsSync).mockReturnValue(room)
  await write()
  expect(await count()).toBe(2)
})
