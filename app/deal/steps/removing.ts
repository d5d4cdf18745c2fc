import type { RemovalReason } from '../../../contract/deals/deals'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { changeTolvaneUserCount } from '../../account/me/userCounters'
import { currentAsker } from '../../data/cache/asker'
import * as server from '../../data/functions/dealFunctions'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { updateEntities } from '../../store/entities/entityActions'
import { forgetText, textKey } from '../../store/storage/keptTexts'
import { formatPriceForEventTracking } from '../../store/tracking/eventTracking'
import { senderGeoArgs } from '../outgoing'
import { BACK_ON_SALE, type Deal, isHandedOver, readDeal } from './deal'
import { report } from './dealEvents'
import { applyReply, call, ungatedStep } from './frame'

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.DID_REMOVE_ITEM]: { payload: { product: RecordOf<'product'> } }
    [ActionTypes.DID_RELIST_ITEM]: { payload: { product: RecordOf<'product'> } }
  }
}

interface Removal {
  productTypedId: TypedId<'product'>
  reason: RemovalReason
  remark?: { remark?: string }
}

const listedPrice = ({ product: { price } }: Deal) => ({
  actualPrice: price,
  price: formatPriceForEventTracking(price),
})

/**
 * Removes a listing. The confirmed record changes at once, so that the feeds hide the listing too; a refusal brings it
 * back.
 */
export const performRemoveProduct =
  ({ productTypedId, reason, remark = {} }: Removal): AsyncThunk =>
  async (dispatch, getState) => {
    const deal = readDeal(getState(), { productTypedId })
    const { product } = deal
    const asker = currentAsker()
    const removed = { ...product, disabled: true }
    dispatch(changeTolvaneUserCount(product.owner.id, 'selling_count', -1))
    dispatch(updateEntities([removed]))
    try {
      const request = { product_typeless_id: product._id, reason, remark, ...senderGeoArgs(deal.state) }
      dispatch(applyReply(await dispatch(server.removeListedProduct(request)), asker))
    } catch (failure) {
      dispatch(updateEntities([product]))
      dispatch(changeTolvaneUserCount(product.owner.id, 'selling_count', 1))
      throw failure
    }
    dispatch(forgetText(textKey('removal', reason, productTypedId)))
    dispatch(report(deal, 'EVENT_REMOVE_ITEM', { ...listedPrice(deal), reason }))
    dispatch(action(ActionTypes.DID_REMOVE_ITEM, { product: removed }))
  }

export const performRelistProduct = ungatedStep((deal) => {
  const { product } = deal
  // A deal that both sides have confirmed stays as it is.
  const reopensChat = deal.hasTopic && !isHandedOver(deal)
  const relisted = deal.say('owner', 'system:relist')
  return {
    messages: reopensChat ? [relisted] : [],
    topic: reopensChat ? { state: 'state_listing', sold: false } : undefined,
    product: BACK_ON_SALE,
    counts: { owner: { preexchange_product_count: -1, selling_count: 1 } },
    send: call(server.relistProduct, {
      product_id: product._id,
      ctx_topic_id: deal.hasTopic ? deal.topic._id : null,
      ctx_relist_system_message_id: relisted._id,
    }),
    onStart: [report(deal, 'EVENT_SELLER_RELIST_THE_ITEM', listedPrice(deal))],
    onSuccess: [(dispatch) => dispatch(action(ActionTypes.DID_RELIST_ITEM, { product }))],
  }
})
