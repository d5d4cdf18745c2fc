import type { Filter, Row, Scalar } from '../../../device/storage/realmRows'
import { localDatabaseSchema } from '../../../device/storage/realmTables'

export type LocalValue = Scalar | Date

/** A row as the app handles it: with dates, and with properties under their own names. */
export interface LocalRow {
  _recordType: string
  [property: string]: LocalValue | LocalRow | undefined
}

export type LocalFilter = Filter<LocalValue>

export const isLocalRow = (value: LocalRow[string]): value is LocalRow =>
  typeof value === 'object' && value !== null && !(value instanceof Date)

const DESCRIPTION_COLUMNS: Record<string, string> = {
  product: 'productDescription',
  group: 'groupDescription',
}

const columnName = (table: string, property: string) =>
  property === 'description' ? (DESCRIPTION_COLUMNS[table] ?? property) : property

const propertyName = (table: string, column: string) =>
  column === DESCRIPTION_COLUMNS[table] ? 'description' : column

/** Nothing for a property that the table has no column for. */
export const columnTypeOf = (table: string, property: string) =>
  localDatabaseSchema.get(table)?.properties[columnName(table, property)]?.type

export const propertiesOf = (table: string): string[] =>
  Object.keys(localDatabaseSchema.get(table)?.properties ?? {}).map((column) => propertyName(table, column))

const toScalar = (value: LocalValue): Scalar => (value instanceof Date ? value.getTime() : value)

export function toStoreRow(local: LocalRow): Row {
  const row: Row = { _recordType: local._recordType }
  for (const [property, value] of Object.entries(local)) {
    if (value === undefined) continue
    row[columnName(local._recordType, property)] = isLocalRow(value) ? toStoreRow(value) : toScalar(value)
  }
  return row
}

export function fromStoreRow(row: Row): LocalRow {
  const table = row._recordType
  const local: LocalRow = { _recordType: table }
  for (const [column, value] of Object.entries(row)) {
    const property = propertyName(table, column)
    if (typeof value === 'number' && columnTypeOf(table, property) === 'date')
      local[property] = new Date(value)
    else local[property] = typeof value === 'object' && value !== null ? fromStoreRow(value) : value
  }
  return local
}

export function toStoreFilter(table: string, filter: LocalFilter): Filter {
  if (filter[0] === undefined) return []
  if (filter[0] === 'AND') {
    const [, ...conditions] = filter
    return ['AND', ...conditions.map((condition) => toStoreFilter(table, condition))]
  }
  const [operator, property, value] = filter
  return [operator, columnName(table, property), toScalar(value)]
}
