import type { TypedId } from '../../contract/values'
import { uuid } from '../../device/core/ids'
import * as server from '../data/functions/listingFunctions'
import { push } from '../navigation/navigationAction'
import type { AsyncThunk } from '../store/action'
import { updateEntities } from '../store/entities/entityActions'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'

/**
 * The id of each listing's purchase that has had no answer yet. Another try sends the same one, so that it counts once.
 */
const unanswered = new Map<string, string>()

/** Returns the boost. */
export const boostProduct =
  ({
    productTypedId,
    planTypedId,
  }: {
    productTypedId: TypedId<'product'>
    planTypedId: TypedId<'product_promotion_plan'>
  }): AsyncThunk<TypedId<'product_promotion'>> =>
  async (dispatch) => {
    const purchaseId = unanswered.get(productTypedId) ?? uuid()
    unanswered.set(productTypedId, purchaseId)
    const { product_promotion } = await dispatch(
      server.boostProduct({ productTypedId, planTypedId, purchaseId }),
    )
    unanswered.delete(productTypedId)
    dispatch(updateEntities([product_promotion]))
    return product_promotion.id
  }

export const showBoostPlanDetails = (productPromotionTypedId: TypedId<'product_promotion'>) =>
  push(PAGE_NAMES.BOOST_PLAN_DETAILS_PAGE, { productPromotionTypedId })
