import type { StoredRow } from '../realmRows'

export interface RowChange {
  table: string
  key: string
  /** Null deletes the row. */
  row: StoredRow | null
}

/** Where rows outlast the app. It opens itself at the first call. */
export interface RowStorage {
  readTable(table: string): Promise<[key: string, row: StoredRow][]>
  /** Makes all of the changes or none. */
  write(changes: readonly RowChange[]): Promise<void>
  clear(): Promise<void>
  /** Deletes the storage itself, also one that does not open. */
  destroy(): Promise<void>
}

export const rowSystem: {
  /** Null where the platform keeps no rows. */
  createStorage(): RowStorage | null
}
