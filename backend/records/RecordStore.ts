import { randomUUID } from 'node:crypto'
import type { AccessEntry, RecordFields, RecordOf, RecordType } from '../../contract/records'
import { isReference, typeless } from '../../contract/values'
import type { Comparable, Comparison } from '../../contract/wire/query'
import { toWire } from '../../contract/wire/wire'
import type { Queries } from '../database/database'
import { allOf, identifier, joinSql, json, rawSql, Sql, sql } from '../database/sql'
import { notFound } from '../refusals'
import type { RecordMemory } from './RecordMemory'
import { type RecordRow, recordFromRow, storedFields } from './rows'

/** The columns of every table, each with the kind of value it is compared with. */
type Columns = Map<string, Map<string, string>>

/** Fields that must be equal, or a condition on the type's table. */
export type Where<Type extends RecordType> =
  { [Field in keyof RecordFields[Type]]?: Extract<RecordFields[Type][Field], Comparable> } | Sql

export interface Paging {
  /** Oldest first when absent. */
  orderBy?: Sql
  limit?: number
  offset?: number
}

export interface NewRecord<Type extends RecordType> {
  fields: RecordFields[Type]
  id?: string
  createdAt?: Date
  ownerId?: string
  access?: AccessEntry[]
}

interface UpdateOptions<Type extends RecordType> {
  remove?: (keyof RecordFields[Type])[]
  /**
   * The record's new time, if it is not now. With its old one an inbox row keeps its place. An earlier one is not
   * taken.
   */
  updatedAt?: Date
}

type Identified<Type extends RecordType> = { recordType: Type; _id: string }

const OPERATORS = { eq: '=', neq: 'is distinct from', gt: '>', gte: '>=', lt: '<', lte: '<=' }

const COLUMN_KINDS: Record<string, string> = {
  text: 'string',
  float8: 'number',
  int4: 'number',
  bool: 'boolean',
  timestamptz: 'date',
}

export async function loadColumns({ query }: Queries): Promise<Columns> {
  const rows = await query<{ owner: string; name: string; type: string }>(sql`
    select table_name as owner, column_name as name, udt_name as type
    from information_schema.columns where table_schema = current_schema()`)
  const columns: Columns = new Map()
  for (const { owner, name, type } of rows) {
    columns.set(owner, (columns.get(owner) ?? new Map()).set(name, COLUMN_KINDS[type] ?? type))
  }
  return columns
}

/**
 * Records as they are stored, whoever asks: what a person may see of them is decided in `present.ts`.
 * Ids may be typed or typeless.
 */
export class RecordStore {
  constructor(
    private readonly query: Queries['query'],
    private readonly columns: Columns,
    private readonly memory: RecordMemory,
    private readonly authorId: string,
  ) {}

  async get<Type extends RecordType>(type: Type, id: string): Promise<RecordOf<Type> | undefined> {
    const byId = sql`select * from ${identifier(type)} where _id = ${typeless(id)}`.prepared()
    return (await this.select(type, byId))[0]
  }

  /** Refuses the call with "not found" when there is no such record. */
  async require<Type extends RecordType>(type: Type, id: string): Promise<RecordOf<Type>> {
    const record = await this.get(type, id)
    if (!record) throw notFound()
    return record
  }

  /** In the order asked, each once; unknown ids are missing. */
  async getMany<Type extends RecordType>(type: Type, ids: Iterable<string>): Promise<RecordOf<Type>[]> {
    const wanted = [...ids].map((id) => typeless(id))
    return wanted.length > 0 ? this.memory.read(this.query, type, wanted) : []
  }

  find<Type extends RecordType>(
    type: Type,
    where: Where<NoInfer<Type>> = {},
    { orderBy = sql`_created_at, _id`, limit, offset = 0 }: Paging = {},
  ): Promise<RecordOf<Type>[]> {
    return this.select(
      type,
      sql`select * from ${this.rows(type, where)} order by ${orderBy} limit ${limit} offset ${offset}`,
    )
  }

  async findOne<Type extends RecordType>(
    type: Type,
    where: Where<NoInfer<Type>>,
  ): Promise<RecordOf<Type> | undefined> {
    return (await this.find(type, where, { limit: 1 }))[0]
  }

  /** The records of a whole statement that returns rows of the type's table. */
  async select<Type extends RecordType>(type: Type, statement: Sql): Promise<RecordOf<Type>[]> {
    return (await this.query<RecordRow>(statement)).map((row) => recordFromRow(type, row))
  }

  async count<Type extends RecordType>(type: Type, where: Where<NoInfer<Type>> = {}): Promise<number> {
    const [row] = await this.query<{ count: number }>(sql`select count(*) from ${this.rows(type, where)}`)
    return row?.count ?? 0
  }

  async insert<Type extends RecordType>(
    type: Type,
    fields: RecordFields[NoInfer<Type>],
    envelope: Omit<NewRecord<Type>, 'fields'> = {},
  ): Promise<RecordOf<Type>> {
    const [record] = await this.insertMany(type, [{ ...envelope, fields }])
    return record as RecordOf<Type>
  }

  /** In one statement, however many. */
  insertMany<Type extends RecordType>(
    type: Type,
    records: readonly NewRecord<NoInfer<Type>>[],
  ): Promise<RecordOf<Type>[]> {
    const rows = records.map(
      ({ fields, id, createdAt = new Date(), ownerId = this.authorId, access = [] }) => ({
        id: typeless(id) ?? randomUUID(),
        at: createdAt,
        author: ownerId,
        access,
        fields: storedFields(fields),
      }),
    )
    return this.select(
      type,
      sql`insert into ${identifier(type)} (_id, _created_at, _updated_at, _owner_id, _updated_by, _access, fields)
        select id, at, at, author, author, access, fields
        from jsonb_to_recordset(${json(rows)}) as given (id text, at timestamptz, author text, access jsonb, fields jsonb)
        returning *`.prepared(),
    )
  }

  /**
   * Changes the fields given (`undefined` is "not given") and returns the new record. Its time rises by at
   * least a millisecond, because the app drops a copy that is older than the one it holds.
   */
  async update<Type extends RecordType>(
    { recordType, _id }: Identified<Type>,
    changes: Partial<RecordFields[NoInfer<Type>]>,
    { remove = [], updatedAt }: UpdateOptions<NoInfer<Type>> = {},
  ): Promise<RecordOf<Type>> {
    const earliest = updatedAt ? sql`_updated_at` : sql`_updated_at + interval '1 millisecond'`
    const [record] = await this.select(
      recordType,
      sql`update ${identifier(recordType)}
        set fields = (fields - ${remove}::text[]) || ${json(storedFields(changes))},
          _updated_at = greatest(${updatedAt ?? new Date()}::timestamptz, ${earliest}),
          _updated_by = ${this.authorId}
        where _id = ${_id} returning *`.prepared(),
    )
    if (!record) throw notFound()
    return record
  }

  async delete({ recordType, _id }: Identified<RecordType>): Promise<void> {
    await this.deleteWhere(recordType, sql`_id = ${_id}`)
  }

  deleteWhere<Type extends RecordType>(type: Type, where: Where<NoInfer<Type>>): Promise<RecordOf<Type>[]> {
    return this.select(type, sql`delete from ${this.rows(type, where)} returning *`)
  }

  isRecordType(name: string): name is RecordType {
    return this.columns.get(name)?.has('_access') ?? false
  }

  /** The field's column where it has one, else its JSON value. Safe for a name that a caller sent. */
  field(type: RecordType, name: string): Sql {
    return this.columns.get(type)?.has(name) ? identifier(name) : sql`(fields->${name}::text)`
  }

  /** Safe for a name and a value that a caller sent: values of different kinds are never equal. */
  compare(type: RecordType, name: string, comparison: Comparison, value: Comparable): Sql {
    const field = this.field(type, name)
    const operator = rawSql(OPERATORS[comparison])
    const kind = this.columns.get(type)?.get(name)
    if (!kind) return sql`coalesce(${field}, 'null') ${operator} ${json(toWire(value))}`
    if (value === null && comparison === 'eq') return sql`${field} is null`
    if (value === null && comparison === 'neq') return sql`${field} is not null`

    const plain = isReference(value) ? typeless(value.id) : value
    if (kind !== (plain instanceof Date ? 'date' : typeof plain)) return sql`${comparison === 'neq'}::boolean`
    return sql`${field} ${operator} ${plain}${rawSql(kind === 'number' ? '::float8' : '')}`
  }

  private rows<Type extends RecordType>(type: Type, where: Where<Type>): Sql {
    const conditions =
      where instanceof Sql
        ? [where]
        : Object.entries(where).map(([name, value]) =>
            this.compare(type, name, 'eq', (value ?? null) as Comparable),
          )
    return joinSql([identifier(type), allOf(conditions)], ' where ')
  }
}
