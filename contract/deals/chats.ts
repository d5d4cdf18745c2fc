import type { RecordOf } from '../records'
import type { NoReply, TypedId } from '../values'
import type { SenderGeo } from '../wire/arguments'
import type { ChatFeedFilter } from '../wire/channels'
import type { ChatRecordType } from './chatRecords'
import type { ImageType } from './messageTypes'

/** In characters. */
export const LONGEST_MESSAGE = 5000

/** The app makes the id, so a message that arrives twice is stored once. The sender ids are only hints. */
export type OutgoingMessage<Type extends string> = SenderGeo & {
  message_id: string
  message_type: Type
  sender_id: string | null
  a_user_sender_id: string | null
  content: string
  image_name?: string
  image_type?: ImageType
  image_width?: number
  image_height?: number
}

export type SentMessage = {
  message_record: RecordOf<'message'>
  /** With everything it refers to, so that the app learns of a new chat. */
  chat_feed?: RecordOf<'chat_feed'>
  priv_user?: RecordOf<'priv_user'>
  product?: RecordOf<'product'>
}

type OfTopic = { topic_typed_id: TypedId<'topic'> }
type ExtraMembers = {
  topic_tolvane_users: RecordOf<'topic_tolvane_user'>[]
  tolvane_users: RecordOf<'tolvane_user'>[]
}
type Teams = { groups: RecordOf<'group'>[]; group_tolvane_users: RecordOf<'group_tolvane_user'>[] }

export type ItemChatReply = Teams & {
  product: RecordOf<'product'>
  topic?: RecordOf<'topic'>
  product_images: RecordOf<'productImage'>[]
  product_likes: RecordOf<'product_like'>[]
  product_keywords: RecordOf<'product_keyword'>[]
  product_promotion?: RecordOf<'product_promotion'>
  product_teams: RecordOf<'product_team'>[]
  is_liked_by_me: boolean
  is_promoted: boolean
  chat_feed_branch_path?: string | null
  /** Owner, buyer, members and inviters. */
  tolvane_users: RecordOf<'tolvane_user'>[]
  /** The blocks between the caller and the other side, both ways. */
  blocked_users: RecordOf<'blocked_user'>[]
}

export interface ChatFunctions {
  /** The caller's inbox rows strictly older than the time, newest first; with an id, that row alone. */
  'tolvane:fetch_chat_feeds': (request: {
    chat_feed_filter_type?: ChatFeedFilter
    chat_feed_typed_id?: TypedId<'chat_feed'>
    is_archived?: boolean
    limit?: number
    updated_at_in_ms: number | null
  }) => ExtraMembers & { chat_feeds: RecordOf<'chat_feed'>[] }
  /** Makes a chat only on a free listing, whose pick-up request needs one, and not with `skip_ensure_topic`. */
  'tolvane:fetch_item_chat': (request: {
    product_id: string
    topic_id?: string | null
    lat?: number
    lng?: number
    skip_ensure_topic?: boolean
  }) => ItemChatReply
  'tolvane:fetch_topic_members': (request: { topic_id: string }) => ExtraMembers & Teams
  'tolvane:add_chat_members': (
    request: OfTopic & { tolvane_user_typed_ids: readonly TypedId<'tolvane_user'>[] },
  ) => ExtraMembers
  /** Newest first, strictly older than the time (milliseconds). */
  'tolvane:chatFetchMessages': (request: {
    chat_typed_id: TypedId<ChatRecordType>
    limit: number
    created_at_timestamp?: number
  }) => {
    messages: RecordOf<'message'>[]
    products: RecordOf<'product'>[]
    tolvane_users: RecordOf<'tolvane_user'>[]
    ratings: RecordOf<'rating'>[]
  }
  /** Chains the chat's messages anew by their times. */
  'tolvane:rebuildMessagesLinkedList': (request: { chat_typed_id: TypedId<ChatRecordType> }) => NoReply
  /** The buyer's first message makes the chat. */
  'tolvane:itemchat_send_message_v2': (
    message: OutgoingMessage<'normal'> & {
      /**
       * Given once there is a chat, and then wins over the other three: a buyer who has logged in since has a new id.
       */
      topic_id?: string
      product_id: string
      buyer_id: string
      owner_id: string
    },
  ) => SentMessage
  'tolvane:groupchat_send_message_v2': (
    message: OutgoingMessage<'group_normal' | 'group_image'> & { group_topic_id: string },
  ) => SentMessage
  'tolvane:directchat_send_message_v1': (
    message: OutgoingMessage<'direct:normal'> & { recipient_id: string },
  ) => SentMessage
  /** Recipients who do not accept the caller are left out. */
  'tolvane:directchat_send_product_messages_v1': (request: {
    product_id: string
    recipient_ids: readonly string[]
  }) => NoReply
  'tolvane:directchat_send_message_to_support_v1': (request: { content: string }) => NoReply
  /** Refuses if the caller may not write to this person. */
  'tolvane:directchat_check_permission': (request: { recipient_id: string }) => NoReply
  /** Despite the key, the typed id of the caller's inbox row for the support chat. */
  'tolvane:fetchTolvaneSupportChatTypedId': () => { chat_typed_id: TypedId<'chat_feed'> }
  /** Marks the chat as read. */
  'tolvane:clear_chat_feed_by_chat_typed_id': (chatTypedId: TypedId<ChatRecordType>) => NoReply
  'tolvane:archiveChatFeed': (chatFeedId: string) => NoReply
  'tolvane:unarchiveChatFeed': (chatFeedId: string) => NoReply
  'tolvane:leave_chat': (request: OfTopic) => NoReply
  'tolvane:join_chat': (
    request: OfTopic & { token: string; invited_by_typed_id: TypedId<'tolvane_user'> },
  ) => {
    chat_feed: RecordOf<'chat_feed'>
  }
  /** The old token dies. */
  'tolvane:reload_item_chat_link': (request: OfTopic) => { branch_path: string }
  'tolvane:chat_remove_member': (request: OfTopic & { member_typed_id: TypedId<'tolvane_user'> }) => NoReply
  'tolvane:seller_ensure_topic': (request: {
    product_typed_id: TypedId<'product'>
    buyer_typed_id: TypedId<'tolvane_user'>
  }) => {
    topic?: RecordOf<'topic'>
  }
}
