import { existsSync } from 'node:fs'
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { PGlite } from '@electric-sql/pglite'
import { cube } from '@electric-sql/pglite/contrib/cube'
import { earthdistance } from '@electric-sql/pglite/contrib/earthdistance'
import { pg_trgm } from '@electric-sql/pglite/contrib/pg_trgm'
import { type Database, queriesOf } from './database'

/** PostgreSQL inside this process. It runs one transaction at a time. */
export async function openEmbeddedDatabase(folder: string): Promise<Database> {
  await mkdir(dirname(folder), { recursive: true })
  const release = await claim(folder)
  if (!existsSync(folder)) await create(folder)
  const postgres = await PGlite.create(folder, { extensions: { cube, earthdistance, pg_trgm } })

  return {
    ...queriesOf(postgres),
    transaction: (work) =>
      postgres.transaction((transaction) =>
        work({
          ...queriesOf(transaction),
          script: async (statements) => void (await transaction.exec(statements)),
        }),
      ),
    listen: async (channel, onPayload) => void (await postgres.listen(channel, onPayload)),
    async close() {
      await postgres.close()
      await release()
    },
  }
}

/** Made beside its place, so that an interrupted first start leaves no half-made database behind. */
async function create(folder: string) {
  const draft = `${folder}.new`
  await rm(draft, { recursive: true, force: true })
  await (await PGlite.create(draft)).close()
  await rename(draft, folder)
}

/** Two processes on one folder would ruin it. */
async function claim(folder: string) {
  const file = `${folder}.pid`
  const holder = Number(await readFile(file, 'utf8').catch(() => ''))
  if (holder && holder !== process.pid && isRunning(holder)) {
    throw new Error(`Process ${holder} uses the database in ${folder}. Stop it, or else delete ${file}.`)
  }
  await writeFile(file, String(process.pid))
  return () => rm(file, { force: true })
}

function isRunning(processId: number) {
  try {
    return process.kill(processId, 0)
  } catch {
    return false
  }
}
