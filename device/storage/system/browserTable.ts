import { type IDBPDatabase, openDB } from 'idb'

const STORE = 'values'

/** Values by key in an IndexedDB database of their own, or in memory where the browser refuses that. */
export function browserTable<Value>(name: string) {
  const memory = new Map<string, Value>()
  let database: Promise<IDBPDatabase> | undefined

  async function using<Result>(work: (opened: IDBPDatabase) => Promise<Result>) {
    try {
      database ??= openDB(`tolvane-${name}`, 1, { upgrade: (opened) => opened.createObjectStore(STORE) })
      return await work(await database)
    } catch {
      return undefined
    }
  }

  return {
    get: async (key: string): Promise<Value | undefined> =>
      memory.get(key) ?? using((opened) => opened.get(STORE, key)),
    async set(key: string, value: Value) {
      if (await using((opened) => opened.put(STORE, value, key))) memory.delete(key)
      else memory.set(key, value)
    },
    async clear() {
      memory.clear()
      await using((opened) => opened.clear(STORE))
    },
  }
}
