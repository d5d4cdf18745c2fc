import { rm } from 'node:fs/promises'
import { isFirstIn } from '../api/allowances'
import type { Services } from '../context'
import type { Queries } from '../database/database'
import { identifier, sql } from '../database/sql'
import { assetPath, UNUSED_LIFE } from './assets'
import { removeCopies, withheldPath } from './withheldAssets'

/** An upload waits at least so long for the record that will show it. */
const YOUNG = '1 day'
/** By then no record may take up the picture any more, and no call is left that had begun to do so. */
const REMOVED_AFTER = `${UNUSED_LIFE} 1 hour`

const ROWS_AT_ONCE = 10_000

export const unusedAssetColumn = 'alter table asset add column unused_since timestamptz'

/** Finds a file's name wherever it stands in a record: as an asset, in an address, in a text. */
const FILE_NAME = '[\\w-]+\\.(?:jpg|png|webp|mp4)'

/** All rows of a table in pieces, each of which is a short statement. */
async function* piecesOf<Row extends { key: string }>(
  { query }: Queries,
  read: (after: string, count: number) => ReturnType<typeof sql>,
) {
  for (let after = '', rows: Row[] = []; ; after = rows.at(-1)?.key ?? '') {
    rows = await query<Row>(read(after, ROWS_AT_ONCE))
    yield rows
    if (rows.length < ROWS_AT_ONCE) return
  }
}

async function namesInRecords(database: Queries) {
  const tables = await database.query<{ name: string }>(sql`
    select table_name as name from information_schema.columns
    where table_schema = current_schema() and column_name = '_access'`)
  const used = new Set<string>()
  for (const { name } of tables) {
    const pieces = piecesOf<{ key: string; names: string[] }>(
      database,
      (after, count) => sql`
        select _id as key, array(select match[1] from regexp_matches(fields::text, ${`(${FILE_NAME})`}, 'g') match) as names
        from ${identifier(name)} where _id > ${after} order by _id limit ${count}`,
    )
    for await (const rows of pieces) for (const { names } of rows) for (const file of names) used.add(file)
  }
  return used
}

async function noteWhatIsUsed(database: Queries) {
  const used = await namesInRecords(database)
  const pieces = piecesOf<{ key: string; isMarked: boolean }>(
    database,
    (after, count) => sql`
      select name as key, unused_since is not null as "isMarked" from asset
      where name > ${after} and created_at < now() - ${YOUNG}::text::interval order by name limit ${count}`,
  )
  for await (const assets of pieces) {
    const changed = assets.filter(({ key, isMarked }) => isMarked === used.has(key)).map(({ key }) => key)
    await database.query(sql`
      update asset set unused_since = case when unused_since is null then now() end where name = any(${changed})`)
  }
}

/**
 * Removes the pictures that no record has named for a week. A process may end in the middle, so the row is deleted
 * last: by it the next process finds the files.
 */
export async function removeUnusedAssets({ database, settings }: Services) {
  if (!(await isFirstIn(database, 'removal of unused assets', '20 hours'))) return
  await noteWhatIsUsed(database)
  const unused = await database.query<{ name: string }>(
    sql`select name from asset where unused_since < now() - ${REMOVED_AFTER}::text::interval`,
  )
  for (const { name } of unused) {
    for (const path of [assetPath, withheldPath]) await rm(path(settings, name), { force: true })
    await removeCopies(settings, name)
    await database.query(sql`delete from asset where name = ${name}`)
  }
}
