import { randomUUID } from 'node:crypto'
import { setImmediate, setTimeout as sleep } from 'node:timers/promises'
import { afterAll, describe, expect, test } from 'vitest'
import { ownStorage } from '../../testing/ownBackend/ownStorage'
import { openLine } from '../../testing/silentLine'
import { readSettings } from '../settings'
import type { Transaction } from './database'
import { openDatabase } from './openDatabase'
import { sql } from './sql'

const storage = await ownStorage()
const settings = { ...readSettings(), ...storage.settings }
const database = await openDatabase(settings)

afterAll(async () => {
  await database.close()
  await storage.remove()
})

async function countUp({ query }: Transaction, name: string) {
  const [row] = await query<{ value: string }>(sql`select value from secret where name = ${name}`)
  const value = String(Number(row?.value ?? 0) + 1)
  await query(
    sql`insert into secret values (${name}, ${value}) on conflict (name) do update set value = ${value}`,
  )
  return value
}

test('a long line of transactions leaves the process free to hear new callers', async () => {
  let done = 0
  const name = randomUUID()
  const line = Array.from({ length: 50 }, () =>
    database.transaction((it) => countUp(it, name)).finally(() => done++),
  )
  await setImmediate()
  expect(done).toBeLessThan(5)
  expect(new Set(await Promise.all(line)).size).toBe(50)
})

test('what goes on beside a query that has failed is never written', async () => {
  const name = randomUUID()
  let late: Promise<unknown> | undefined
  const failing = database.transaction(async ({ query }) => {
    late = query(sql`select 1`)
      .then(() => sleep(100))
      .then(() => query(sql`insert into secret values (${name}, '')`.prepared()))
    await Promise.all([late, query(sql`select 1 / 0`)])
  })
  await expect(failing).rejects.toThrow('division by zero')
  await expect(late).rejects.toThrow('over')
  expect(await database.query(sql`select from secret where name = ${name}`)).toEqual([])
})

describe.runIf(settings.databaseUrl)('on a server', () => {
  test('processes that write the same at once all get through', async () => {
    const other = await openDatabase(settings)
    const name = randomUUID()
    const written = Array.from({ length: 60 }, (_, index) =>
      (index % 2 ? database : other).transaction((it) => countUp(it, name)),
    )
    expect(new Set(await Promise.all(written)).size).toBe(60)
    await other.close()
  })

  test('a connection that falls silent without closing fails what it carries, and no more', {
    timeout: 60_000,
  }, async () => {
    const { databaseUrl = '' } = settings
    const line = await openLine(databaseUrl, '')
    const { host } = new URL(line.origin)
    const other = await openDatabase({
      ...settings,
      databaseUrl: Object.assign(new URL(databaseUrl), { host }).href,
    })
    const name = randomUUID()
    const count = () => other.transaction((it) => countUp(it, name))
    await count()
    await line.fallSilent()
    await expect(count()).rejects.toThrow('terminated')
    expect(await count()).toBe('2')
    await other.close()
  })

  test('queries that are sent together fail for the first reason', async () => {
    const failing = database.transaction(({ query }) => {
      // The failure of the first query is heard of after that of the second.
      const first = query(sql`select 1 / 0`).finally(() => sleep(20))
      return Promise.all([first, query(sql`select 1`)])
    })
    await expect(failing).rejects.toThrow('division by zero')
  })

  test('a stalled process does not hold up others for good', async () => {
    const other = await openDatabase(settings)
    const name = randomUUID()
    let [hasWritten, resume] = [false, () => {}]
    const stalled = other.transaction(async (transaction) => {
      await countUp(transaction, name)
      hasWritten = true
      await new Promise<void>((resolve) => {
        resume = resolve
      })
    })
    await expect.poll(() => hasWritten).toBe(true)

    const others = Array.from({ length: 16 }, () => database.transaction((it) => countUp(it, name)))
    expect(await Promise.all(others)).toContain('16')
    resume()
    await expect(stalled).rejects.toThrow()
    await other.close()
  })

  test('work begins as the last of its kind ended', async () => {
    const kind = randomUUID()
    const begunReading: boolean[] = []
    const work = (writes: boolean) =>
      database.transaction(
        async (transaction) => {
          begunReading.push(transaction.onlyReads)
          if (writes) await countUp(transaction, kind)
        },
        { kind },
      )
    for (const writes of [false, true, true, false, false]) await work(writes)
    expect(begunReading).toEqual([true, true, false, false, false, true])
  })
})
