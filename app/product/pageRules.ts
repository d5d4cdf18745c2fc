import { isProductJob, isProductSold } from '../data/records/productStatus'
import { SUPPORTED_TOPIC_STATES } from '../deal/listing/ChatCounterOfferView'
import type { ProductAndChat } from '../deal/listing/productAndChat'

export const getCanRenderOfferButton = ({
  product,
  productOwner,
  myRole,
  derivedTopicState,
}: Pick<ProductAndChat, 'product' | 'productOwner' | 'myRole' | 'derivedTopicState'>): boolean =>
  product !== null &&
  myRole !== 'seller' &&
  Boolean(product.price) &&
  !isProductJob(product) &&
  !isProductSold(product) &&
  !productOwner?.is_snoozed &&
  SUPPORTED_TOPIC_STATES.includes(derivedTopicState)

/** One tap on a ready message sends it, so they show only once it is known that nobody is blocked. */
export const getShouldRenderMessageTemplateList = ({ them, product, ...blocks }: ProductAndChat): boolean =>
  blocks.fetchedBlockedBy &&
  blocks.fetchedBlockedUsers &&
  !(
    blocks.isThemBlocked ||
    blocks.isBlockedByThem ||
    them?.disabled ||
    them?.is_shutdown ||
    product?.is_shutdown
  )
