import { RECORDS_OF_ROW } from '../../contract/deals/chatRecords'
import { type AnyRecord, isRecord, type RecordFields, type RecordType } from '../../contract/records'
import { isReference, type Reference } from '../../contract/values'
import type { RecordStore } from './RecordStore'

/** The references whose records go along with a record in every reply, so that the app need not ask again. */
const ALWAYS_INCLUDED: { [Type in RecordType]?: (keyof RecordFields[Type] & string)[] } = {
  product: ['owner', 'category', 'buyer'],
  product_keyword: ['keyword'],
  product_promotion: ['plan'],
  topic: ['product', 'product_owner', 'product_buyer'],
  direct_topic: ['left_tolvane_user', 'right_tolvane_user'],
  chat_feed: RECORDS_OF_ROW,
  group_tolvane_user: ['tolvane_user'],
  mutual_aid: ['owner'],
}

/** The references among these fields of a record, each with its field's name. */
export function referencesOf(
  record: AnyRecord,
  fields: readonly string[] = ALWAYS_INCLUDED[record.recordType] ?? [],
): [string, Reference][] {
  return fields.flatMap((field) => {
    const member: unknown = Reflect.get(record, field)
    return isReference(member) ? [[field, member]] : []
  })
}

/** The records that these references name, with one query for each type. */
async function load(store: RecordStore, references: readonly Reference[]): Promise<AnyRecord[]> {
  const idsByType = new Map<RecordType, Set<string>>()
  for (const { id } of references) {
    const type = id.slice(0, id.indexOf('/')) as RecordType
    idsByType.set(type, (idsByType.get(type) ?? new Set<string>()).add(id))
  }
  return (await Promise.all([...idsByType].map(([type, ids]) => store.getMany(type, ids)))).flat()
}

/** Copies of the records which also hold, in `$transient`, those that these fields refer to. */
export async function including<Held extends AnyRecord>(
  store: RecordStore,
  records: readonly Held[],
  fields: readonly string[],
): Promise<Held[]> {
  const wanted = records.flatMap((record) => referencesOf(record, fields).map(([, target]) => target))
  const byId = new Map<string, AnyRecord>((await load(store, wanted)).map((record) => [record.id, record]))
  return records.map((record) => {
    const included = referencesOf(record, fields).map(([field, { id }]) => [field, byId.get(id)])
    return { ...record, $transient: { ...record.$transient, ...Object.fromEntries(included) } }
  })
}

function recordsIn(value: unknown): AnyRecord[] {
  if (isRecord(value)) return [value, ...recordsIn(value.$transient)]
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(recordsIn) : []
}

/** Every record in a value and every record that goes along with them, to any depth, by typed id. */
export async function gatherRecords(store: RecordStore, value: unknown): Promise<Map<string, AnyRecord>> {
  const gathered = new Map<string, AnyRecord>()
  for (let found = recordsIn(value); found.length > 0; ) {
    for (const record of found) gathered.set(record.id, record)
    const wanted = found.flatMap((record) => referencesOf(record).map(([, target]) => target))
    found = await load(
      store,
      wanted.filter(({ id }) => !gathered.has(id)),
    )
  }
  return gathered
}
