import type { Sql } from './sql'

export interface Queries {
  query<Row = unknown>(statement: Sql): Promise<Row[]>
}

export interface Transaction extends Queries {
  /** Runs several statements that take no values. */
  script(statements: string): Promise<void>
}

export interface Database extends Queries {
  /**
   * Transactions behave as if they ran one after the other, so their work needs no locks. The price: `work`
   * may run more than once. It must query through its transaction alone, or it waits for itself.
   * With `alone` no other transaction runs beside it.
   */
  transaction<Result>(
    work: (transaction: Transaction) => Promise<Result>,
    options?: { alone?: boolean },
  ): Promise<Result>
  /** Hears the NOTIFYs of all processes. `onGap` tells that some may have been missed. */
  listen(channel: string, onPayload: (payload: string) => void, onGap: () => void): Promise<void>
  close(): Promise<void>
}

interface Driver {
  query(text: string, parameters: unknown[]): Promise<{ rows: unknown[] }>
}

export const queriesOf = (driver: Driver): Queries => ({
  async query<Row>(statement: Sql) {
    const parameters: unknown[] = []
    const { rows } = await driver.query(statement.compile(parameters), parameters)
    return rows as Row[]
  },
})
