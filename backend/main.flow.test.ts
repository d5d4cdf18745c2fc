import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { afterAll, expect, test } from 'vitest'
import { backendProcesses } from '../testing/backendProcess'
import { backstage, runSql } from '../testing/backstage'
import { anonymousPerson, Client, type Person } from '../testing/people'
import { temporaryFolder } from '../testing/testBackend'
import { openDatabase } from './database/openDatabase'
import { sql } from './database/sql'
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
}, 180_000)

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
