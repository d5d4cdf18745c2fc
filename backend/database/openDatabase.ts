import { join } from 'node:path'
import { tellWaits } from '../payPal/payPalTables'
import { movePoints } from '../people/shownPlaces'
import { withoutEarthdistance } from '../places/globe'
import type { Settings } from '../settings'
import type { Database, Work } from './database'
import { openEmbeddedDatabase } from './embeddedDatabase'
import { migrations } from './migrations'
import { openServerDatabase } from './serverDatabase'
import { sql } from './sql'

const SLOW_MS = 3000
const NOTICE = 'Bringing the database up to date. If this is interrupted, the next start goes on with it.'

/** The database of the settings, with every migration applied. */
export async function openDatabase({
  databaseUrl,
  dataFolder,
}: Pick<Settings, 'databaseUrl' | 'dataFolder'>): Promise<Database> {
  const database = databaseUrl
    ? await openServerDatabase(databaseUrl)
    : await openEmbeddedDatabase(join(dataFolder, 'database'))
  try {
    await database.query(sql`select 1`).catch((error) => {
      throw new Error(`The database that DATABASE_URL names cannot be reached: ${reasonOf(error)}`)
    })
    await migrate(database)
    return database
  } catch (error) {
    await database.close()
    throw error
  }
}

/** A name that stands for several addresses fails with a reason for each, and none of its own. */
const reasonOf = (error: Error) =>
  error instanceof AggregateError ? error.errors.map(({ message }) => message).join(', ') : error.message

async function migrate(database: Database) {
  const notice = setTimeout(console.log, SLOW_MS, NOTICE)
  const change = <Result>(work: Work<Result>) => database.transaction(work, { changesSchema: true })
  try {
    const applied = await change(async ({ query, script }) => {
      await script('create table if not exists migration (name text primary key)')
      return query<{ name: string }>(sql`select name from migration`)
    })
    for (const [name, statements] of Object.entries(migrations)) {
      if (applied.some((one) => one.name === name)) continue
      await change(async ({ query, script }) => {
        // Another process may have been first.
        const added = await query(
          sql`insert into migration values (${name}) on conflict do nothing returning 1`,
        )
        if (added.length > 0) await script(withoutEarthdistance(statements))
      })
    }
    // At each start: former releases go on writing until the last of their processes has been updated.
    await change(({ query }) => query(tellWaits))
    await movePoints(database)
  } finally {
    clearTimeout(notice)
  }
}
