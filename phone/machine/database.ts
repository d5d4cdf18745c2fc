import sqlite, { type JSValue } from 'node-sqlite3-wasm'
import type { Machine } from '../native/machine'

/** The phone's one SQL database, in memory. */
export function openDatabase(): Machine['database'] & { close(): void } {
  let database = new sqlite.Database()
  return {
    reset() {
      database.close()
      database = new sqlite.Database()
    },
    run: (script) => database.exec(script),
    isInTransaction: () => database.inTransaction,
    query: (statement, values) => database.all(statement, values as JSValue[]),
    close: () => database.close(),
  }
}
