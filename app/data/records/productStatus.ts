import {
  BOOST_FAR_AWAY,
  CATEGORY_IDS,
  type Product,
  STATUS_ACTIVE,
  STATUS_BUYER_EXCHANGED,
  STATUS_SELLER_EXCHANGED,
  STATUS_SOLD,
} from '../../../contract/listings/listingRecords'
import { type MaybeId, sameIds } from '../../../contract/values'

const hasStatus = (bit: number) => (product: Pick<Product, 'product_status'>) =>
  (product.product_status & bit) !== 0

export const isProductActive = hasStatus(STATUS_ACTIVE)
export const isProductSold = hasStatus(STATUS_SOLD)
export const isBuyerExchanged = hasStatus(STATUS_BUYER_EXCHANGED)
export const isSellerExchanged = hasStatus(STATUS_SELLER_EXCHANGED)

export const isCategoryJob = (categoryId: MaybeId) => sameIds(categoryId, CATEGORY_IDS.jobs)
export const isCategoryCar = (categoryId: MaybeId) => sameIds(categoryId, CATEGORY_IDS.cars)
export const isCategoryProperty = (categoryId: MaybeId) => sameIds(categoryId, CATEGORY_IDS.property)

/** A listing in the jobs category that was posted without the job form is an ordinary one. */
export const isProductJob = (product: Pick<Product, 'category' | 'specific_data'>) =>
  Boolean(product.specific_data) && isCategoryJob(product.category?.id)

export const setProductActive = <Fields extends Partial<Product>>(product: Fields): Fields => ({
  ...product,
  product_status: STATUS_ACTIVE,
  disabled: false,
})

export const setProductSold = <Fields extends Partial<Product>>(product: Fields): Fields => ({
  ...product,
  product_status: STATUS_SOLD,
})

export const TYPE_PROMOTE_NEARBY = 'nearby'
export const TYPE_PROMOTE_FAR_AWAY = 'farAway'

export const getProductPromotionType = ({ type }: { type: number }) =>
  type & BOOST_FAR_AWAY ? TYPE_PROMOTE_FAR_AWAY : TYPE_PROMOTE_NEARBY
