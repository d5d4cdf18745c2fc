import sqlite, { type JSValue } from 'node-sqlite3-wasm'
import type { Database } from '../native/machine'

export function openDatabase(): Database {
  let database = new sqlite.Database()
  return {
    reset() {
      database.close()
      database = new sqlite.Database()
    },
    run: (script) => database.exec(script),
    isInTransaction: () => database.inTransaction,
    query: (statement, values) => database.all(statement, values as JSValue[]),
  }
}
