import type { AccessEntry, RecordOf, RecordType } from '../../contract/records'
import { isAsset, typed } from '../../contract/values'
import { fromWire, toWire } from '../../contract/wire/wire'
import { sql } from '../database/sql'

export interface RecordRow {
  _id: string
  _created_at: Date
  _updated_at: Date
  _owner_id: string
  _updated_by: string
  _access: AccessEntry[]
  fields: unknown
}

/** The record of a row, for a query outside the record store that selects `<table>.*`. */
export const recordFromRow = <Type extends RecordType>(type: Type, row: RecordRow) =>
  Object.assign(fromWire(row.fields) as object, {
    recordType: type,
    id: typed(type, row._id),
    _id: row._id,
    createdAt: row._created_at,
    updatedAt: row._updated_at,
    createdBy: row._owner_id,
    updatedBy: row._updated_by,
    ownerID: row._owner_id,
    access: row._access,
  }) as RecordOf<Type>

/** All that a record is made of, as one column: the drivers spend more on a column than on its content. */
export const PACKED_ROW = sql`json_build_array(_id, _created_at, _updated_at, _owner_id, _updated_by, _access, fields)`

export type PackedRow = [string, string, string, string, string, AccessEntry[], unknown]

export function unpack<Type extends RecordType>(type: Type, packed: PackedRow): RecordOf<Type> {
  const [_id, created, updated, _owner_id, _updated_by, _access, fields] = packed
  const [_created_at, _updated_at] = [new Date(created), new Date(updated)]
  return recordFromRow(type, { _id, _created_at, _updated_at, _owner_id, _updated_by, _access, fields })
}

/** Makes a record newer than all copies that apps hold, in an update outside the record store. */
export const TOUCHED = sql`_updated_at = greatest(now(), _updated_at + interval '1 millisecond')`

/** Assets are stored without their address, which changes with the server's. */
export const storedFields = (fields: object) =>
  toWire(
    Object.fromEntries(
      Object.entries(fields).map(([name, value]) => [name, isAsset(value) ? { ...value, url: '' } : value]),
    ),
  )
