import type { RecordOf } from '../../../contract/records'
import { queue } from '../../../device/core/settling'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { isLocalRow, type LocalFilter } from '../../data/cache/LocalStoreBridge'
import { formatToSkygearRecordWithTransient } from '../../data/cache/RecordFormatter'
import type { SortOrder } from '../../store/vocabulary/sortOrders'
import type { ListType } from './feedSettings'

// The first page of each feed stays on the device, to show until the server answers, or when it cannot.

const TABLE = 'productListSortOrder'

export interface CachePlace {
  feedType: ListType
  cacheKey: string
  sortBy: SortOrder
}

const inTurn = queue()

const rowsOf = ({ feedType, cacheKey, sortBy }: CachePlace): LocalFilter => [
  'AND',
  ['==', 'feed_type', feedType],
  ['==', 'typed_id', cacheKey],
  ['==', 'sortBy', sortBy],
]

export const loadCachedPage = (place: CachePlace, limit: number): Promise<RecordOf<'product'>[]> =>
  inTurn(async () => {
    const rows = await LocalDatabase.loadRecords({
      recordType: TABLE,
      filter: rowsOf(place),
      limit,
      sortingMethods: [{ key: 'order', isAscending: true }],
    })
    return rows
      .map(({ product }) => product)
      .filter(isLocalRow)
      .map((row) => formatToSkygearRecordWithTransient(row, ['category', 'owner', 'distance']))
      .filter((record) => record.recordType === 'product')
  })

export const cachePage = (place: CachePlace, products: readonly RecordOf<'product'>[]): Promise<void> =>
  inTurn(async () => {
    const { feedType, cacheKey, sortBy } = place
    await LocalDatabase.deleteWithFilter({ recordType: TABLE, filter: rowsOf(place), limit: Infinity })
    await LocalDatabase.saveRecords(
      products.map((product, order) => ({
        _recordType: TABLE,
        _id: [feedType, cacheKey, sortBy, order].join('#'),
        feed_type: feedType,
        typed_id: cacheKey,
        sortBy,
        order,
        product: LocalDatabase.prepareSkygearRecordsToBeSaved(product),
      })),
    )
  })
