import type { DerivedTopicState } from '../../../contract/deals/topicStates'
import type { RecordOf } from '../../../contract/records'
import { type MaybeTypedId, type TypedId, typeless } from '../../../contract/values'
import { isProductActive, isProductJob, isProductSold } from '../../data/records/productStatus'
import type { RootState } from '../../store/currentStore'
import {
  getEntity,
  getOptimisticEntity,
  getOptimisticTopicByCompositeKey,
  getTopicInvitedBy,
} from '../../store/entities/entitySelectors'
import { computeTempChatId, makeSelectDerivedTopicState } from '../steps/derivedTopicState'

/** Who somebody is in the chat of a listing. */
export type ChatRole = 'seller' | 'buyer' | 'member'

/** Somebody of a team that helps the seller sees the listing, and is in no chat about it. */
type ViewerRole = ChatRole | 'team-member'

/** Without a topic, the viewer's own chat about the listing is meant. */
export interface ChatAddress {
  productTypedId: TypedId<'product'>
  topicTypedId?: TypedId<'topic'>
}

const selectDerivedTopicState = makeSelectDerivedTopicState()

const NO_TOPIC = { entity: null, isOptimisitic: false }

function findTopic(
  state: RootState,
  { productTypedId, topicTypedId }: ChatAddress,
  buyerTypedId: MaybeTypedId<'tolvane_user'>,
) {
  if (topicTypedId) return getOptimisticEntity(state, 'topic', topicTypedId)
  return buyerTypedId ? getOptimisticTopicByCompositeKey(state, { productTypedId, buyerTypedId }) : NO_TOPIC
}

function senderTypeOf(role: ViewerRole, isInvitedByBuyer: boolean) {
  if (role === 'member') return isInvitedByBuyer ? 'buying_team' : 'selling_team'
  return role === 'team-member' ? 'team_listing_member' : role
}

/** Who the viewer is to a listing and its chat, and who is on the other side. Flat, so that it compares cheaply. */
export function selectProductAndChat(state: RootState, address: ChatAddress) {
  const { privUser } = state
  // Only the chat tells what it is about: a link could name another listing, and show it as paid.
  const chat = getEntity(state, 'topic', address.topicTypedId)
  const productTypedId = chat?.product.id ?? address.productTypedId
  const me = privUser.meTolvaneUserTypedId
  const userOf = (typedId: MaybeTypedId<'tolvane_user'>) => getEntity(state, 'tolvane_user', typedId)

  const { entity: product, isOptimisitic } = getOptimisticEntity(state, 'product', productTypedId)
  const productOwnerTypedId = product?.owner.id ?? null
  const isMine = product !== null && productOwnerTypedId === me
  const found = product ? findTopic(state, { ...address, productTypedId }, isMine ? null : me) : NO_TOPIC
  const topic = found.entity
  const topicTypedId = address.topicTypedId ?? (topic ? `topic/${topic._id}` : undefined)

  const productBuyerTypedId = topic?.product_buyer.id ?? (product && !isMine ? me : null)
  const invitedByTypedId = topic && me && getTopicInvitedBy(state, topicTypedId, me)
  const invitedBy = userOf(invitedByTypedId)
  const guest = invitedBy || !product ? 'member' : 'team-member'
  const myRole: ViewerRole = isMine ? 'seller' : product && productBuyerTypedId === me ? 'buyer' : guest

  const themTypedId = isMine ? productBuyerTypedId : productOwnerTypedId
  const holdsThem = (ids: readonly string[]) => themTypedId !== null && ids.includes(typeless(themTypedId))

  return {
    loggedIn: privUser.loggedIn,
    isOffline: state.app.connectivityType === 'none',
    payPalOffered: state.options.payPalOffered ?? false,
    isPayPalLinked: Boolean(privUser.paypalMerchantId),
    meTolvaneUserTypedId: me,
    productTypedId,
    product,
    productIsOptimisitic: isOptimisitic,
    productOwnerTypedId,
    productOwner: userOf(productOwnerTypedId),
    productBuyerTypedId,
    productBuyer: userOf(productBuyerTypedId),
    topicTypedId,
    tempChatTypedId: computeTempChatId(productTypedId, me, themTypedId),
    topic,
    topicIsOptimistic: found.isOptimisitic,
    topicIsShipping: topic?.transaction_method === 'shipping',
    derivedTopicState: selectDerivedTopicState({ meTypedId: me, product, topic }),
    myRole,
    invitedBy,
    etSenderType: product && senderTypeOf(myRole, invitedByTypedId === productBuyerTypedId),
    themTypedId,
    them: userOf(themTypedId),
    isThemBlocked: holdsThem(privUser.blockedUsers),
    isBlockedByThem: holdsThem(privUser.blockedBy),
    fetchedBlockedBy: privUser.fetchedBlockedBy,
    fetchedBlockedUsers: privUser.fetchedBlockedUsers,
    loadedBlockedBy: privUser.loadedBlockedBy,
    loadedBlockedUsers: privUser.loadedBlockedUsers,
  }
}

/** Whether a listing has been edited since this copy of it was read. */
export const isEditedSince = (read: ProductAndChat['product'], now: ProductAndChat['product']) =>
  !!read && !!now && read.edited_at?.getTime() !== now.edited_at?.getTime()

export type ProductAndChat = ReturnType<typeof selectProductAndChat>

/** Names what an offer answers: the listing as it stood there, and the other offer if there was one. */
export const whatIsAnswered = ({
  product,
  topic,
  derivedTopicState: state,
}: Pick<ProductAndChat, 'product' | 'topic' | 'derivedTopicState'>) =>
  [
    product?.edited_at?.getTime(),
    state,
    ...(state === 'state_listing' ? [] : [topic?.transaction_method, topic?.counterValue]),
  ].join()

const HANDED_OVER: readonly DerivedTopicState[] = [
  'state_exchanged',
  'state_ended',
  'state_me_confirmed_exchanged',
  'state_other_confirmed_exchange',
]

const hasInventory = (product: RecordOf<'product'>) =>
  product.inventory_state === 'ever_green'
    ? !isProductSold(product)
    : product.inventory_state === 'quantity' && (product.inventory ?? 0) > 0

/** What the viewer may do with the listing. */
export function permissionsOf(view: Pick<ProductAndChat, 'product' | 'myRole' | 'derivedTopicState'>) {
  const { product, derivedTopicState: state } = view
  const isMine = product !== null && view.myRole === 'seller' && !product.is_shutdown
  const isRemoved = state === 'state_product_removed'
  return {
    canEditProduct: isMine && isProductActive(product) && !isRemoved,
    canAddItemBackForSale:
      isMine && !isProductJob(product) && (isRemoved || (state === 'state_sold' && !hasInventory(product))),
    canAddDuplicateItemForSale: isMine && (isRemoved || HANDED_OVER.includes(state)),
  }
}
