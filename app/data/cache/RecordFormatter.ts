import { type AnyRecord, isRecord } from '../../../contract/records'
import { isAsset, isReference, typed } from '../../../contract/values'
import { fromWire, toWire } from '../../../contract/wire/wire'
import { includedColumn, OTHER_FIELDS } from '../../../device/storage/realmTables'
import { columnTypeOf, isLocalRow, type LocalRow, type LocalValue, propertiesOf } from './LocalStoreBridge'

type Fields = Record<string, unknown>

/** The wire form, but an asset keeps its local file, so that a failed upload can be sent again. */
const encode = (value: unknown): unknown =>
  isAsset(value) ? Object.assign({ $file: value.file }, toWire(value)) : toWire(value)

function decode(encoded: unknown): unknown {
  const value = fromWire(encoded)
  const file = isAsset(value) && (encoded as Fields).$file
  return file ? { ...value, file } : value
}

/** A value as a column holds it and as a filter compares it. */
export const toColumnValue = (value: unknown): LocalValue =>
  typeof value === 'object' && value !== null && !(value instanceof Date)
    ? JSON.stringify(encode(value))
    : (value as LocalValue)

/** A text that does not parse stays a text. */
function parse(text: string, convert: (parsed: unknown) => unknown): unknown {
  try {
    const parsed: unknown = JSON.parse(text)
    return typeof parsed === 'object' ? convert(parsed) : text
  } catch {
    return text
  }
}

const mapFields = (fields: unknown, convert: (value: unknown) => unknown): Fields =>
  Object.fromEntries(Object.entries(fields ?? {}).map(([name, value]) => [name, convert(value)]))

const isIncludedColumn = (name: string) => name.startsWith(includedColumn(''))

/** What the app notes on a cached record; the back end's next copy says nothing about it. */
const DEVICE_FIELDS = ['hasError', 'filter_type', 'shouldDisplay']

/** A column that a save leaves out keeps its value. So all start as null, or a lost field would stay. */
const emptyRow = (table: string): LocalRow => ({
  ...Object.fromEntries(
    propertiesOf(table)
      .filter((name) => !isIncludedColumn(name) && !DEVICE_FIELDS.includes(name))
      .map((name) => [name, null]),
  ),
  _recordType: table,
})

export function prepareSkygearRecordsToBeSaved(record: AnyRecord): LocalRow {
  const { recordType, id: _typedId, $transient, ...fields } = record
  const row = emptyRow(recordType)
  const others: Fields = {}
  for (const [name, value] of Object.entries(fields)) {
    if (value === undefined) continue
    if (columnTypeOf(recordType, name)) row[name] = toColumnValue(value)
    else others[name] = value
  }
  row[OTHER_FIELDS] = JSON.stringify(mapFields(others, encode))
  for (const [key, included] of Object.entries($transient ?? {})) {
    if (isRecord(included)) row[includedColumn(key)] = prepareSkygearRecordsToBeSaved(included)
    else if (typeof included === 'number' && included !== 0) row[includedColumn(key)] = included
  }
  return row
}

function fieldsOf(row: LocalRow): Fields {
  const { _recordType: recordType, [OTHER_FIELDS]: others, ...columns } = row
  const fields: Fields = mapFields(JSON.parse(String(others ?? '{}')), decode)
  for (const [name, value] of Object.entries(columns)) {
    if (isIncludedColumn(name)) continue
    // Only these columns are parsed: a person's own text stays a text even when it looks like JSON.
    const isStructured = typeof value === 'string' && columnTypeOf(recordType, name) === 'json'
    fields[name] = isStructured ? parse(value, decode) : value
  }
  const present = Object.entries(fields).filter(([, value]) => value != null)
  return { ...Object.fromEntries(present), recordType, id: typed(recordType, String(row._id)) }
}

/** An inbox row includes the two people of its direct chat, though none of its own fields refers to them. */
const isBorrowed = (key: string) => key.startsWith('direct_topic_')

function includedValue(row: LocalRow, fields: Fields, key: string): Fields | number | null {
  const [column, field] = [row[includedColumn(key)], fields[key]]
  if (typeof column === 'number') return column
  if (!isLocalRow(column)) return null
  const included = fieldsOf(column)
  // An included record stays when a later save brings none, even if the reference to it has changed or gone since.
  return isBorrowed(key) || (isReference(field) && field.id === included.id) ? included : null
}

/** Every key is present among the included values: null when the device has nothing for it. */
export function formatToSkygearRecordWithTransient(row: LocalRow, keys: readonly string[]): AnyRecord {
  const fields = fieldsOf(row)
  const included = keys.map((key) => [key, includedValue(row, fields, key)])
  // The row was made from a record of its type.
  return { ...fields, $transient: Object.fromEntries(included) } as AnyRecord
}
