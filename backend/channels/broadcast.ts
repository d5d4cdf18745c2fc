import { randomUUID } from 'node:crypto'
import type { PushNotification } from '../../contract/wire/channels'
import type { Database, Queries } from '../database/database'
import { sql } from '../database/sql'

/** What one process tells all processes, itself included. */
export type Broadcast =
  /** A connection gets the payload once, on the first of the channels to which it listens. */
  | { kind: 'payload'; channels: string[]; payload: unknown; onlyFor?: string[] }
  /** `letters` names, by session, the pushes that need not be sent by other means once the notification has arrived. */
  | {
      kind: 'notification'
      sessions: string[]
      notification: PushNotification
      letters?: Record<string, string>
    }
  | { kind: 'ended'; sessions: string[] }

const CHANNEL = 'broadcast'

/** A NOTIFY carries less than 8000 bytes. */
const PIECE_LENGTH = 7800

/** Tells all processes, in this order, when the transaction commits, and not at all when it does not. */
export async function broadcast({ query }: Queries, ...messages: Broadcast[]): Promise<void> {
  if (messages.length === 0) return
  const text = Buffer.from(JSON.stringify(messages)).toString('base64')
  const count = Math.ceil(text.length / PIECE_LENGTH)
  // PostgreSQL drops equal notifications of one transaction; the id keeps them apart.
  const id = randomUUID()
  const pieces = Array.from(
    { length: count },
    (_, index) =>
      `${id} ${count - index - 1} ${text.slice(index * PIECE_LENGTH, (index + 1) * PIECE_LENGTH)}`,
  )
  await query(sql`select pg_notify(${CHANNEL}, piece) from unnest(${pieces}::text[]) piece`.prepared())
}

/** The notifications of a transaction arrive in order and with no others between them. */
export function hearBroadcasts(
  database: Database,
  onMessage: (message: Broadcast) => void,
  onGap: () => void,
) {
  let current = { id: '', text: '' }
  return database.listen(
    CHANNEL,
    (notification) => {
      const [id = '', remaining, piece] = notification.split(' ')
      current = { id, text: (id === current.id ? current.text : '') + piece }
      if (remaining !== '0') return
      for (const message of JSON.parse(Buffer.from(current.text, 'base64').toString())) onMessage(message)
    },
    onGap,
  )
}
