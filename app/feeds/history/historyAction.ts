import type { TypedId } from '../../../contract/values'
import { queue } from '../../../device/core/settling'
import { currentAsker } from '../../data/cache/asker'
import { saveProductViewHistory } from '../../data/functions/listingFunctions'
import { backendClient } from '../../data/road/backendClient'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { inBackground } from '../../store/inBackground'
import { type ProductViewHistory, storage } from '../../store/storage/storage'

/** One send at a time: two that overlapped would both find the same views on the device. */
const inTurn = queue()

export const viewedAProduct =
  (productTypedId: TypedId<'product'>, isMyProduct: boolean): Thunk =>
  (dispatch) => {
    if (!productTypedId) return
    const view = { productTypedId, viewedAtTimestamp: Date.now(), isMyProduct }
    dispatch(action(ActionTypes.VIEWED_A_PRODUCT, view))
    inBackground(() => storage.addProductViewHistories([view]))
  }

const keyOf = (view: ProductViewHistory) => `${view.productTypedId}:${view.viewedAtTimestamp}`

/** A view stays on the device until the server has it, so neither a failure nor the end of the app loses it. */
export const sendProductViewHistoriesToServer = (): AsyncThunk => (dispatch, getState) =>
  inTurn(async () => {
    if (!backendClient.accessToken) return
    const asker = currentAsker()
    const stored = await storage.getProductViewHistories()
    const byKey = new Map([...stored, ...getState().viewHistory.products].map((view) => [keyOf(view), view]))
    const views = [...byKey.values()]
    if (views.length === 0) return
    dispatch(action(ActionTypes.RESET_PRODUCT_VIEW_HISTORY))
    const product_view_histories = views.map((view) => ({
      product_typed_id: view.productTypedId,
      viewed_at: view.viewedAtTimestamp,
      is_my_product: Boolean(view.isMyProduct),
    }))
    try {
      await dispatch(saveProductViewHistory({ product_view_histories }))
    } catch {
      // What one person looked at must not be kept as the history of the next.
      if (asker.hasLeft()) return
      for (const view of stored) byKey.delete(keyOf(view))
      return storage.addProductViewHistories([...byKey.values()])
    }
    await storage.removeProductHistories(views)
  })

export const historyAction = { viewedAProduct, sendProductViewHistoriesToServer }
