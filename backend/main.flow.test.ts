import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { expect, onTestFinished, test } from 'vitest'
import { backendProcesses } from '../testing/ownBackend/backendProcess'
import { ownStorage } from '../testing/ownBackend/ownStorage'
import { anonymousPerson, Client, type Person } from '../testing/people'
import { openDatabase } from './database/openDatabase'
import { identifier, sql } from './database/sql'
import { exampleListings } from './seed/exampleListings'
import { readSettings } from './settings'

/** Processes that share their storage, until the test ends. */
async function ownProcesses(variables: Record<string, string> = { EXAMPLE_DATA: '0' }) {
  const storage = await ownStorage()
  const processes = backendProcesses({ ...storage.variables, PORT: '0', ...variables })
  onTestFinished(async () => {
    await processes.killAll()
    await storage.remove()
  })
  return processes
}

const count = { name: 'tolvane:incrementRejectPushCount' }
const countOf = ({ id }: Person) => sql`select rejected_push_count as count from person where id = ${id}`

test('a kill in the middle of writes loses nothing answered, halves nothing and doubles nothing', async () => {
  const { environment, start } = await ownProcesses()
  const first = await start()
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

  const second = await start()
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

test('a request that is under way when the server stops is answered, however many signals come', async () => {
  const { origin, end } = await (await ownProcesses()).start()
  const call = request(`${origin}/api/fn`, { method: 'POST', headers: { Expect: '100-continue' } })
  call.flushHeaders()
  await once(call, 'continue')
  const exited = end('SIGTERM')
  await expect.poll(() => fetch(origin).catch(() => 'stopping')).toBe('stopping')
  end('SIGTERM')

  call.end(JSON.stringify({ name: 'tolvane:getServerTimeInSec' }))
  const [answer]: IncomingMessage[] = await once(call, 'response')
  expect(answer?.statusCode).toBe(200)
  answer?.resume()
  expect(await exited).toEqual([0, null])
})

test.runIf(process.env.DATABASE_URL)('processes on one database share call ids and channels', async () => {
  const { environment, start } = await ownProcesses()
  const [one, other] = await Promise.all([start(), start()])
  const [person, pest] = await Promise.all([anonymousPerson(one.origin), anonymousPerson(one.origin)])
  const elsewhere = new Client(person.token, other.origin)
  const callIds = Array.from({ length: 20 }, () => randomUUID())
  await Promise.all(callIds.flatMap((id) => [person.post('fn', count, id), elsewhere.post('fn', count, id)]))
  const database = await openDatabase(readSettings(environment))
  expect(await database.query(countOf(person))).toEqual([{ count: 20 }])
  await database.close()

  const listener = await elsewhere.subscribe(person.channel)
  await pest.call('tolvane:block_user', { tolvane_user_typed_id: person.reference.id })
  await expect.poll(() => listener.payloads).toHaveLength(1)
  await person.logOut()
  await listener.closed
})

test.runIf(process.env.DATABASE_URL)(
  'two processes make one first start on a database whose owner has no other right, and it can be restored',
  async () => {
    const { environment, start } = await ownProcesses({ EXAMPLE_DATA: '1' })
    for (const { origin, end } of await Promise.all([start(), start()])) {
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
  },
)
