import { setTimeout as sleep } from 'node:timers/promises'
import pg from 'pg'
import { logFailure } from '../log'
import { type Database, queriesOf, type Transaction } from './database'

/** Serialization failure, deadlock, and a natural key that a transaction beside this one took first. */
const CONFLICTS = new Set(['40001', '40P01', '23505'])
const TRIES_SIDE_BY_SIDE = 3
const RELISTEN_DELAY_MS = 1000

const BEGIN_SIDE_BY_SIDE =
  'begin isolation level serializable; lock table transaction_gate in access share mode'

/** Single statements pass no gate. At this level a transaction waits for them instead of failing. */
const BEGIN_ALONE =
  'begin isolation level read committed; lock table transaction_gate in access exclusive mode'

/** A PostgreSQL server, which any number of processes may share. */
export async function openServerDatabase(connectionString: string): Promise<Database> {
  // Counts are numbers, as the embedded database answers them.
  pg.types.setTypeParser(pg.types.builtins.INT8, Number)
  const pool = new pg.Pool({ connectionString })
  const listeners = new Set<pg.Client>()
  let closed = false

  // A broken connection fails its query and leaves the pool; unheard, its event would end the process.
  pool.on('connect', (client) => client.on('error', () => {}))
  pool.on('error', (error) => logFailure('A database connection', error))

  // Every transaction passes this gate; one that locks it exclusively runs alone and cannot conflict.
  await pool.query('select pg_advisory_xact_lock(1); create table if not exists transaction_gate ()')

  async function attempt<Result>(work: (transaction: Transaction) => Promise<Result>, alone: boolean) {
    const client = await pool.connect()
    try {
      await client.query(alone ? BEGIN_ALONE : BEGIN_SIDE_BY_SIDE)
      const result = await work({
        ...queriesOf((statement) => client.query(statement)),
        script: async (statements) => void (await client.query(statements)),
      })
      await client.query('commit')
      return result
    } catch (error) {
      await client.query('rollback').catch(() => {})
      throw error
    } finally {
      client.release()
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
    async transaction(work, { alone = false } = {}) {
      for (let tries = 0; !alone && tries < TRIES_SIDE_BY_SIDE; tries++) {
        try {
          return await attempt(work, false)
        } catch (error) {
          if (!(error instanceof pg.DatabaseError && CONFLICTS.has(error.code ?? ''))) throw error
          await sleep(Math.random() * 10 * 2 ** tries)
        }
      }
      return attempt(work, true)
    },
    listen,
    async close() {
      closed = true
      await Promise.all([pool.end(), ...[...listeners].map((client) => client.end())])
    },
  }
}
