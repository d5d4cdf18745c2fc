import type { TypedId } from '../../contract/values'
import { sendMessageToSupport } from '../data/functions/chatFunctions'
import * as server from '../data/functions/listingFunctions'
import { flagProduct as saveFlag } from '../data/road/recordOperations'
import { v2_getProductLink } from '../data/shareLinks'
import { translate } from '../i18n/translate'
import type { AsyncThunk } from '../store/action'
import { getEntity } from '../store/entities/entitySelectors'
import { senderGeoArgs } from './outgoing'

/** Reports a listing, and tells support why. */
export const flagProduct =
  ({ productTypedId, reason }: { productTypedId: TypedId<'product'>; reason: string }): AsyncThunk =>
  async (dispatch, getState) => {
    const product = getEntity(getState(), 'product', productTypedId)
    if (!product) return
    await dispatch(
      saveFlag({
        productTypedId,
        productName: product.name,
        productThumbnailUrl: product.firstProductImage?.url,
      }),
    )
    const link = await v2_getProductLink({ item: product, channel: 'copy_link' })
    const report = translate('message.flag_product', {
      PRODUCT_NAME: product.name,
      PRODUCT_URL: link,
      REASON: reason,
    })
    await dispatch(sendMessageToSupport(report))
  }

export const saveRemoveProductReason =
  (why: { productTypelessId: string; reason: 'edit'; remark?: { remark?: string } }): AsyncThunk =>
  async (dispatch, getState) => {
    const { productTypelessId: product_typeless_id, reason, remark = {} } = why
    await dispatch(
      server.saveRemoveProductReason({ product_typeless_id, reason, remark, ...senderGeoArgs(getState()) }),
    )
  }
