import { existsSync, statfsSync } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { PGlite, parse, protocol, type Transaction } from '@electric-sql/pglite'
import { cube } from '@electric-sql/pglite/contrib/cube'
import { pg_trgm } from '@electric-sql/pglite/contrib/pg_trgm'
import { type Asker, waitingLine } from '../waitingLines'
import { claim } from './claim'
import { type Database, type Driver, IS_READ_ONLY, queriesOf } from './database'

/** PostgreSQL notes its writes in files of 16 MB. Inside this process it hangs for good when there is no room for one. */
const LEAST_ROOM_MB = 64

const isShortOfRoom = (folder: string) => {
  const { bavail, bsize } = statfsSync(folder)
  return bavail * bsize < LEAST_ROOM_MB * 1024 * 1024
}

/** PostgreSQL inside this process. It runs one transaction at a time. */
export async function openEmbeddedDatabase(folder: string): Promise<Database> {
  await mkdir(dirname(folder), { recursive: true })
  const release = await claim(folder)
  const open = async () => {
    if (!existsSync(folder)) await create(folder)
    return PGlite.create(folder, { extensions: { cube, pg_trgm } })
  }
  const postgres = await open().catch((error) => {
    throw new Error(`The database in ${folder} does not open. Is the disk full? ${error?.message ?? ''}`)
  })

  const prepared = preparedStatements(postgres)
  const within = (session: Session) =>
    queriesOf((statement) =>
      statement.name ? prepared(statement, session) : session.query(statement.text, statement.values),
    )

  // Prepared statements go past the library's own queue, and must not slip into another's transaction.
  const inLine = waitingLine(1)
  let onlyReads = false
  const inTurn = <Result>(asker: Asker, work: () => Promise<Result>) =>
    inLine(asker, async () => {
      // The library never lets Node do anything else in between: without the pause, no new connection would get in.
      await setImmediate()
      if (isShortOfRoom(folder) !== onlyReads) {
        onlyReads = !onlyReads
        await postgres.exec(`set default_transaction_read_only = ${onlyReads}`)
      }
      return work().catch((error) => {
        if (!onlyReads || error?.code !== IS_READ_ONLY) throw error
        throw new Error(`Nothing is written while the disk has less than ${LEAST_ROOM_MB} MB left`)
      })
    })

  return {
    query: (statement, asker = {}) => inTurn(asker, () => within(postgres).query(statement)),
    transaction: (work, { asker = {} } = {}) =>
      inTurn(asker, () =>
        postgres.transaction((transaction) =>
          work({
            ...within(transaction),
            onlyReads: false,
            script: async (statements) => void (await transaction.exec(statements)),
          }),
        ),
      ),
    listen: async (channel, onPayload) => void (await postgres.listen(channel, onPayload)),
    async close() {
      await postgres.close()
      await release()
    },
  }
}

type Session = Pick<Transaction, 'query' | 'closed'>

/** The library prepares every statement anew; its protocol lets us keep them. */
function preparedStatements(postgres: PGlite) {
  const { serialize } = protocol
  const parameterTypes = new Map<string | undefined, number[]>()

  const send = (...messages: Uint8Array[]) =>
    postgres.execProtocolStream(Buffer.concat([...messages, serialize.sync()]))

  async function typesOf(name: string | undefined, text: string) {
    const types =
      parameterTypes.get(name) ??
      parse.parseDescribeStatementResults(
        await send(serialize.parse({ name, text }), serialize.describe({ type: 'S', name })),
      )
    parameterTypes.set(name, types)
    return types
  }

  return ({ name, text, values }: Parameters<Driver>[0], session: Session) =>
    postgres.runExclusive(async () => {
      // After a query has failed, the work may still send others. They must not be written.
      if (session.closed) throw new Error('The transaction is over')
      const texts = (await typesOf(name, text)).map((type, index) =>
        values[index] === null ? null : (postgres.serializers[type] ?? String)(values[index]),
      )
      const answer = await send(
        serialize.bind({ statement: name, values: texts }),
        serialize.describe({ type: 'P' }),
        serialize.execute({}),
      )
      return { rows: parse.parseResults(answer, postgres.parsers)[0]?.rows ?? [] }
    })
}

/** Makes the database beside its place, so that an interrupted first start leaves no half-made one behind. */
async function create(folder: string) {
  const draft = `${folder}.new`
  await rm(draft, { recursive: true, force: true })
  await (await PGlite.create(draft)).close()
  await rename(draft, folder)
}
