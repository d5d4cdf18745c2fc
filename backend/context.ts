import type { Database, Transaction } from './database/database'
import { logFailure } from './log'
import { RecordMemory } from './records/RecordMemory'
import { loadColumns, RecordStore } from './records/RecordStore'
import type { Settings } from './settings'
import type { Asker } from './waitingLines'

/** The settings of a server that is listening. `publicUrl` ends in a slash. */
export type RunningSettings = Settings & { publicUrl: string }

/** One transaction. Its work may be run again, so whatever leaves the database belongs in `afterCommit`. */
export interface Context extends Pick<Transaction, 'query' | 'onlyReads'> {
  settings: RunningSettings
  records: RecordStore
  /** Where the request comes from that the work answers, if there is one. */
  network?: string
  /** Runs once, after the commit, and nobody waits for it. A failure is logged. */
  afterCommit(effect: (services: Services) => Promise<unknown>): void
  /**
   * For slow work that does not need this transaction (hashing a password, asking a provider), which would keep
   * others waiting. The first time it undoes the transaction, does the work and starts again; then it returns
   * what the work under this key gave, or throws what it threw. So: not inside a `try`.
   */
  outside<Result>(key: string, work: (services: Services) => Promise<Result>): Promise<Result>
  /** Slow work has been done outside. What may have taken money must not be refused for what the first run allowed. */
  isResumed: boolean
}

/** Thrown through a transaction to end it while slow work is done. */
class StepOutside {
  constructor(readonly work: () => Promise<unknown>) {}
}

export interface Services {
  settings: RunningSettings
  /** For single statements outside any transaction. */
  database: Database
  /**
   * The `asker` is served in turn, and noted in the records that the work writes. By default it is the server. Work
   * that `takesLong` runs once, after any other of its kind.
   */
  transaction<Result>(
    work: (context: Context) => Promise<Result>,
    options?: { asker?: Asker; kind?: string; takesLong?: boolean },
  ): Promise<Result>
  /** Work that nobody waits for, except the server when it stops. */
  inBackground(what: string, work: () => Promise<unknown>): void
  backgroundDone(): Promise<void>
}

/**
 * The same services for a request. What it looks up before its call gets in line waits behind other networks' look-ups,
 * and is never refused.
 */
export const servicesFor = (services: Services, network: string): Services => {
  const asker = { caller: { id: `look-ups of ${network}` } }
  return {
    ...services,
    database: { ...services.database, query: (statement) => services.database.query(statement, asker) },
    transaction: (work, options) => services.transaction(work, { asker: { network }, ...options }),
  }
}

export async function createServices(settings: RunningSettings, database: Database): Promise<Services> {
  const columns = await loadColumns(database)
  const memory = new RecordMemory()
  const running = new Set<Promise<unknown>>()

  const services: Services = {
    settings,
    database,
    async transaction(work, { asker, kind, takesLong } = {}) {
      const doneOutside = new Map<string, Promise<unknown>>()
      async function outside<Value>(key: string, slowWork: (services: Services) => Promise<Value>) {
        if (doneOutside.has(key)) return doneOutside.get(key) as Promise<Value>
        const start = async () => slowWork(services)
        throw new StepOutside(async () => doneOutside.set(key, start()).get(key))
      }
      const attempt = () =>
        database.transaction(
          async ({ query, onlyReads }) => {
            const effects: Parameters<Context['afterCommit']>[0][] = []
            const records = new RecordStore(query, columns, memory, asker?.caller?.id ?? 'server')
            const afterCommit: Context['afterCommit'] = (effect) => effects.push(effect)
            const isResumed = doneOutside.size > 0
            const context = { settings, query, onlyReads, records, afterCommit, outside, isResumed }
            const result = await work(context)
            return { result, effects }
          },
          { kind, changesSchema: takesLong, asker },
        )

      for (;;) {
        try {
          const { result, effects } = await attempt()
          for (const effect of effects) services.inBackground('An effect', () => effect(services))
          return result
        } catch (error) {
          if (!(error instanceof StepOutside)) throw error
          await error.work().catch(() => {})
        }
      }
    },
    inBackground(what, work) {
      const task: Promise<unknown> = Promise.resolve()
        .then(work)
        .catch((error) => logFailure(what, error))
        .finally(() => running.delete(task))
      running.add(task)
    },
    async backgroundDone() {
      while (running.size > 0) await Promise.all(running)
    },
  }
  return services
}
