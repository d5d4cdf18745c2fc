import type { Rating } from '../../../contract/deals/chatRecords'
import { makeRecord, type RecordOf } from '../../../contract/records'
import { reference, type TypedId, typeless } from '../../../contract/values'
import { uuid } from '../../../device/core/ids'
import { ignore } from '../../../device/core/settling'
import { store } from '../../store/currentStore'
import { getMyTypelessId } from '../../store/currentUser'
import { updateProductsLikedByUser } from '../../store/entities/entityActions'
import { getAreProductsLikedByMeMap, getEntity } from '../../store/entities/entitySelectors'
import { fetchAreProductsLikedByMe, fetchRatings } from '../functions/listingFunctions'
import { recordQuery } from '../road/recordQuery'
import { LocalDatabase } from './LocalDatabase'
import { type FetchOptions, RecordFetcher } from './RecordFetcher'

export class CategoryQuery extends RecordFetcher {
  /** Answers from the device where it can, while the back end is asked at the same time. */
  async fetchCategories(): Promise<RecordOf<'category'>[]> {
    const query = recordQuery('category', { sort: [['category_order', 'asc']] })
    const remote = this.fetchRemote(query)
    remote.catch(ignore)
    const local = await LocalDatabase.loadSkygearRecord(query).catch(() => [])
    if (local.length === 0) return remote
    // The back end may have answered first; its newer copies stay.
    this.updateEntities(local.filter(({ _id }) => !getEntity(store.getState(), 'category', _id)))
    return local
  }
}

export class ProductLikeFetcher extends RecordFetcher {
  async fetchAreProductsLikedByMe(
    productTypelessIds: readonly string[] = [],
  ): Promise<Record<string, boolean>> {
    if (productTypelessIds.length === 0) return {}
    // The person is noted before the call: the answer is about who asked, even if another person has logged in
    // meanwhile.
    const me = getMyTypelessId(store.getState())
    const shown = () => getAreProductsLikedByMeMap(store.getState(), { privUserTypelessId: me })
    const before = shown()
    const { ok: likes, error } = await store.dispatch(fetchAreProductsLikedByMe(productTypelessIds))
    if (!likes) throw new Error(error)
    // A heart that was tapped meanwhile is newer than the answer.
    const untouched = Object.entries(likes).filter(([id]) => shown().get(id) === before.get(id))
    store.dispatch(updateProductsLikedByUser(me, Object.fromEntries(untouched)))
    return likes
  }
}

export class ProductQuery extends RecordFetcher {
  /** The listing goes into the entity tables, whatever the options say. */
  async fetchProductById(
    productTypelessId: string,
    { includeIsLikedByMe = true }: { includeIsLikedByMe?: boolean } = {},
    options: FetchOptions<'product'> = {},
  ): Promise<RecordOf<'product'> | null> {
    const product = await this.fetchComplete(
      recordQuery('product', { where: { _id: productTypelessId }, include: ['owner', 'category', 'buyer'] }),
      { ...options, stateStorePolicy: 0 },
      ({ $transient }) => Boolean($transient?.owner && $transient.category),
    )
    if (product && includeIsLikedByMe) await new ProductLikeFetcher().fetchAreProductsLikedByMe([product._id])
    return product
  }
}

const QUERY_LIMIT = 50

interface NewRating extends Pick<Rating, 'ratingType' | 'content'> {
  recipientTypedId: TypedId<'tolvane_user'>
  senderTypedId: TypedId<'tolvane_user'>
  productTypedId: TypedId<'product'>
}

export class RatingFetcher extends RecordFetcher {
  /** Builds the record without saving it. */
  createNewRating({
    recipientTypedId,
    senderTypedId,
    productTypedId,
    ...said
  }: NewRating): RecordOf<'rating'> {
    return makeRecord('rating', uuid(), {
      ...said,
      owner: reference('tolvane_user', recipientTypedId),
      ownerId: typeless(recipientTypedId),
      sender: reference('tolvane_user', senderTypedId),
      senderId: typeless(senderTypedId),
      product: reference('product', productTypedId),
    })
  }

  async fetchRatings(page: { tolvaneUserTypedId: TypedId<'tolvane_user'>; offset: number; limit?: number }) {
    const { tolvaneUserTypedId, offset, limit = QUERY_LIMIT } = page
    const { ratings, pinned_ratings } = await this.callAndKeep(
      fetchRatings({ tolvane_user_typed_id: tolvaneUserTypedId, offset, limit }),
      (reply) => [
        ...reply.ratings,
        ...reply.pinned_ratings,
        ...reply.tolvane_users,
        ...reply.products,
        ...reply.other_ratings,
      ],
    )
    return { ratingRecords: ratings, pinnedRatingRecords: pinned_ratings }
  }
}
