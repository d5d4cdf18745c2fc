import { z } from 'zod'
import type { RecordType } from '../../contract/records'
import { typeless } from '../../contract/values'
import { COMPARISONS, type Database, type Predicate } from '../../contract/wire/query'
import { type Operation, operation } from '../api/answerCall'
import { allOf, joinSql, rawSql, type Sql, sql } from '../database/sql'
import { anyId, offset } from '../functions/checks'
import { checked, malformed } from '../refusals'
import { including } from './includes'
import type { RecordStore } from './RecordStore'
import { PRIVATE_READ_RIGHTS, PUBLIC_READ_RIGHTS } from './readRights'

const DEFAULT_LIMIT = 50
const MAX_LIMIT = 1000
/** Words and values of a predicate, three for each condition. */
const MAX_PARTS = 800
const MAX_INCLUDED = 20
const MAX_DEPTH = 4
const ENVELOPE_FIELDS = ['_id', '_created_at', '_updated_at']

const keyPath = z.object({ $type: z.literal('keypath'), $val: z.string().max(100) })

const comparison = z.tuple([
  z.enum(COMPARISONS),
  keyPath,
  z.union([
    z.string(),
    z.number(),
    z.boolean(),
    z.null(),
    z.date().min(0).max(Date.UTC(9999, 0)),
    z.object({ $type: z.literal('ref'), id: anyId }),
  ]),
])

const predicate = (depth: number): z.ZodType<Predicate> =>
  depth === 0 ? comparison : z.union([comparison, z.tuple([z.enum(['and', 'or'])], predicate(depth - 1))])

/** Counts the lists too, since each of them is checked. */
const partsOf = (given: unknown): number =>
  Array.isArray(given) ? given.reduce((sum, part) => sum + partsOf(part), 1) : 1

const recordQuery = z.object({
  record_type: z.string().max(100),
  // Counted first, since to check thousands takes long.
  predicate: z
    .unknown()
    .refine((given) => partsOf(given) <= MAX_PARTS, 'too many conditions')
    .pipe(predicate(MAX_DEPTH))
    .optional(),
  sort: z
    .array(z.tuple([keyPath, z.enum(['asc', 'desc'])]))
    .max(5)
    .default([]),
  include: z
    .record(z.string(), z.unknown())
    .refine((fields) => Object.keys(fields).length <= MAX_INCLUDED, 'too many fields')
    .default({}),
  offset: offset.optional(),
  limit: z.int().min(0).optional(),
})

type Term = z.infer<typeof comparison>
type Junction = Exclude<Predicate, Term>

const isJunction = (given: Predicate): given is Junction => given[0] === 'and' || given[0] === 'or'

function termsOf(given: Predicate): Term[] {
  if (!isJunction(given)) return [given]
  const [, ...parts] = given
  return parts.flatMap(termsOf)
}

/** The fields whose possible values the predicate names, so that no match can have another. */
function pinnedFields(given: Predicate): string[] {
  if (!isJunction(given)) return given[0] === 'eq' ? [given[1].$val] : []
  const [junction, ...parts] = given
  const pinned = parts.map(pinnedFields)
  return pinned
    .flat()
    .filter((field) => junction === 'and' || pinned.every((fields) => fields.includes(field)))
}

function conditionOf(records: RecordStore, type: RecordType, given: Predicate): Sql {
  if (!isJunction(given)) {
    const [comparing, { $val: field }, value] = given
    const compared = field === '_id' && typeof value === 'string' ? typeless(value) : value
    return records.compare(type, field, comparing, compared)
  }
  const [junction, ...parts] = given
  const conditions = parts.map((part) => conditionOf(records, type, part))
  return junction === 'and' ? allOf(conditions) : sql`(${joinSql([sql`false`, ...conditions], ' or ')})`
}

/** A query leaves out what the caller may not see instead of failing. */
export function queryOperation(database: Database, given: unknown): Operation {
  const query = checked(recordQuery, given)
  const type = query.record_type as RecordType
  const rights = database === 'publicDB' ? PUBLIC_READ_RIGHTS : PRIVATE_READ_RIGHTS
  const right = Object.hasOwn(rights, type) ? rights[type] : undefined
  if (!right) {
    return operation('token', ({ records }) => (records.isRecordType(type) ? [] : refuseType(type)))
  }

  const filter = query.predicate ?? ['and']
  const terms = termsOf(filter)
  // Filtering by any field at all would give away, answer by answer, what replies hide.
  for (const { $val: field } of [...terms.map(([, path]) => path), ...query.sort.map(([path]) => path)]) {
    if (![...ENVELOPE_FIELDS, ...(right.by ?? [])].includes(field))
      throw malformed(`${type} is not searched by ${field}`)
  }
  const pinned = new Set(pinnedFields(filter))
  if (right.byIdOnly && !pinned.has('_id')) throw malformed(`${type} is asked for by _id`)

  const found = operation(right.openRows ? 'open' : 'token', async ({ records, caller }) => {
    const visible = right.openRows ?? (caller && right.rows?.(caller.id, pinned))
    const order = query.sort.map(
      ([{ $val }, direction]) => sql`${records.field(type, $val)} ${rawSql(direction)}`,
    )
    const found = await records.find(type, allOf([visible, conditionOf(records, type, filter)]), {
      orderBy: joinSql([...order, sql`_created_at, _id`], ', '),
      limit: right.unlimited ? query.limit : Math.min(query.limit ?? DEFAULT_LIMIT, MAX_LIMIT),
      offset: query.offset,
    })
    return including(records, found, Object.keys(query.include))
  })
  return { ...found, name: `query ${type}`, repeatable: true }
}

export function refuseType(type: string): never {
  throw malformed(`unknown record type ${type}`)
}
