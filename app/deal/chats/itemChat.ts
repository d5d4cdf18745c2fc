import { type MaybeTypedId, type TypedId, typeless } from '../../../contract/values'
import { currentAsker } from '../../data/cache/asker'
import { TopicFetcher } from '../../data/cache/chatFetchers'
import * as server from '../../data/functions/chatFunctions'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { getMyTypelessId } from '../../store/currentUser'
import {
  type ItemChatAll,
  updateEntities,
  updateProductsLikedByUser,
} from '../../store/entities/entityActions'
import { getEntity, getIsProductLikedByMe } from '../../store/entities/entitySelectors'
import { keepLaterLikes } from '../likes'

interface ItemChatIds {
  productTypedId: TypedId<'product'>
  topicTypedId?: MaybeTypedId<'topic'>
}

/** Loads a listing with all that belongs to it, and my chat about it. Returns nothing if I have left meanwhile. */
export const fetchAll =
  ({
    productTypedId,
    topicTypedId,
    skipEnsureTopic,
  }: ItemChatIds & { skipEnsureTopic?: boolean }): AsyncThunk<ItemChatAll | undefined> =>
  async (dispatch, getState) => {
    const asker = currentAsker()
    const here = getLastKnownGeolocation(getState())
    const knownBlocks = getState().privUser
    const withLaterLikes = dispatch(keepLaterLikes())
    const reply = await dispatch(
      server.fetchItemChat({
        productTypelessId: typeless(productTypedId),
        topicTypelessId: typeless(topicTypedId),
        lat: here?.lat,
        lng: here?.lng,
        skipEnsureTopic,
      }),
    )
    if (asker.hasLeft()) return undefined
    const me = getMyTypelessId(getState())
    const { products, productLikeMap } = withLaterLikes({
      products: [reply.product],
      productLikeMap: { [reply.product._id]: reply.isProductLikedByMe },
    })
    dispatch(updateProductsLikedByUser(me, productLikeMap))
    const all = {
      ...reply,
      product: products[0] ?? reply.product,
      isProductLikedByMe: getIsProductLikedByMe(getState(), { productTypedId, privUserTypelessId: me }),
      knownBlocks,
      meTolvaneUserTypelessId: me,
    }
    dispatch(action(ActionTypes.DID_FETCH_ITEM_CHAT_ALL, all))
    asker.keep([all.product, all.topic, ...all.productKeywords, ...all.groups, ...all.tolvaneUsers])
    return all
  }

/** Settles when the chat and its listing are in the entity tables. */
export const prepareDeepLinkIntoItemChat =
  ({ productTypedId, topicTypedId }: ItemChatIds & { topicTypedId: TypedId<'topic'> }): AsyncThunk =>
  async (dispatch, getState) => {
    if (getEntity(getState(), 'topic', topicTypedId) && getEntity(getState(), 'product', productTypedId))
      return
    const isOnDevice = await new TopicFetcher()
      .loadIntoStoreByIdFromLocalOnly(typeless(topicTypedId))
      .catch(() => false)
    if (!isOnDevice) await dispatch(fetchAll({ productTypedId, topicTypedId }))
  }

export const fetchByCompositeUniqueKey =
  (key: { productId: string; productOwnerId: string; productBuyerId: string }) => () =>
    new TopicFetcher().fetchByCompositeUniqueKey(key)

/** The owner opens a chat with somebody who is interested. */
export const sellerEnsureTopic =
  (ids: {
    productTypedId: TypedId<'product'>
    buyerTypedId: TypedId<'tolvane_user'>
  }): ReturnType<typeof server.sellerEnsureTopic> =>
  async (dispatch) => {
    const topic = await dispatch(server.sellerEnsureTopic(ids))
    dispatch(updateEntities([topic]))
    return topic
  }
