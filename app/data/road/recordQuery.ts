import type { RecordFields, RecordType } from '../../../contract/records'
import type { Reference } from '../../../contract/values'
import { type Comparable, keyPath, type Predicate, type Query } from '../../../contract/wire/query'

type Keys<Type extends RecordType> = RecordFields[Type] & {
  _id: string
  _created_at: Date
  _updated_at: Date
}
type KeyOf<Type extends RecordType> = keyof Keys<Type> & string
type Values<Type extends RecordType> = { [Key in KeyOf<Type>]?: Extract<Keys<Type>[Key], Comparable> }
type ReferenceKey<Type extends RecordType> = {
  [Key in KeyOf<Type>]: NonNullable<Keys<Type>[Key]> extends Reference ? Key : never
}[KeyOf<Type>]

export interface QueryParts<Type extends RecordType> {
  /** Every field equals its value. A field whose value is undefined is no condition. */
  where?: Values<Type>
  /** Every field equals one of its values, of which there is at least one. */
  anyOf?: { [Key in KeyOf<Type>]?: readonly Extract<Keys<Type>[Key], Comparable>[] }
  /** The references whose records come along in `$transient`. */
  include?: readonly ReferenceKey<Type>[]
  sort?: readonly [KeyOf<Type>, 'asc' | 'desc'][]
  offset?: number
  limit?: number
}

const given = <Value>(fields: Partial<Record<string, Value>> = {}) =>
  Object.entries(fields).filter((entry): entry is [string, Value] => entry[1] !== undefined)

const equals = (key: string, value: Comparable): Predicate => ['eq', keyPath(key), value]

const joined = (operator: 'and' | 'or', parts: Predicate[]): Predicate =>
  parts.length === 1 && parts[0] ? parts[0] : [operator, ...parts]

export function recordQuery<Type extends RecordType>(
  recordType: Type,
  { where, anyOf, include, sort, offset, limit }: QueryParts<Type> = {},
): Query<Type> {
  const conditions = [
    ...given<Comparable>(where).map(([key, value]) => equals(key, value)),
    ...given<readonly Comparable[]>(anyOf).map(([key, values]) =>
      joined(
        'or',
        values.map((value) => equals(key, value)),
      ),
    ),
  ]
  return {
    record_type: recordType,
    predicate: conditions.length > 0 ? joined('and', conditions) : undefined,
    include: include && Object.fromEntries(include.map((key) => [key, keyPath(key)])),
    sort: sort?.map(([key, direction]) => [keyPath(key), direction]),
    offset,
    limit,
  }
}
