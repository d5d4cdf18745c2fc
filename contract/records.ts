import type { ChatRecords } from './deals/chatRecords'
import type { GroupRecords } from './groups/groupRecords'
import type { ListingRecords } from './listings/listingRecords'
import type { PeopleRecords } from './people/peopleRecords'
import { type Reference, type TypedId, typed, typeless } from './values'

interface SiteRecords {
  /** `value` is JSON text where the option is a structure. */
  options: { key: string; value: string }
  web_item_name: { assign_name: string; entity_id: string }
  web_root_name: { assign_name: string; entity_id: string; entity_type?: 'tolvane_user' | 'group' }
  flaggedProduct: { product: Reference<'product'>; productName?: string; imageUrl?: string }
  flaggedUser: { user: Reference<'tolvane_user'>; reason?: string }
  help_grow_tolvane: { tolvane_user: Reference<'tolvane_user'> }
  nps_survey: { rating: number; comment?: string }
}

/** The own fields of every record type. */
export interface RecordFields extends ListingRecords, ChatRecords, GroupRecords, PeopleRecords, SiteRecords {}

export type RecordType = keyof RecordFields

export interface AccessEntry {
  public?: boolean
  level: 'read' | 'write'
}

/** What the server added to a reply: under a reference's name the record itself, and computed numbers. */
type Transient<Fields> = {
  readonly [Name in keyof Fields as NonNullable<Fields[Name]> extends Reference ? Name : never]?: NonNullable<
    Fields[Name]
  > extends Reference<infer Target extends RecordType>
    ? RecordOf<Target>
    : never
} & { readonly distance?: number } & {
  readonly [Name in Fields extends { feed_type: string } ? DirectSide : never]?: RecordOf<'tolvane_user'>
}

/** The two people of a direct chat. Its inbox row includes them, although it does not refer to them itself. */
type DirectSide = `direct_topic_${'left' | 'right'}_tolvane_user`

export interface Envelope<Type extends RecordType = RecordType> {
  recordType: Type
  id: TypedId<Type>
  /** Typeless. */
  _id: string
  createdAt: Date
  updatedAt: Date
  createdBy?: string
  updatedBy?: string
  ownerID?: string
  access?: AccessEntry[]
  /** Set on a record that is served in the place of one of this other type. */
  $record_type?: RecordType
  $transient?: Transient<RecordFields[Type]>
}

/** A record as both sides hold it in memory. Nobody changes one: writers make a copy. */
export type RecordOf<Type extends RecordType> = Type extends unknown
  ? Readonly<Envelope<Type> & RecordFields[Type]>
  : never

export type AnyRecord = RecordOf<RecordType>

export function makeRecord<Type extends RecordType>(
  recordType: Type,
  id: string,
  fields: RecordFields[Type] & Partial<Omit<Envelope<Type>, 'recordType' | 'id' | '_id'>>,
): RecordOf<Type> {
  const now = new Date()
  const envelope = { recordType, id: typed(recordType, id), _id: typeless(id) }
  return { createdAt: now, updatedAt: now, ...fields, ...envelope } as unknown as RecordOf<Type>
}

export const isRecord = (value: unknown): value is AnyRecord =>
  typeof value === 'object' && value !== null && 'recordType' in value && '_id' in value
