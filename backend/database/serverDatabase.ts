import { Socket } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import pg from 'pg'
import { logFailure } from '../log'
import { tooBusy } from '../refusals'
import { waitingLine } from '../waitingLines'
import { type Database, IS_READ_ONLY, queriesOf, type Work } from './database'

const KEY_TAKEN = '23505'
/** Serialization failure, deadlock, and a natural key that another process may have taken first. */
const CONFLICTS = ['40001', '40P01', KEY_TAKEN]
const RELISTEN_DELAY_MS = 1000
const LISTENER_BEAT_MS = 10_000

/** Nothing waits longer: a statement, a lock, a free connection, the retries of a transaction, a caller for his turn. */
const TIME_LIMIT_MS = 15_000

/** The server also ends the connections of a process that has stalled, and so frees what they held. */
const TIME_LIMITS = {
  connectionTimeoutMillis: TIME_LIMIT_MS,
  statement_timeout: TIME_LIMIT_MS,
  idle_in_transaction_session_timeout: TIME_LIMIT_MS / 3,
  idleTimeoutMillis: TIME_LIMIT_MS / 3,
}

/** The server has answered by then, or given up. */
const LONGEST_SILENCE_MS = TIME_LIMIT_MS + 2000

/** A network can forget a connection without telling either end. What was asked there would wait for an answer for ever. */
const watched = () => {
  const socket = new Socket()
  return socket.setTimeout(LONGEST_SILENCE_MS, () => socket.destroy())
}

/** One thread serves a process's transactions, so more of them at once would each take longer. */
const READERS_AT_ONCE = 5
/** One goes on while the other waits for the database. More would undo each other's work too often. */
const WRITERS_AT_ONCE = 2
const STATEMENTS_AT_ONCE = 3

/** Whoever only reads sees the database as it was at one moment, and conflicts with nobody. */
const BEGIN_READING = 'begin isolation level repeatable read read only'
/** All who write share a lock, so that one can take it alone and conflict with nobody either. Any table will do. */
const BEGIN = 'begin isolation level serializable; lock table migration in row share mode'
const BEGIN_ALONE = 'begin isolation level serializable; lock table migration in exclusive mode'
const BEGIN_SCHEMA_CHANGE = `begin; set local statement_timeout = '30min'; select pg_advisory_xact_lock(1)`

/** After two conflicts a transaction runs alone, or it might never get through. */
const ATTEMPTS = [BEGIN, BEGIN, BEGIN_ALONE]

type Run<Result> = (client: pg.PoolClient) => Promise<Result>

const codeOf = (error: unknown) => (error instanceof pg.DatabaseError && error.code) || ''

/** A PostgreSQL server, which any number of processes may share. */
export async function openServerDatabase(connectionString: string): Promise<Database> {
  // Counts are numbers, as the embedded database answers them.
  pg.types.setTypeParser(pg.types.builtins.INT8, Number)
  const openPool = (max: number, stream: () => Socket = watched) => {
    // Statements that are asked for together travel together.
    const pool = new pg.Pool({ connectionString, ...TIME_LIMITS, max, stream, pipeline: true })
    // A broken connection fails its query and leaves the pool; unheard, its event would end the process.
    pool.on('connect', (client) => client.on('error', () => {}))
    pool.on('error', (error) => logFailure('A database connection', error))
    return pool
  }
  const statements = openPool(STATEMENTS_AT_ONCE)
  const transactions = openPool(READERS_AT_ONCE + WRITERS_AT_ONCE)
  // A change of the schema may take half an hour, and says nothing until it is done.
  const schemaChanges = openPool(1, () => new Socket())
  const statementsInTurn = waitingLine(STATEMENTS_AT_ONCE)
  const readers = waitingLine(READERS_AT_ONCE)
  const writers = waitingLine(WRITERS_AT_ONCE)
  const writingKinds = new Set<string>()
  const listeners = new Set<pg.Client>()
  let closed = false

  /** Tells too whether there was anything to commit. */
  async function attempt<Result>(client: pg.ClientBase, work: Work<Result>, begin: string) {
    let failure: unknown
    let isOver = false
    const query = async (statement: pg.QueryConfig) => {
      // After a query has failed, the work may still send others. They must not reach the next transaction.
      if (isOver) throw new Error('The transaction is over')
      try {
        return await client.query(statement)
      } catch (error) {
        // The queries that were sent along fail too, but only because of the first.
        failure ??= error
        throw error
      }
    }
    try {
      // `begin` travels with the first query, which fails if this does.
      query({ text: begin }).catch(() => {})
      const result = await work({
        ...queriesOf(query),
        script: async (text) => void (await query({ text })),
        onlyReads: begin === BEGIN_READING,
      })
      // After a failed query the server has undone everything, even if `work` has caught the error.
      if (failure) throw failure
      const [state] = [
        await client.query('select pg_current_xact_id_if_assigned() is not null as wrote; commit'),
      ].flat()
      return { result, wrote: state?.rows[0].wrote }
    } catch (error) {
      isOver = true
      await client.query('rollback').catch(() => {})
      throw failure ?? error
    }
  }

  async function write<Result>(client: pg.ClientBase, work: Work<Result>, attempts = ATTEMPTS) {
    const deadline = Date.now() + TIME_LIMIT_MS
    for (let number = 0; ; number++) {
      const begin = attempts[number % attempts.length] ?? BEGIN
      try {
        return await attempt(client, work, begin)
      } catch (error) {
        const code = codeOf(error)
        const isConflict = CONFLICTS.includes(code) && !(code === KEY_TAKEN && begin === BEGIN_ALONE)
        if (!isConflict || Date.now() > deadline) throw error
      }
    }
  }

  const transaction: Database['transaction'] = async (work, { kind, changesSchema, asker = {} } = {}) => {
    const deadline = Date.now() + TIME_LIMIT_MS
    const onConnection = async <Result>(run: Run<Result>, pool = transactions) => {
      const client = await pool.connect()
      try {
        return await run(client)
      } finally {
        client.release()
      }
    }
    const inTurn = <Result>(line: typeof readers, run: Run<Result>) =>
      line(asker, () => {
        // By then nobody waits for the answer any more, unless it is the server itself.
        if (asker.network && Date.now() > deadline) throw tooBusy()
        return onConnection(run)
      })

    if (changesSchema)
      return onConnection(
        async (client) => (await write(client, work, [BEGIN_SCHEMA_CHANGE])).result,
        schemaChanges,
      )
    if (kind && !writingKinds.has(kind)) {
      try {
        return await inTurn(readers, async (client) => (await attempt(client, work, BEGIN_READING)).result)
      } catch (error) {
        if (codeOf(error) !== IS_READ_ONLY) throw error
        writingKinds.add(kind)
      }
    }
    const { result, wrote } = await inTurn(writers, (client) => write(client, work))
    if (kind && !wrote) writingKinds.delete(kind)
    return result
  }

  /** Notifications may be rare, so only a query that is answered shows that they could still arrive. */
  async function askNowAndThen(client: pg.Client) {
    while (listeners.has(client)) {
      await sleep(LISTENER_BEAT_MS, undefined, { ref: false })
      await client.query('select')
    }
  }

  const listen: Database['listen'] = async (channel, onPayload, onGap) => {
    const client = new pg.Client({ connectionString, stream: watched })
    client.on('error', (error) => logFailure('Listening to the database', error))
    client.on('notification', ({ payload = '' }) => onPayload(payload))
    await client.connect()
    await client.query(`listen ${client.escapeIdentifier(channel)}`)
    if (closed) return client.end()
    listeners.add(client)
    askNowAndThen(client).catch(() => {})
    client.once('end', async () => {
      listeners.delete(client)
      while (!closed) {
        try {
          await listen(channel, onPayload, onGap)
          return onGap()
        } catch {
          await sleep(RELISTEN_DELAY_MS)
        }
      }
    })
  }

  const { query } = queriesOf((statement) => statements.query(statement))

  return {
    query: (statement, asker = {}) => statementsInTurn(asker, () => query(statement)),
    transaction,
    listen,
    async close() {
      closed = true
      await Promise.all([
        statements.end(),
        transactions.end(),
        schemaChanges.end(),
        ...[...listeners].map((client) => client.end()),
      ])
    },
  }
}
