import type { Product } from '../../../contract/listings/listingRecords'
import { PRODUCT_THUMNAIL_SIZE } from '../../store/vocabulary/layoutSizes'
import { convertUrlForImageOptimization } from '../../ui/pictures/imageSources'

/** The very picture that a grid shows of the listing, which the device therefore has already. */
export function coverOf(product: Product | null): { uri: string } | null {
  const url = product?.firstProductImage?.url
  return url ? { uri: convertUrlForImageOptimization(url, PRODUCT_THUMNAIL_SIZE) } : null
}
