import { type Asset, type Reference, reference, type TypedId, typeless } from '../values'
import type { SenderGeo } from '../wire/arguments'
import type { ImageType } from './messageTypes'
import type { TopicState, TRANSACTION_METHODS } from './topicStates'

export const CHAT_RECORD_TYPES = ['topic', 'group_topic', 'direct_topic'] as const
export type ChatRecordType = (typeof CHAT_RECORD_TYPES)[number]

export interface Money {
  currency_code: string
  /** Decimal text. */
  value: string
}

export interface PayPalOrderStatus {
  transaction_id: string
  payment: { total: Money; paypal_fee: Money; platform_fee: Money; net_amount: Money }
  shipping_info?: { name: string; address: string }
}

/**
 * What names a payment on both phones. Somebody who stands between two honest people can copy everything else, and have the
 * one pay him for what he gets from the other.
 */
export const paymentNumber = (transactionId: string) => transactionId.slice(-4)

export interface MessageData {
  /** These two win over the message's own. */
  type?: string
  content?: string
  is_shipping?: boolean
  buyer_confirm_exchanged?: boolean
  owner_confirm_exchanged?: boolean
  shipping_address?: string
  seller_connected?: boolean
  capture_error?: { description: string; issue: string }
}

export interface TimelineStep {
  /** ISO text. */
  _created_at: string
  type: string
  content: string
  counter_offer_count?: number
  sender_typed_id: TypedId<'tolvane_user'>
  message_data?: MessageData
}

/** What every kind of chat keeps about its messages. */
interface ChatSummary {
  first_message_id?: Reference<'message'> | null
  last_message_id?: Reference<'message'> | null
  cached_message?: string
  cached_message_type?: string
  /** JSON text about the last message, with variants for seller and buyer. */
  metadata?: string
}

/** The chat of one buyer about one listing, and the deal in it. */
export interface Topic extends ChatSummary {
  product: Reference<'product'>
  product_owner: Reference<'tolvane_user'>
  product_buyer: Reference<'tolvane_user'>
  product_id: string
  product_owner_id: string
  product_buyer_id: string
  state: TopicState
  prev_state?: TopicState | null
  /** The standing price, 0 when there is none. */
  counterValue: number
  counter_offer_count: number
  seller_counter_offer_count: number
  sold: boolean
  sold_at?: Date | null
  /**
   * The units that the deal has taken from the listing's stock, and gives back when it is undone. Older deals hold
   * `true` for one.
   */
  took_from_stock?: number | boolean | null
  buyer_confirm_exchanged: boolean
  owner_confirm_exchanged: boolean
  buyer_rated: boolean
  owner_rated: boolean
  transaction_method?: (typeof TRANSACTION_METHODS)[number] | null
  has_paypal_order?: boolean
  paypal_order_status?: PayPalOrderStatus | null
  /** Newest first. */
  timeline?: TimelineStep[]
  auto_settlement_date?: Date | null
  sent_normal_message?: boolean
  buyer_message_count?: number
  owner_message_count?: number
  buyer_last_seen?: Date
  owner_last_seen?: Date
  /**
   * Only in replies to the owner; the distance is in metres, rounded to 100. Null for a buyer who has written from several
   * places.
   */
  buyer_shared_location?: boolean
  buyer_distance?: number | null
  cached_message_sender_id?: string
  timestamp?: string
  active?: number
  disabled?: boolean
  /** The buyer has another chat about the same listing. Whatever is agreed on next belongs there. */
  is_earlier_deal?: boolean
}

/** A buyer's chat about a listing before anything is said in it. Ids may be typed or typeless. */
export const newTopic = (productId: string, ownerId: string, buyerId: string): Topic => ({
  product: reference('product', productId),
  product_owner: reference('tolvane_user', ownerId),
  product_buyer: reference('tolvane_user', buyerId),
  product_id: typeless(productId),
  product_owner_id: typeless(ownerId),
  product_buyer_id: typeless(buyerId),
  state: 'state_listing',
  counterValue: 0,
  counter_offer_count: 0,
  seller_counter_offer_count: 0,
  sold: false,
  buyer_confirm_exchanged: false,
  owner_confirm_exchanged: false,
  buyer_rated: false,
  owner_rated: false,
})

/** Belongs to exactly one of `topic`, `group_topic` and `direct_topic`. Nobody is told where its sender was. */
export interface Message extends SenderGeo {
  topic?: Reference<'topic'>
  group_topic?: Reference<'group_topic'>
  direct_topic?: Reference<'direct_topic'>
  sender?: Reference<'tolvane_user'>
  a_user_sender?: Reference<'a_user'>
  type: string
  content?: string
  image?: Asset
  image_type?: ImageType
  image_width?: number
  image_height?: number
  /** JSON text: a list of pictures. */
  image_data?: string
  product?: Reference<'product'>
  rating?: Reference<'rating'>
  rating_id?: string
  counter_offer_count?: number
  message_data?: MessageData
  prev_message_id?: Reference<'message'> | null
  topic_id?: string
  should_send_push_noti?: boolean
  /** Set on the device: sending failed. */
  hasError?: boolean
}

/** One row of one person's inbox. */
export interface ChatFeed {
  feed_type: 'normal' | 'group' | 'direct' | 'search_alert' | 'tolvanebot'
  tolvane_user?: Reference<'tolvane_user'>
  a_user?: Reference<'a_user'>
  topic?: Reference<'topic'>
  product?: Reference<'product'>
  product_owner?: Reference<'tolvane_user'>
  product_buyer?: Reference<'tolvane_user'>
  group_topic?: Reference<'group_topic'>
  group?: Reference<'group'>
  direct_topic?: Reference<'direct_topic'>
  search_alert?: Reference<'search_alert'>
  cached_group_message_sender?: Reference<'tolvane_user'>
  /** Unread messages. */
  cached_message_count: number
  last_read_at?: Date
  is_archived: boolean
  branch_path?: string
  /** The inbox filter of the request, echoed. */
  filter_type?: string
  /** Set on the device. */
  shouldDisplay?: boolean
}

/** The records that a row of the inbox shows. */
export const RECORDS_OF_ROW: (keyof ChatFeed)[] = [
  'topic',
  'product',
  'product_owner',
  'product_buyer',
  'group_topic',
  'group',
  'direct_topic',
  'search_alert',
  'cached_group_message_sender',
]

export const TYPE_THUMB = 'thumb'
export const TYPE_COMMENT = 'comment'
export const RATING_TYPES = [TYPE_THUMB, TYPE_COMMENT] as const

export interface Rating {
  /** Who received it. */
  owner: Reference<'tolvane_user'>
  ownerId: string
  sender: Reference<'tolvane_user'>
  senderId: string
  product: Reference<'product'>
  /**
   * The chat of the rated deal. One person may have had two deals on one listing, as a guest and then with the account.
   * Never sent to the app.
   */
  topic?: Reference<'topic'>
  ratingType: (typeof RATING_TYPES)[number]
  content?: string
  other_rating?: Reference<'rating'> | null
  /** When both sides had confirmed the hand-over. Until then the rating waits and counts nowhere. */
  counted_at?: Date
  system_generated?: boolean
  pinned_order?: number | null
}

export interface ChatRecords {
  topic: Topic
  message: Message
  chat_feed: ChatFeed
  rating: Rating
  topic_tolvane_user: {
    topic: Reference<'topic'>
    tolvane_user: Reference<'tolvane_user'>
    invited_by?: Reference<'tolvane_user'>
  }
  group_topic: ChatSummary & { group: Reference<'group'>; cached_sender?: Reference<'tolvane_user'> }
  direct_topic: ChatSummary & {
    /** The two typed ids stand in ascending order. */
    left_tolvane_user: Reference<'tolvane_user'>
    right_tolvane_user: Reference<'tolvane_user'>
    a_user?: Reference<'a_user'>
    left_has_mutual_aid?: boolean
    right_has_mutual_aid?: boolean
    cached_sender?: Reference<'tolvane_user'>
  }
}
