import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { queue } from '../../../device/core/settling'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { isLocalRow, type LocalFilter, type LocalRow } from '../../data/cache/LocalStoreBridge'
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

/** A listing of a page, with what its cell shows besides. */
export interface CachedListing {
  product: RecordOf<'product'>
  /** The typeless id of the reader, if they like it. */
  likedBy: string | null
  /** The server placed it here because it is boosted. */
  isPromoted: boolean
  promotion: RecordOf<'product_promotion'> | null
}

const recordIn = (column: LocalRow[string], included: string[] = []) =>
  isLocalRow(column) ? formatToSkygearRecordWithTransient(column, included) : null

function listingIn(row: LocalRow): CachedListing[] {
  const product = recordIn(row.product, ['category', 'owner', 'distance'])
  const promotion = recordIn(row.promotion)
  if (product?.recordType !== 'product') return []
  return [
    {
      product,
      likedBy: typeof row.liked_by === 'string' ? row.liked_by : null,
      isPromoted: row.isPromoted === true,
      promotion: promotion?.recordType === 'product_promotion' ? promotion : null,
    },
  ]
}

export const loadCachedPage = (place: CachePlace, limit: number): Promise<CachedListing[]> =>
  inTurn(async () => {
    const rows = await LocalDatabase.loadRecords({
      recordType: TABLE,
      filter: rowsOf(place),
      limit,
      sortingMethods: [{ key: 'order', isAscending: true }],
    })
    return rows.flatMap(listingIn)
  })

export const cachePage = (place: CachePlace, listings: readonly CachedListing[]): Promise<void> =>
  inTurn(async () => {
    const { feedType, cacheKey, sortBy } = place
    await LocalDatabase.saveRecords(
      listings.map(({ product, likedBy, isPromoted, promotion }, order) => ({
        _recordType: TABLE,
        _id: [feedType, cacheKey, sortBy, order].join('#'),
        feed_type: feedType,
        typed_id: cacheKey,
        sortBy,
        order,
        product: LocalDatabase.prepareSkygearRecordsToBeSaved(product),
        product_id: product.id,
        liked_by: likedBy,
        isPromoted,
        promotion: promotion && LocalDatabase.prepareSkygearRecordsToBeSaved(promotion),
      })),
    )
    // The rest of a longer former page goes last, so that a full device or the end of the app leaves a page to show.
    const rest: LocalFilter = ['AND', rowsOf(place), ['>=', 'order', listings.length]]
    await LocalDatabase.deleteWithFilter({ recordType: TABLE, filter: rest, limit: Infinity })
  })

/** Brings a heart that was tapped into the pages that hold its listing. */
export const cacheLike = (productTypedId: TypedId<'product'>, likedBy: string | null): Promise<void> =>
  inTurn(async () => {
    const filter: LocalFilter = ['==', 'product_id', productTypedId]
    const rows = await LocalDatabase.loadRecords({ recordType: TABLE, filter, limit: Infinity })
    await LocalDatabase.saveRecords(rows.map(({ _id }) => ({ _recordType: TABLE, _id, liked_by: likedBy })))
  })
