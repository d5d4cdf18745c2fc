import type { TypedId } from '../../../contract/values'
import {
  isBuyerExchanged,
  isProductJob,
  isProductSold,
  isSellerExchanged,
} from '../../data/records/productStatus'
import { wayText } from '../../deal/listing/distanceText'
import { calculateDistanceInMeter } from '../../i18n/distance'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { translate } from '../../i18n/translate'
import { getCanBoostNow, getRunningPromotion } from '../../promotion/productPromotion'
import { getDevicePosition } from '../../store/appLevel/geolocation'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId, getMyTypelessId } from '../../store/currentUser'
import { getEntity, getIsProductLikedByMe } from '../../store/entities/entitySelectors'
import { PRODUCT_OWNER_PROFILE_PIC_SIZE, PRODUCT_THUMNAIL_SIZE } from '../../store/vocabulary/layoutSizes'
import { convertUrlForImageOptimization, type PictureSize } from '../../ui/pictures/imageSources'
import type { HelpWith } from '../mutualAid/serializeMutualAid'

/** All that the grid knows of a listing. */
export interface ProductCellRecord {
  name: string
  formattedPriceString: string
  hidePrice: boolean
  imageUrl?: string
  is_first_media_video: boolean
  isLikedByMe: boolean
  hideLike: boolean
  hideShare: boolean
  hideWalkingTime: boolean
  formattedWalkingTime?: string
  isBoosting: boolean
  shouldShowBoostButton: boolean
  promoteText: string
  /** The server placed it here because it is boosted. */
  isPromoted: boolean
  isMyProduct: boolean
  isProductSold: boolean
  shouldShowExchanged: boolean
  ownerProfilePicUrl?: string
  /** Without the owner. */
  teamMemberCount: number
  topicCount: number
  fromMutualAid: boolean
  helpWith?: HelpWith
}

const SHORTLY = { min: 'unit.minute', mi: 'unit.mile', km: 'unit.kilometre' } as const

const smallCopy = (url: string | undefined, size: PictureSize) =>
  url ? convertUrlForImageOptimization(url, size) : undefined

/** Listings are never taken out of the entity tables, so a listed id always finds its listing. */
export function makeProductCellRecord(
  state: RootState,
  productTypedId: TypedId<'product'>,
  { isPromoted = false, shouldHideBoostButton = false } = {},
): ProductCellRecord {
  const product = getEntity(state, 'product', productTypedId)
  if (!product) throw new Error(`${productTypedId} is listed but not in the entity tables`)
  const owner = getEntity(state, 'tolvane_user', product.owner.id)
  const fromMutualAid = Boolean(product.fromMutualAid)
  const isJob = isProductJob(product)
  const isMyProduct = product.owner.id === getMyTypedId(state)
  const isSold = isProductSold(product)
  const isBoosting = getRunningPromotion(state, productTypedId) !== null
  const hidesChats = isMyProduct || isJob || !product.price || isSold || owner?.is_snoozed
  const metresAway = calculateDistanceInMeter(getDevicePosition(state), product.geo)
  return {
    name: product.name,
    formattedPriceString: formatPriceWithLocalizationAware({
      price: product.price,
      currencyCode: product.currency,
      withSuffix: true,
    }),
    hidePrice: isJob || fromMutualAid,
    imageUrl: smallCopy(product.firstProductImage?.url, PRODUCT_THUMNAIL_SIZE),
    is_first_media_video: product.is_first_media_video,
    isLikedByMe: getIsProductLikedByMe(state, { productTypedId, privUserTypelessId: getMyTypelessId(state) }),
    hideLike: fromMutualAid,
    hideShare: !fromMutualAid,
    hideWalkingTime: !fromMutualAid || isMyProduct,
    formattedWalkingTime: wayText(metresAway, state.app.distanceUnit, SHORTLY) ?? undefined,
    isBoosting,
    shouldShowBoostButton: !shouldHideBoostButton && (isBoosting || getCanBoostNow(state, productTypedId)),
    promoteText: translate('view.productlist.cell.boosted'),
    isPromoted: isPromoted && !isSold,
    isMyProduct,
    isProductSold: isSold,
    shouldShowExchanged: isBuyerExchanged(product) && isSellerExchanged(product),
    ownerProfilePicUrl: smallCopy(owner?.profilePic?.url, PRODUCT_OWNER_PROFILE_PIC_SIZE),
    teamMemberCount: (state.entities.index.productTypedIdToTeamMemberCount.get(productTypedId) || 1) - 1,
    topicCount: hidesChats ? 0 : product.topic_count,
    fromMutualAid,
    helpWith: product.help_with,
  }
}
