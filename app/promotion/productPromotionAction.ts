import type { TypedId } from '../../contract/values'
import { queryProductDynamicBoostTiers } from '../data/functions/listingFunctions'
import { type AsyncThunk, action, type Thunk } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { updateEntities } from '../store/entities/entityActions'
import { getEntity } from '../store/entities/entitySelectors'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { showBoostDialog } from './BoostDialog'
import { boostProduct, showBoostPlanDetails } from './boostPurchase'
import { getBoostPlans, getBoostProductEnableForProduct } from './productPromotion'

/** Returns whether the plans are there. */
const loadPlans =
  (productTypedId: TypedId<'product'>): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    const known = getState().productPromotion.boostTiersMap[productTypedId]
    if (known?.tiers || known?.isFetching) return !known.isFetching
    dispatch(action(ActionTypes.WILL_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS, { productTypedId }))
    try {
      const { tiers } = await dispatch(queryProductDynamicBoostTiers(productTypedId))
      dispatch(updateEntities(tiers.flatMap(({ plans }) => plans)))
      dispatch(action(ActionTypes.DID_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS, { productTypedId, tiers }))
      return true
    } catch (failure) {
      dispatch(action(ActionTypes.DID_REJECT_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS, { productTypedId }))
      throw failure
    }
  }

export const showPromoteProductDialog =
  ({ productTypedId, via }: { productTypedId: TypedId<'product'>; via: string }): AsyncThunk =>
  async (dispatch, getState) => {
    if (!(await dispatch(loadPlans(productTypedId)))) return
    if (!showBoostDialog({ productTypedId, plans: getBoostPlans(getState(), productTypedId) })) return
    const { abTestBoostPlanPageDesign, abTestDynamicBoost } = getState().abTest
    dispatch(
      tagEvent(TRACKING_EVENTS.EVENT_AD_BOOSTING_PLAN_SHOWN, {
        via,
        case: abTestBoostPlanPageDesign,
        price_case: abTestDynamicBoost,
      }),
    )
  }

const checkBoostEnableForProduct =
  (productTypedId: TypedId<'product'>): Thunk<boolean> =>
  (_, getState) =>
    getBoostProductEnableForProduct(getState(), getEntity(getState(), 'product', productTypedId))

export const productPromotionAction = {
  showPromoteProductDialog,
  showBoostPlanDetails,
  boostProduct,
  checkBoostEnableForProduct,
}
