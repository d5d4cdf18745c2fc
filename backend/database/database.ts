import type { Sql } from './sql'

export interface Queries {
  query<Row = unknown>(statement: Sql): Promise<Row[]>
}

export interface Turns {
  /**
   * Work that names the same subject (a typed id) takes turns, so that a busy chat or listing wastes nothing on
   * conflicts. It is for speed, never for correctness. The first time it may undo the transaction, wait and
   * start it again. So: early, and not inside a `try`.
   */
  takeTurn(subject: string): void
}

export interface Transaction extends Queries, Turns {
  /** Runs several statements that take no values. */
  script(statements: string): Promise<void>
}

export interface Database extends Queries {
  /**
   * Transactions behave as if they ran one after the other, so their work needs no locks. The price: `work`
   * may run more than once. It must query through its transaction alone, or it waits for itself.
   * Work that `changesSchema` runs once, after any other of its kind, and may take long.
   */
  transaction<Result>(
    work: (transaction: Transaction) => Promise<Result>,
    options?: { changesSchema?: boolean },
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

/** Each takes memory in every connection; further ones run unprepared. */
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
