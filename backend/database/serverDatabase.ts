import { setTimeout as sleep } from 'node:timers/promises'
import pg from 'pg'
import { logFailure } from '../log'
import { waitingLines } from '../waitingLines'
import { type Database, queriesOf, type Transaction } from './database'

/** Serialization failure, deadlock, and a natural key that a transaction beside this one took first. */
const CONFLICTS = new Set(['40001', '40P01', '23505'])
const RELISTEN_DELAY_MS = 1000

/** Nothing waits longer: a statement, a lock, a free connection, the retries of a transaction. */
const TIME_LIMIT_MS = 15_000
/** Well above what a transaction takes on a busy machine, or those that have met would meet again and again. */
const LONGEST_PAUSE_MS = 2000

/** The server also ends the connections of a process that has stalled, and so frees what they held. */
const TIME_LIMITS = {
  connectionTimeoutMillis: TIME_LIMIT_MS,
  statement_timeout: TIME_LIMIT_MS,
  idle_in_transaction_session_timeout: TIME_LIMIT_MS / 2,
  idleTimeoutMillis: TIME_LIMIT_MS / 3,
  options: `-c idle_session_timeout=${TIME_LIMIT_MS / 2}`,
}

const BEGIN = 'begin isolation level serializable'
const BEGIN_SCHEMA_CHANGE = `begin; set local statement_timeout = '30min'; select pg_advisory_xact_lock(1)`

/** Thrown through a transaction that wants a turn which it does not hold. */
class TurnWanted {
  constructor(readonly subject: string) {}
}

const isConflict = (error: unknown) => error instanceof pg.DatabaseError && CONFLICTS.has(error.code ?? '')

/** A PostgreSQL server, which any number of processes may share. */
export async function openServerDatabase(connectionString: string): Promise<Database> {
  // Counts are numbers, as the embedded database answers them.
  pg.types.setTypeParser(pg.types.builtins.INT8, Number)
  const pool = new pg.Pool({ connectionString, ...TIME_LIMITS })
  const inLine = waitingLines()
  const listeners = new Set<pg.Client>()
  let closed = false

  // A broken connection fails its query and leaves the pool; unheard, its event would end the process.
  pool.on('connect', (client) => client.on('error', () => {}))
  pool.on('error', (error) => logFailure('A database connection', error))

  async function attempt<Result>(
    work: (transaction: Transaction) => Promise<Result>,
    begin: string,
    turns: readonly string[],
  ) {
    const client = await pool.connect()
    try {
      // Before the transaction begins, or it would read the state from before its wait.
      for (const subject of turns) await client.query('select pg_advisory_lock(2, hashtext($1))', [subject])
      await client.query(begin)
      const result = await work({
        ...queriesOf((statement) => client.query(statement)),
        script: async (statements) => void (await client.query(statements)),
        takeTurn(subject) {
          if (!turns.includes(subject)) throw new TurnWanted(subject)
        },
      })
      await client.query('commit')
      return result
    } catch (error) {
      await client.query('rollback').catch(() => {})
      throw error
    } finally {
      if (turns.length > 0) await client.query('select pg_advisory_unlock_all()').catch(() => {})
      client.release()
    }
  }

  const transaction: Database['transaction'] = async (work, { changesSchema = false } = {}) => {
    if (changesSchema) return attempt(work, BEGIN_SCHEMA_CHANGE, [])
    const deadline = Date.now() + TIME_LIMIT_MS
    // Always taken in the same order, so that two never wait for each other.
    let turns: string[] = []
    for (let conflicts = 0; ; ) {
      try {
        // Within a process the waiting is done here, where it takes no connection from other calls.
        return await inLine(turns, () => attempt(work, BEGIN, turns))
      } catch (error) {
        if (Date.now() > deadline) throw error
        if (error instanceof TurnWanted) turns = [...turns, error.subject].sort()
        else if (!isConflict(error)) throw error
        else await sleep(Math.random() * Math.min(5 * 3 ** conflicts++, LONGEST_PAUSE_MS))
      }
    }
  }

  const listen: Database['listen'] = async (channel, onPayload, onGap) => {
    const client = new pg.Client({ connectionString, keepAlive: true })
    client.on('error', (error) => logFailure('Listening to the database', error))
    client.on('notification', ({ payload = '' }) => onPayload(payload))
    await client.connect()
    await client.query(`listen ${client.escapeIdentifier(channel)}`)
    if (closed) return client.end()
    listeners.add(client)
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

  return {
    ...queriesOf((statement) => pool.query(statement)),
    transaction,
    listen,
    async close() {
      closed = true
      await Promise.all([pool.end(), ...[...listeners].map((client) => client.end())])
    },
  }
}
