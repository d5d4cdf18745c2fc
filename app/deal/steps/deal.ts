import { type ChatRecordType, type Message, newTopic } from '../../../contract/deals/chatRecords'
import type { MessageType } from '../../../contract/deals/messageTypes'
import type { Product } from '../../../contract/listings/listingRecords'
import { makeRecord, type RecordOf } from '../../../contract/records'
import { type MaybeTypedId, NO_ID, type TypedId } from '../../../contract/values'
import { setProductActive, setProductSold } from '../../data/records/productStatus'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import type { TrackingAttributes } from '../../store/tracking/eventTracking'
import { createLocalMessage } from '../outgoing'

/** Names a deal: by its topic, or by its listing while it has none. What the records say wins over the rest. */
export interface DealArgs {
  topicTypedId?: MaybeTypedId<'topic'>
  productTypedId?: MaybeTypedId<'product'>
  buyerTypedId?: MaybeTypedId<'tolvane_user'>
  ownerTypedId?: MaybeTypedId<'tolvane_user'>
  /** The chat whose list receives the messages; the temporary id stands in while there is none. */
  chatTypedId?: MaybeTypedId<ChatRecordType>
  tempChatTypedId?: MaybeTypedId<'topic'>
  etAttributes?: TrackingAttributes
}

export type Side = 'buyer' | 'owner'

export const otherSide = (side: Side): Side => (side === 'buyer' ? 'owner' : 'buyer')

/** A deal as the back end last confirmed it, for one step to be taken in it. */
export interface Deal {
  state: RootState
  product: RecordOf<'product'>
  /** A blank one under the temporary chat id when `hasTopic` is false. */
  topic: RecordOf<'topic'>
  hasTopic: boolean
  mySide: Side
  /** The standing price, 0 when there is none. */
  price: number
  isShipping: boolean
  /** Makes the step's next message. Each is a millisecond younger than the last, since chats order by time. */
  say(
    sender: Side,
    type: MessageType,
    content?: string | number,
    extras?: Partial<Message>,
  ): RecordOf<'message'>
}

const blankTopic = (
  product: RecordOf<'product'>,
  buyerTypedId: TypedId<'tolvane_user'>,
  id: TypedId<'topic'>,
): RecordOf<'topic'> => ({
  ...makeRecord('topic', id, newTopic(product.id, product.owner.id, buyerTypedId)),
  id,
})

export function readDeal(state: RootState, args: DealArgs): Deal {
  const stored = getEntity(state, 'topic', args.topicTypedId)
  const product = getEntity(state, 'product', stored?.product.id ?? args.productTypedId)
  const me = getMyTypedId(state)
  if (!product || !me) throw new Error('A step of a deal needs its listing and a session')
  const topic = stored ?? blankTopic(product, me, args.tempChatTypedId ?? NO_ID)
  let time = Date.now()
  return {
    state,
    product,
    topic,
    hasTopic: stored !== null,
    mySide: me === product.owner.id ? 'owner' : 'buyer',
    price: topic.counterValue || 0,
    isShipping: topic.transaction_method === 'shipping',
    say(sender, type, content = '', extras = {}) {
      const senderTypedId = topic[`product_${sender}`].id
      const createdAt = new Date(time++)
      const message = createLocalMessage({ senderTypedId, type, content: String(content) })
      return { ...message, ...extras, createdAt, updatedAt: createdAt }
    },
  }
}

export const isHandedOver = ({ topic }: Deal) =>
  topic.buyer_confirm_exchanged && topic.owner_confirm_exchanged

/** Which offer of its side the next one is; the chat words a later one as an update. */
export const nextOfferOf = ({ topic }: Deal, side: Side): Partial<Message> => ({
  counter_offer_count: (side === 'buyer' ? topic.counter_offer_count : topic.seller_counter_offer_count) + 1,
})

/** The listing goes to this chat's buyer, whatever its stock. */
export const soldOutright = ({ topic }: Deal, acceptedCounterOffer?: number): Partial<Product> =>
  setProductSold({
    buyer: topic.product_buyer,
    ...(acceptedCounterOffer !== undefined && { acceptedCounterOffer }),
  })

/** One unit goes to this chat's buyer. */
export function sale(deal: Deal, acceptedCounterOffer?: number): Partial<Product> {
  const { inventory_state, inventory } = deal.product
  if (inventory_state === 'quantity' && inventory && inventory > 0) return { inventory: inventory - 1 }
  return inventory_state === 'ever_green' ? {} : soldOutright(deal, acceptedCounterOffer)
}

export const BACK_ON_SALE: Partial<Product> = setProductActive({ buyer: null, acceptedCounterOffer: null })

/** What an agreed deal does to the owner's counters. */
export const ONE_MORE_DEAL = { preexchange_product_count: 1, selling_count: -1 }
