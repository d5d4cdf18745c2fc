import type { PresencePayload } from '../../contract/wire/channels'
import type { Queries } from '../database/database'
import { type Sql, sql } from '../database/sql'
import { markSeen } from '../people/people'
import { broadcast } from './broadcast'

export const NOTE_ALIVE_MS = 30_000

/** The connections of a process that was killed stop counting after a few missed notes. */
export const isAlive = sql`alive_at > now() - interval '100 seconds'`

export const hasConnection = (personId: Sql) =>
  sql`exists (select from event_connection where person_id = ${personId} and ${isAlive})`

export const publishPresence = (queries: Queries, personId: string, payload: PresencePayload) =>
  broadcast(queries, { kind: 'payload', channels: [personId], payload })

export async function noteConnected({ query }: Queries, connectionId: string, personId: string) {
  await query(sql`insert into event_connection (id, person_id) values (${connectionId}, ${personId})`)
}

export async function noteAlive(queries: Queries, connectionIds: readonly string[]) {
  const alive = await queries.query<{ person_id: string }>(
    sql`update event_connection set alive_at = now() where id = any(${connectionIds}) returning person_id`,
  )
  await markSeen(
    queries,
    alive.map(({ person_id }) => person_id),
  )
}

export async function noteDisconnected(queries: Queries, connectionId: string, personId: string) {
  await queries.query(sql`delete from event_connection where id = ${connectionId}`)
  await markSeen(queries, [personId])
  const others = await queries.query(sql`select 1 where ${hasConnection(sql`${personId}`)}`)
  if (others.length === 0) await publishPresence(queries, personId, { event: 'offline' })
}
