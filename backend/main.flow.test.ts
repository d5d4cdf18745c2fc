import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import { backendProcesses } from '../testing/backendProcess'
import { backstage, runSql } from '../testing/backstage'
import { freshDatabase } from '../testing/freshDatabase'
import { anonymousPerson, Client, type Person } from '../testing/people'
import { temporaryFolder } from '../testing/testBackend'
import { openDatabase } from './database/openDatabase'
import { identifier, sql } from './database/sql'
import { exampleListings } from './seed/exampleListings'
import { readSettings } from './settings'

const dataFolder = await temporaryFolder()
const { environment, start: startProcess, killAll } = backendProcesses({ PORT: '0', DATA_FOLDER: dataFolder })

afterAll(async () => {
  killAll()
  await rm(dataFolder, { recursive: true, force: true })
})

const count = { name: 'tolvane:incrementRejectPushCount' }
const countOf = ({ id }: Person) => sql`select rejected_push_count as count from person where id = ${id}`

test('a kill in the middle of writes loses nothing answered, halves nothing and doubles nothing', async () => {
  const first = await startProcess()
  const counter = await anonymousPerson(first.origin)
  const [signedUp, callIds]: [Person[], string[]] = [[], []]
  const writeUntilKilled = async () => {
    for (;;) {
      const callId = randomUUID()
      callIds.push(callId)
      await counter.post('fn', count, callId)
      signedUp.push(await anonymousPerson(first.origin))
    }
  }
  const writers = Promise.allSettled(Array.from({ length: 8 }, writeUntilKilled))
  await expect.poll(() => signedUp.length, { timeout: 60_000 }).toBeGreaterThan(30)
  await first.end('SIGKILL')
  await writers

  const second = await startProcess()
  for (const { token, id } of signedUp) {
    expect((await new Client(token, second.origin).call('tolvane:get_myself')).priv_user._id).toBe(id)
  }
  for (const callId of callIds) await new Client(counter.token, second.origin).post('fn', count, callId)
  expect(await second.end('SIGTERM')).toEqual([0, null])

  const database = await openDatabase(readSettings(environment))
  const counted = await database.query(countOf(counter))
  const halves = await database.query(
    sql`select id from person where id not in (select _id from tolvane_user)`,
  )
  await database.close()
  expect(counted).toEqual([{ count: callIds.length }])
  expect(halves).toEqual([])
})

test.runIf(process.env.DATABASE_URL)('processes on one database share call ids and channels', async () => {
  const [person, other] = await Promise.all([anonymousPerson(), startProcess()])
  const elsewhere = new Client(person.token, other.origin)
  const callIds = Array.from({ length: 20 }, () => randomUUID())
  await Promise.all(callIds.flatMap((id) => [person.post('fn', count, id), elsewhere.post('fn', count, id)]))
  expect(await runSql`select rejected_push_count as count from person where id = ${person.id}`).toEqual([
    { count: 20 },
  ])

  const listener = await elsewhere.subscribe(person.channel)
  await backstage.publishToPerson(person.id, { action: 'action_user_added_to_group' })
  await expect.poll(() => listener.payloads).toHaveLength(1)
  await person.logOut()
  await listener.closed
  await other.end('SIGTERM')
})

test.runIf(process.env.DATABASE_URL)(
  'two processes make one first start on a database whose owner has no other right, and it can be restored',
  async () => {
    const fresh = await freshDatabase()
    const { environment, start, killAll } = backendProcesses({
      PORT: '0',
      DATA_FOLDER: dataFolder,
      DATABASE_URL: fresh?.url ?? '',
    })
    const processes = await Promise.all([start(), start()]).finally(() => onTestFinished(killAll))
    for (const { origin, end } of processes) {
      await anonymousPerson(origin)
      await end('SIGTERM')
    }

    // A restore computes every column and index anew, and does so with an empty search path.
    const database = await openDatabase(readSettings(environment))
    expect(await database.query(sql`select from product`)).toHaveLength(exampleListings.length)
    await database.transaction(async ({ query, script }) => {
      await script(`set local search_path = ''`)
      const tables = await query<{ name: string }>(sql`
        select table_name as name from information_schema.columns
        where table_schema = 'public' and column_name = 'fields'`)
      for (const { name } of tables) {
        await query(sql`update public.${identifier(name)} set fields = fields`)
        await query(sql`reindex table public.${identifier(name)}`)
      }
    })
    await database.close()
    await fresh?.drop()
  },
)
