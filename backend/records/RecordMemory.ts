import type { AnyRecord, RecordOf, RecordType } from '../../contract/records'
import type { Queries } from '../database/database'
import { identifier, sql } from '../database/sql'
import { PACKED_ROW, type PackedRow, unpack } from './rows'

const MOST_REMEMBERED = 10_000

type Remembered = { version: string; record: AnyRecord }

/**
 * The same sellers and categories go along with page after page. The database is asked for them every time,
 * so nothing here is ever stale, but it sends only the rows that were written since they were last read.
 */
export class RecordMemory {
  private readonly remembered = new Map<string, Remembered>()

  /** By typeless id; unknown ids are missing. */
  async read<Type extends RecordType>(query: Queries['query'], type: Type, ids: readonly string[]) {
    const known = new Map(ids.map((id) => [id, this.remembered.get(`${type}/${id}`)]))
    const versions = [...known.values()].flatMap((it) => it?.version ?? [])
    // The transaction that wrote a row and the place where it lies name one version, also an undone one.
    const rows = await query<{ id: string; version: string; content: PackedRow | null }>(
      sql`
      select _id as id, version, case when version <> all(${versions}) then ${PACKED_ROW} end as content
      from (select *, xmin::text || ctid::text as version from ${identifier(type)} where _id = any(${ids})) wanted`.prepared(),
    )

    const recordOf = ({ id, version, content }: (typeof rows)[number]) =>
      content ? this.remember({ version, record: unpack(type, content) }) : known.get(id)?.record
    return new Map(rows.map((row) => [row.id, recordOf(row) as RecordOf<Type>]))
  }

  private remember(entry: Remembered): AnyRecord {
    if (this.remembered.size >= MOST_REMEMBERED) this.remembered.clear()
    this.remembered.set(entry.record.id, entry)
    return entry.record
  }
}
