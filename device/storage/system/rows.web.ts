import { deleteDB, type IDBPDatabase, openDB } from 'idb'
import type { StoredRow } from '../realmRows'
import type { RowStorage } from './rows'

const DATABASE = 'tolvane-records'

interface Layout {
  rows: { key: [table: string, key: string]; value: [key: string, row: StoredRow] }
}

function createStorage(): RowStorage | null {
  if (typeof indexedDB === 'undefined') return null
  let connection: IDBPDatabase<Layout> | undefined

  function close(): void {
    connection?.close()
    connection = undefined
  }

  async function database(): Promise<IDBPDatabase<Layout>> {
    connection ??= await openDB<Layout>(DATABASE, 1, {
      upgrade: (created) => void created.createObjectStore('rows'),
      // Another tab that deletes the database waits for this one to let go.
      blocking: close,
      terminated: close,
    })
    return connection
  }

  return {
    // A list sorts after every text, so the range holds all keys of the table.
    readTable: async (table) => (await database()).getAll('rows', IDBKeyRange.bound([table], [table, []])),

    async write(changes) {
      const transaction = (await database()).transaction('rows', 'readwrite')
      const { store, done } = transaction
      const requests = changes.map(async ({ table, key, row }) => {
        let request: Promise<unknown>
        try {
          request = row ? store.put([key, row], [table, key]) : store.delete([table, key])
        } catch (error) {
          // A request that is refused at once would leave those before it to be committed.
          transaction.abort()
          throw error
        }
        await request
      })
      await Promise.all([...requests, done])
    },

    clear: async () => (await database()).clear('rows'),

    async destroy() {
      close()
      await deleteDB(DATABASE)
    },
  }
}

export const rowSystem = { createStorage }
