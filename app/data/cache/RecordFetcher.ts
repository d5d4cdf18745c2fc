import type { AnyRecord, RecordOf, RecordType } from '../../../contract/records'
import type { Database, Query } from '../../../contract/wire/query'
import type { AsyncThunk } from '../../store/action'
import { store } from '../../store/currentStore'
import { updateEntities } from '../../store/entities/entityActions'
import { inBackground } from '../../store/inBackground'
import { skygearDBAction } from '../road/backendActions'
import type { RequestOptions } from '../road/requestRoad'
import { type Asker, currentAsker } from './asker'
import { LocalDatabase } from './LocalDatabase'

export interface FetchOptions<Type extends RecordType> extends RequestOptions {
  /** One of the `FetchPolicy…` of `RecordFetcher`; the device first and then the back end when absent. */
  fetchPolicy?: 1 | 2 | 3 | 4
  /** One of the `CachePolicy…`; remote records are cached when absent. */
  cachePolicy?: 1 | 2
  /** Bits `StateStorePolicy…`: which records go into the entity tables. Both when absent or 0. */
  stateStorePolicy?: number
  skygearDB?: Database
  onLocalDatabaseResults?: (records: RecordOf<Type>[]) => void
  onRemoteResults?: (records: RecordOf<Type>[]) => void
}

/** Runs a query on the device, on the back end or on both. The base of the fetchers of single types. */
export class RecordFetcher {
  static readonly FetchPolicyLocalAndThenRemote = 1
  static readonly FetchPolicyLocalOnly = 2
  static readonly FetchPolicyRemoteOnly = 3
  /** The back end is asked only when the device has nothing. */
  static readonly FetchPolicyLazy = 4

  static readonly CachePolicyCacheRemoteResult = 1
  static readonly CachePolicyDoNotCache = 2

  static readonly StateStorePolicyUpsertRemote = 1
  static readonly StateStorePolicyUpsertLocal = 2

  async fetchWithSkygearQuery<Type extends RecordType>(
    query: Query<Type>,
    options: FetchOptions<Type> = {},
  ): Promise<RecordOf<Type>[]> {
    const { fetchPolicy } = options
    if (fetchPolicy !== RecordFetcher.FetchPolicyRemoteOnly) {
      const local = await this.fetchLocal(query, options)
      if (fetchPolicy === RecordFetcher.FetchPolicyLocalOnly) return local
      if (fetchPolicy === RecordFetcher.FetchPolicyLazy && local.length > 0) return local
    }
    return this.fetchRemote(query, options)
  }

  cacheSkygearRecords(records: readonly AnyRecord[]): Promise<void> {
    return LocalDatabase.saveSkygearRecords(records)
  }

  updateEntities(records: readonly AnyRecord[]): void {
    store.dispatch(updateEntities(records))
  }

  /** Calls a server function, and keeps the records of its reply like those of a query. */
  protected async callAndKeep<Reply>(request: AsyncThunk<Reply>, recordsOf: (reply: Reply) => AnyRecord[]) {
    const asker = currentAsker()
    const reply = await store.dispatch(request)
    const records = recordsOf(reply)
    this.updateEntities(records)
    this.cacheFor(asker, records)
    return reply
  }

  /** Caches nothing once the person who asked has logged out, since the logout has wiped the device. */
  private cacheFor(asker: Asker, records: readonly AnyRecord[]): void {
    if (!asker.hasLeft()) inBackground(() => this.cacheSkygearRecords(records))
  }

  /** The first record. When it lacks what the caller needs, the back end is asked once more. */
  protected async fetchComplete<Type extends RecordType>(
    query: Query<Type>,
    options: FetchOptions<Type>,
    isComplete: (record: RecordOf<Type>) => boolean,
  ): Promise<RecordOf<Type> | null> {
    const [first] = await this.fetchWithSkygearQuery(query, options)
    if (!first || isComplete(first)) return first ?? null
    const cachePolicy = RecordFetcher.CachePolicyCacheRemoteResult
    const [fetched] = await this.fetchRemote(query, { ...options, cachePolicy })
    return fetched ?? null
  }

  protected async fetchLocal<Type extends RecordType>(query: Query<Type>, options: FetchOptions<Type> = {}) {
    const records = await LocalDatabase.loadSkygearRecord(query)
    if (upserts(options, RecordFetcher.StateStorePolicyUpsertLocal)) this.updateEntities(records)
    options.onLocalDatabaseResults?.(records)
    return records
  }

  protected async fetchRemote<Type extends RecordType>(query: Query<Type>, options: FetchOptions<Type> = {}) {
    const asker = currentAsker()
    const records = await store.dispatch(
      skygearDBAction(options.skygearDB ?? 'publicDB', 'query', query, options),
    )
    options.onRemoteResults?.(records)
    if (upserts(options, RecordFetcher.StateStorePolicyUpsertRemote)) this.updateEntities(records)
    if (options.cachePolicy !== RecordFetcher.CachePolicyDoNotCache) this.cacheFor(asker, records)
    return records
  }
}

const upserts = ({ stateStorePolicy }: { stateStorePolicy?: number }, bit: number) =>
  !stateStorePolicy || (stateStorePolicy & bit) !== 0
