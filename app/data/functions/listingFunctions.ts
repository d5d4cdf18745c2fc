import type { TypedId } from '../../../contract/values'
import { backendClient } from '../road/backendClient'
import { callFunction, camelKeys, passing, QUIETLY, quietly, renaming, shaped } from './functionWrappers'

export const sellPostItem = passing('tolvane:sellitem_post_item')
export const sellEditItem = passing('tolvane:sellitem_edit_item')
export const saveRemoveProductReason = quietly('tolvane:saveRemoveProductReason')
export const unlistMyProduct = passing('tolvane:unlistMyProduct')

export const likeProduct = passing('tolvane:likeProduct')
export const unlikeProduct = passing('tolvane:unlikeProduct')

export const fetchAreProductsLikedByMe = (productIds: readonly string[]) =>
  quietly('tolvane:areProductsLikedByMe')(productIds, backendClient.currentUserId)

export const fetchProductViewData = quietly('tolvane:fetchProductViewData')
export const saveProductViewHistory = quietly('tolvane:saveProductViewHistory_v2')

export const queryNumberOfPeopleNearbyProduct = (productTypedId: TypedId<'product'>) =>
  quietly('tolvane:queryNumberOfPeopleNearbyProduct')({ product_typed_id: productTypedId })

export const fetchProductInterestTolvaneUsers = shaped(
  renaming('tolvane:fetch_product_interest_tolvane_users', QUIETLY),
  camelKeys,
)

export const queryProductDynamicBoostTiers = (productTypedId: TypedId<'product'>) =>
  callFunction('tolvane:lookUpProductBoostTiers', { product_typed_id: productTypedId })

export const boostProduct = renaming('tolvane:boostProduct')
export const fetchAndDeleteBoostShare = shaped(quietly('tolvane:fetch_and_delete_boost_share'), camelKeys)

export const markFeaturedProduct = (productTypedId: TypedId<'product'> | null) =>
  callFunction('tolvane:markFeaturedProduct', { productTypedId })

export const fetchTolvaneUserFeaturedProduct = (tolvaneUserTypedId: TypedId<'tolvane_user'>) =>
  quietly('tolvane:fetch_tolvane_user_featured_products')({ tolvaneUserTypedId })

export const fetchRatings = quietly('tolvane:fetchRatings')

export const pinRatings = (ratingTypedIds: readonly TypedId<'rating'>[]) =>
  callFunction('tolvane:pinRatings', { rating_typed_ids: ratingTypedIds })

export const productAddTeam = shaped(renaming('tolvane:product_add_team'), camelKeys)
export const productRemoveTeam = renaming('tolvane:product_remove_team')
