import type { BoostTier } from '../../contract/listings/listings'
import type { RecordOf } from '../../contract/records'
import type { AnyPoint, MaybeTypedId, TypedId } from '../../contract/values'
import { isProductSold } from '../data/records/productStatus'
import { serverNow } from '../data/road/serverClock'
import { calculateDistanceInMeter } from '../i18n/distance'
import { ActionTypes } from '../store/actionTypes'
import { getLastKnownGeolocation } from '../store/appLevel/geolocation'
import { createSlice } from '../store/createSlice'
import type { RootState } from '../store/currentStore'
import { getMyTypedId } from '../store/currentUser'
import { getEntity, getProductPromotionByProductTypedId } from '../store/entities/entitySelectors'

interface Tiers {
  isFetching: boolean
  tiers?: BoostTier[]
}

export interface ProductPromotionState {
  promotedProductMap: Record<string, boolean>
  boostTiersMap: Record<string, Tiers>
}

type OfListing = { productTypedId: TypedId<'product'> }

declare module '../store/action' {
  interface Actions {
    [ActionTypes.WILL_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS]: { payload: OfListing }
    [ActionTypes.DID_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS]: { payload: OfListing & { tiers: BoostTier[] } }
    [ActionTypes.DID_REJECT_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS]: { payload: OfListing }
  }
}

const initialState: ProductPromotionState = {
  promotedProductMap: {},
  boostTiersMap: {},
}

const setTiers =
  (isFetching: boolean) =>
  (state: ProductPromotionState, { productTypedId, ...fetched }: OfListing & Pick<Tiers, 'tiers'>) => ({
    ...state,
    boostTiersMap: {
      ...state.boostTiersMap,
      [productTypedId]: { ...state.boostTiersMap[productTypedId], ...fetched, isFetching },
    },
  })

const setPromoted = (
  state: ProductPromotionState,
  id: TypedId<'product'> | undefined,
  isPromoted: boolean,
) =>
  !id || Boolean(state.promotedProductMap[id]) === isPromoted
    ? state
    : { ...state, promotedProductMap: { ...state.promotedProductMap, [id]: isPromoted } }

/** Which listings are boosted and what boosting them costs, by typed id. Neither depends on who asks. */
export const productPromotion = createSlice(initialState, {
  [ActionTypes.WILL_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS]: setTiers(true),
  [ActionTypes.DID_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS]: setTiers(false),
  [ActionTypes.DID_REJECT_QUERY_PRODUCT_DYNAMIC_BOOST_TIERS]: setTiers(false),
  [ActionTypes.DID_FETCH_ITEM_CHAT_ALL]: (state, { product, isProductPromoted }) =>
    setPromoted(state, product.id, isProductPromoted),
  [ActionTypes.PRODUCTLIST_DID_FETCH_PRODUCTS]: (state, { products, promotedProductsPosition = [] }) =>
    promotedProductsPosition.reduce(
      (changed, position) => setPromoted(changed, products[position]?.id, true),
      state,
    ),
})

export const getIsProductPromoted = (state: RootState, productTypedId: MaybeTypedId<'product'>): boolean =>
  (state.productPromotion.promotedProductMap[productTypedId ?? ''] ?? false) &&
  isOnSale(getEntity(state, 'product', productTypedId))

/** The promotion that still runs. The entity tables also keep those whose time is over. */
export function getRunningPromotion(state: RootState, productTypedId: MaybeTypedId<'product'>) {
  const promotion = getProductPromotionByProductTypedId(state, productTypedId)
  return promotion && promotion.expiry_date.getTime() > serverNow() ? promotion : null
}

/** The plans that were fetched for a listing, in their order. */
export const getBoostPlans = (state: RootState, productTypedId: TypedId<'product'>) =>
  (state.productPromotion.boostTiersMap[productTypedId]?.tiers ?? [])
    .flatMap(({ plans }) => plans)
    .sort((a, b) => a.type - b.type || a.plan_order - b.plan_order)

function isInBoostArea({ options }: RootState, point: AnyPoint | null): boolean {
  const areas = options.iapProductPromotionLocations ?? []
  return point !== null && areas.some((area) => calculateDistanceInMeter(area, point) <= area.radius)
}

export const getMeIsInBoostProductEnabledAreas = (state: RootState): boolean =>
  isInBoostArea(state, getLastKnownGeolocation(state))

/** Whether the viewer may boost this listing where it lies, whatever has become of it. */
export const getBoostProductEnableForProduct = (
  state: RootState,
  product: RecordOf<'product'> | null | undefined,
): boolean =>
  product?.owner.id === getMyTypedId(state) &&
  (state.privUser.allowBoostAnywhere || isInBoostArea(state, product.geo))

export const isOnSale = (product: RecordOf<'product'> | null | undefined): product is RecordOf<'product'> =>
  !!product && !(isProductSold(product) || product.disabled || product.is_shutdown || product.fromMutualAid)

/** Whether to offer a boost now: the listing is eligible, on sale and not boosted. */
export function getCanBoostNow(state: RootState, productTypedId: MaybeTypedId<'product'>): boolean {
  const product = getEntity(state, 'product', productTypedId)
  if (!isOnSale(product)) return false
  return getBoostProductEnableForProduct(state, product) && !getRunningPromotion(state, productTypedId)
}
