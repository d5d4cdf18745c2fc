import type { AnyRecord, RecordOf, RecordType } from '../../contract/records'
import type { Queries } from '../database/database'
import { identifier, sql } from '../database/sql'
import { PACKED_ROW, type PackedRow, unpack } from './rows'

const MOST_REMEMBERED = 10_000

type Remembered = { version: string; record: AnyRecord }

/**
 * Remembers records that go along with page after page, such as sellers and categories. The database is asked for them
 * every time, so nothing here is ever stale, but it sends only the rows that were written since they were last read.
 */
export class RecordMemory {
  private readonly remembered = new Map<string, Remembered>()

  /** By typeless id: in the order asked, each once; unknown ids are missing. */
  async read<Type extends RecordType>(query: Queries['query'], type: Type, ids: readonly string[]) {
    const known = new Map(ids.map((id) => [id, this.remembered.get(`${type}/${id}`)]))
    const versions = [...known.values()].map((it) => it?.version)
    // The transaction that wrote a row and the place where it lies name one version of it. No other has both, not even
    // after a transaction that was undone.
    const changed = await query<{ id: string; version: string | null; packed: PackedRow }>(
      sql`
      select id, version, ${PACKED_ROW} as packed
      from unnest(${[...known.keys()]}::text[], ${versions}::text[]) wanted (id, known)
      left join (select *, xmin::text || ctid::text as version from ${identifier(type)}) stored on _id = id
      where version is distinct from known`.prepared(),
    )
    for (const { id, version, packed } of changed) {
      known.set(id, version ? this.remember({ version, record: unpack(type, packed) }) : undefined)
    }
    return [...known.values()].flatMap((it) => (it?.record as RecordOf<Type> | undefined) ?? [])
  }

  private remember(entry: Remembered): Remembered {
    if (this.remembered.size >= MOST_REMEMBERED) this.remembered.clear()
    this.remembered.set(entry.record.id, entry)
    return entry
  }
}
