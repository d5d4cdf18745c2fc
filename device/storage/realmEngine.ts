import { ignore, queue } from '../core/settling'
import { type Row, type Scalar, type Selection, type StoredRow, selectRows } from './realmRows'
import { localDatabaseSchema } from './realmTables'
import type { RowChange, RowStorage } from './system/rows'

/** Tells, across launches and apart from the rows, that a wipe has begun and not ended. */
export interface WipeMark {
  read(): Promise<boolean>
  write(isSet: boolean): Promise<void>
}

/** With this storage the engine's own copies of the tables are all there is. */
const noStorage: RowStorage = {
  readTable: async () => [],
  write: async () => {},
  clear: async () => {},
  destroy: async () => {},
}

const LINK_DEPTH = 3

type Table = Map<string, StoredRow>

/** Filters, sorts, merges and links rows. Calls run one after another, and each is one transaction. */
export class RealmEngine {
  private readonly tables = new Map<string, Table>()
  private readonly inTurn = queue()
  private readonly lasting: RowStorage
  private storage: RowStorage
  private isOpen = false

  constructor(
    lasting: RowStorage | null,
    private readonly wipeMark: WipeMark,
  ) {
    this.lasting = lasting ?? noStorage
    this.storage = this.lasting
  }

  /** Fails when the storage cannot be read. Every other call opens the store by itself. */
  open(): Promise<void> {
    return this.whenOpen(async () => {
      await this.table('category')
    })
  }

  load(recordType: string, ...selection: Selection): Promise<Row[]> {
    return this.whenOpen(async () => {
      const rows: Row[] = []
      for (const [, stored] of selectRows(await this.table(recordType), ...selection)) {
        rows.push(await this.withLinks(recordType, stored, []))
      }
      return rows
    })
  }

  save(rows: readonly Row[]): Promise<void> {
    return this.whenOpen(async () => {
      const changes = new Map<string, RowChange>()
      for (const row of rows) await this.merge(row, changes)
      await this.commit([...changes.values()])
    })
  }

  delete(table: string, id: string | number): Promise<void> {
    return this.whenOpen(() => this.commit([{ table, key: String(id), row: null }]))
  }

  deleteWithFilter(table: string, ...selection: Selection): Promise<void> {
    return this.whenOpen(async () => {
      const chosen = selectRows(await this.table(table), ...selection)
      await this.commit(chosen.map(([key]) => ({ table, key, row: null })))
    })
  }

  /** When the wipe fails, the rows stay out of reach until the next start wipes them. */
  deleteAllObjects(): Promise<void> {
    return this.inTurn(async () => {
      this.use(noStorage)
      // A mark that cannot be written is no reason to leave the rows.
      await this.wipeMark.write(true).catch(ignore)
      await this.wipe()
      this.storage = this.lasting
    })
  }

  /** Deletes the whole store; the next call opens a fresh one. */
  destroy(): Promise<void> {
    return this.inTurn(async () => {
      this.tables.clear()
      await this.lasting.destroy()
      await this.wipeMark.write(false)
      this.storage = this.lasting
    })
  }

  /** Gives up a storage that does not open: rows are kept for this launch only. */
  continueInMemory(): Promise<void> {
    return this.inTurn(async () => this.use(noStorage))
  }

  private use(storage: RowStorage): void {
    this.tables.clear()
    this.storage = storage
    this.isOpen = true
  }

  private async wipe(): Promise<void> {
    await this.lasting.clear()
    await this.wipeMark.write(false)
  }

  private whenOpen<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.inTurn(async () => {
      if (!this.isOpen && (await this.wipeMark.read())) await this.wipe()
      this.isOpen = true
      return work()
    })
  }

  private async table(name: string): Promise<Table> {
    const table = this.tables.get(name) ?? new Map(await this.storage.readTable(name))
    this.tables.set(name, table)
    return table
  }

  /** The copies in memory follow only once the storage has taken the changes. */
  private async commit(changes: readonly RowChange[]): Promise<void> {
    if (changes.length > 0) await this.storage.write(changes)
    for (const { table, key, row } of changes) {
      if (row) this.tables.get(table)?.set(key, row)
      else this.tables.get(table)?.delete(key)
    }
  }

  /** Adds what the row and the rows nested in it change to `changes`, and answers the row's key. */
  private async merge(row: Row, changes: Map<string, RowChange>, isNested = false): Promise<string | null> {
    const schema = localDatabaseSchema.get(row._recordType)
    if (!schema) return null
    const { name: table, primaryKey, properties } = schema
    if (row[primaryKey] == null) throw new Error(`A row of ${table} lacks its ${primaryKey}`)
    const key = String(row[primaryKey])

    const columns: Record<string, Scalar> = {}
    for (const [column, { type }] of Object.entries(properties)) {
      const value = row[column]
      if (value === undefined) continue
      if (value === null || typeof value !== 'object') columns[column] = value
      else if (type === 'link') columns[column] = await this.merge(value, changes, true)
      else throw new Error(`The column ${column} of ${table} is no link`)
    }

    const onlyLinks =
      isNested && Object.keys(columns).every((it) => it === primaryKey || it === '_recordType')
    if (!onlyLinks) {
      const place = `${table}/${key}`
      const stored = changes.get(place)?.row ?? (await this.table(table)).get(key)
      changes.set(place, { table, key, row: { ...stored, ...columns } })
    }
    return key
  }

  private async withLinks(table: string, stored: StoredRow, above: readonly StoredRow[]): Promise<Row> {
    const row: Row = { ...stored, _recordType: table }
    const path = [...above, stored]
    for (const [name, column] of Object.entries(localDatabaseSchema.get(table)?.properties ?? {})) {
      if (column.type !== 'link') continue
      const key = above.length < LINK_DEPTH ? stored[name] : null
      const linked = key == null ? undefined : (await this.table(column.table)).get(String(key))
      row[name] = linked && !path.includes(linked) ? await this.withLinks(column.table, linked, path) : null
    }
    return row
  }
}
