import type { AnyRecord, RecordOf, RecordType } from '../../../contract/records'
import type { Comparison, KeyPath, Predicate, Query } from '../../../contract/wire/query'
import { RealmModule } from '../../../device/storage/realm'
import { NO_LIMIT, type Operator, type Selection, type Sorting } from '../../../device/storage/realmRows'
import { crashReporter } from '../../store/tracking/crashReporter'
import { fromStoreRow, type LocalFilter, type LocalRow, toStoreFilter, toStoreRow } from './LocalStoreBridge'
import {
  formatToSkygearRecordWithTransient,
  prepareSkygearRecordsToBeSaved,
  toColumnValue,
} from './RecordFormatter'

const DEFAULT_LIMIT = 50

const OPERATORS: Record<Comparison, Operator> = {
  eq: '==',
  neq: '!=',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
}

const ENVELOPE_PROPERTIES: Record<string, string> = { _created_at: 'createdAt', _updated_at: 'updatedAt' }

const propertyOf = ({ $val }: KeyPath) => ENVELOPE_PROPERTIES[$val] ?? $val

const isComparison = (predicate: Predicate): predicate is Extract<Predicate, { 0: Comparison }> =>
  predicate[0] in OPERATORS

function toFilter(predicate: Predicate | undefined): LocalFilter {
  if (!predicate || predicate.length < 2) return []
  if (isComparison(predicate)) {
    const [comparison, path, value] = predicate
    return [OPERATORS[comparison], propertyOf(path), toColumnValue(value)]
  }
  const [operator, ...conditions] = predicate
  if (operator !== 'and') throw new Error('Operator is not supported')
  return ['AND', ...conditions.map(toFilter)]
}

interface RowChoice {
  recordType: string
  filter?: LocalFilter
  offset?: number
  /** `Infinity` for all rows. */
  limit?: number
}

const toSelection = (
  { recordType, filter = [], offset = 0, limit = DEFAULT_LIMIT }: RowChoice,
  sortings: readonly Sorting[] = [],
): Selection => [
  toStoreFilter(recordType, filter),
  sortings,
  offset,
  Number.isFinite(limit) ? limit : NO_LIMIT,
]

const saveRecords = (rows: readonly LocalRow[]) => RealmModule.save(rows.map(toStoreRow))

const saveSkygearRecords = async (records: readonly AnyRecord[]) =>
  saveRecords(records.map(prepareSkygearRecordsToBeSaved))

async function loadRecords(choice: RowChoice & { sortingMethods?: readonly Sorting[] }): Promise<LocalRow[]> {
  const rows = await RealmModule.load(choice.recordType, ...toSelection(choice, choice.sortingMethods))
  return rows.map(fromStoreRow)
}

/** Answers a query for the back end from what the device holds. */
async function loadSkygearRecord<Type extends RecordType>(query: Query<Type>): Promise<RecordOf<Type>[]> {
  const rows = await loadRecords({
    recordType: query.record_type,
    filter: toFilter(query.predicate),
    sortingMethods: query.sort?.map(([path, order]) => ({
      key: propertyOf(path),
      isAscending: order === 'asc',
    })),
    offset: query.offset,
    limit: query.limit,
  })
  const keys = Object.keys(query.include ?? {})
  return rows.map((row) => formatToSkygearRecordWithTransient(row, keys) as RecordOf<Type>)
}

/** A failure is reported here, since a logout goes on in spite of it. The store is then wiped at the next start. */
async function deleteAllObjects(): Promise<void> {
  try {
    await RealmModule.deleteAllObjects()
  } catch (error) {
    crashReporter.captureExceptionWithLineTag(error, 'LocalDatabase#deleteAllObjects')
    throw error
  }
}

/** The device's cache of back-end records, and the app's few tables of its own. */
export const LocalDatabase = {
  /** Fails when the store cannot be opened. */
  init: () => RealmModule.open(),
  /** For a store that does not open even after it was deleted: the cache lasts for this launch only. */
  continueInMemory: () => RealmModule.continueInMemory(),

  prepareSkygearRecordsToBeSaved,
  saveSkygearRecords,
  saveSkygearRecord: (record: AnyRecord) => saveSkygearRecords([record]),
  saveRecords,
  saveRecord: (row: LocalRow) => saveRecords([row]),
  loadSkygearRecord,
  loadRecords,

  deleteSkygearRecord: ({ recordType, _id }: Pick<AnyRecord, 'recordType' | '_id'>) =>
    RealmModule.delete(recordType, _id),
  deleteWithFilter: (choice: RowChoice & { sortings?: readonly Sorting[] }) =>
    RealmModule.deleteWithFilter(choice.recordType, ...toSelection(choice, choice.sortings)),
  deleteAllObjects,
}
