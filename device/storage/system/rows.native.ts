import { deleteDatabaseAsync, openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite'
import type { RowStorage } from './rows'

const DATABASE = 'records.db'

const LAYOUT = `
  PRAGMA journal_mode = WAL;
  CREATE TABLE IF NOT EXISTS stored_rows (
    table_name TEXT NOT NULL,
    row_key TEXT NOT NULL,
    content TEXT NOT NULL,
    PRIMARY KEY (table_name, row_key)
  ) WITHOUT ROWID;`

// Each statement takes all its rows as one JSON list, so a save crosses to the native side only a few times.
const PUT = `INSERT OR REPLACE INTO stored_rows
  SELECT value ->> 'table', value ->> 'key', value -> 'row' FROM json_each(?)`
const DELETE = `DELETE FROM stored_rows
  WHERE (table_name, row_key) IN (SELECT value ->> 'table', value ->> 'key' FROM json_each(?))`

function createStorage(): RowStorage {
  let connection: SQLiteDatabase | undefined
  let isLaidOut = false

  async function database(): Promise<SQLiteDatabase> {
    connection ??= await openDatabaseAsync(DATABASE)
    if (!isLaidOut) await connection.execAsync(LAYOUT)
    isLaidOut = true
    return connection
  }

  return {
    async readTable(table) {
      const found = await (await database()).getAllAsync<{ row_key: string; content: string }>(
        'SELECT row_key, content FROM stored_rows WHERE table_name = ?',
        table,
      )
      return found.map(({ row_key, content }) => [row_key, JSON.parse(content)])
    },

    async write(changes) {
      const opened = await database()
      await opened.withTransactionAsync(async () => {
        await opened.runAsync(PUT, JSON.stringify(changes.filter(({ row }) => row)))
        await opened.runAsync(DELETE, JSON.stringify(changes.filter(({ row }) => !row)))
      })
    },

    clear: async () => (await database()).execAsync('DELETE FROM stored_rows'),

    async destroy() {
      await connection?.closeAsync()
      connection = undefined
      isLaidOut = false
      await deleteDatabaseAsync(DATABASE)
    },
  }
}

export const rowSystem = { createStorage }
