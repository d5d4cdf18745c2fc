import type { RecordOf } from '../../../contract/records'
import { type MaybeId, type MaybeTypedId, sameIds, typed } from '../../../contract/values'
import type { ChatRole } from '../../deal/listing/productAndChat'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'

type Person = RecordOf<'tolvane_user'> | null

/** What makes a chat an item chat. Other chats have neither. */
export interface DealIds {
  productTypedId?: MaybeTypedId<'product'>
  buyerTypedId?: MaybeTypedId<'tolvane_user'>
}

export interface Parties {
  product: RecordOf<'product'> | null
  owner: Person
  buyer: Person
  viewer: ChatRole
}

export function roleOf(personId: MaybeId, ownerId: MaybeId, buyerId: MaybeId): ChatRole {
  if (!personId) return 'member'
  if (sameIds(personId, ownerId)) return 'seller'
  return sameIds(personId, buyerId) ? 'buyer' : 'member'
}

export function getParties(state: RootState, { productTypedId, buyerTypedId }: DealIds): Parties {
  const product = getEntity(state, 'product', productTypedId)
  return {
    product,
    owner: getEntity(state, 'tolvane_user', product?.owner.id),
    buyer: getEntity(state, 'tolvane_user', buyerTypedId),
    viewer: roleOf(getMyTypedId(state), product?.owner.id, buyerTypedId),
  }
}

/**
 * Typed. The only anonymous person of an item chat is its buyer, whose older messages on a device keep the
 * former id after a login.
 */
export function getSenderId(
  state: RootState,
  message: RecordOf<'message'>,
  buyerTypedId?: MaybeTypedId<'tolvane_user'>,
) {
  const id = typed('tolvane_user', (message.sender ?? message.a_user_sender)?.id)
  const isAnonymous = message.a_user_sender || getEntity(state, 'tolvane_user', id)?.is_anonymous
  return (isAnonymous && buyerTypedId) || id
}
