import type { Asker } from '../waitingLines'
import type { Sql } from './sql'

/** The code with which PostgreSQL refuses to write in a transaction that only reads. */
export const IS_READ_ONLY = '25006'

export interface Queries {
  query<Row = unknown>(statement: Sql): Promise<Row[]>
}

export interface Transaction extends Queries {
  /** The first write undoes the transaction and starts it again as one that writes. */
  onlyReads: boolean
  /** Runs several statements that take no values. */
  script(statements: string): Promise<void>
}

export type Work<Result> = (transaction: Transaction) => Promise<Result>

export interface Database {
  /** A single statement. The `asker` is served in turn; by default it is the server. */
  query<Row = unknown>(statement: Sql, asker?: Asker): Promise<Row[]>
  /**
   * Transactions behave as if they ran one after the other, so their work needs no locks. The price: `work`
   * may run more than once. It must query through its transaction alone, or it waits for itself, and be short,
   * since others who write wait for their turn. Those who only read do not wait for writers: work that names its
   * `kind` (any text) begins as the last of its kind ended, reading or writing.
   * Work that `changesSchema` runs after any other of its kind, and may take long.
   */
  transaction<Result>(
    work: Work<Result>,
    options?: { kind?: string; changesSchema?: boolean; asker?: Asker },
  ): Promise<Result>
  /** Hears the NOTIFYs of all processes. `onGap` tells that some may have been missed. */
  listen(channel: string, onPayload: (payload: string) => void, onGap: () => void): Promise<void>
  close(): Promise<void>
}

/** A statement with a `name` is prepared under it when it first comes. */
export type Driver = (statement: {
  text: string
  values: unknown[]
  name?: string
}) => Promise<{ rows: unknown[] }>

/** How many statements are prepared at most, as each takes memory in every connection. Further ones run unprepared. */
const MOST_PREPARED = 200

const statementNames = new Map<string, string>()

function nameOf(text: string) {
  if (!statementNames.has(text) && statementNames.size < MOST_PREPARED)
    statementNames.set(text, `statement_${statementNames.size}`)
  return statementNames.get(text)
}

export const queriesOf = (driver: Driver): Queries => ({
  async query<Row>(statement: Sql) {
    const values: unknown[] = []
    const text = statement.compile(values)
    const { rows } = await driver({ text, values, name: statement.isPrepared ? nameOf(text) : undefined })
    return rows as Row[]
  },
})
