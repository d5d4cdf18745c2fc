import { typeless } from '../../../contract/values'
import { ProductQuery } from '../../data/cache/listingFetchers'
import { RecordFetcher } from '../../data/cache/RecordFetcher'
import { type ChatAddress, selectProductAndChat } from '../../deal/listing/productAndChat'
import { productAndChatAction } from '../../deal/productAndChatAction'
import type { AsyncThunk } from '../../store/action'

const LAZY = { fetchPolicy: RecordFetcher.FetchPolicyLazy } as const

/** Brings the listing into the store, and the chat when there is one. */
export const findChat =
  ({ productTypedId, topicTypedId }: ChatAddress): AsyncThunk =>
  async (dispatch, getState) => {
    const known = () => selectProductAndChat(getState(), { productTypedId })
    if (topicTypedId)
      return dispatch(productAndChatAction.prepareDeepLinkIntoItemChat({ productTypedId, topicTypedId }))
    if (!known().product)
      await new ProductQuery().fetchProductById(typeless(productTypedId), { includeIsLikedByMe: false }, LAZY)

    const { topic, productOwnerTypedId, productBuyerTypedId } = known()
    if (topic || !productOwnerTypedId || !productBuyerTypedId) return
    await dispatch(
      productAndChatAction.fetchByCompositeUniqueKey({
        productId: typeless(productTypedId),
        productOwnerId: typeless(productOwnerTypedId),
        productBuyerId: typeless(productBuyerTypedId),
      }),
    )
  }
