import type { OwnRecords } from '../people/account'
import type { RecordOf } from '../records'
import type { TypedId } from '../values'

/** In the order of the inbox's tabs. */
export const FILTER_TYPES = ['all', 'active', 'selling'] as const
export type ChatFeedFilter = (typeof FILTER_TYPES)[number]

export type GroupChange =
  { of: 'details' | 'listings' } | { of: 'role' | 'departure'; membership: RecordOf<'group_tolvane_user'> }

/** What arrives on a person's own channel: `priv_user.pubsub_channel`, or the id of an anonymous person. */
export type UserChannelPayload =
  | { action: 'action_add_message'; message_v2: RecordOf<'message'> }
  | ({ action: 'action_user_deactivate' | 'action_user_email_verified' } & OwnRecords)
  | { action: 'action_user_added_to_group' }
  /** Sent to the members of the group, and to the one who has just left it. */
  | { action: 'action_group_changed'; group: RecordOf<'group'>; change: GroupChange }
  | { action: 'action_blocked_by'; blocked_by: string }
  | { action: 'action_unblocked_by'; unblocked_by: string }
  | { action: 'action_user_removed_from_chat'; topic_typed_id: TypedId<'topic'> }
  /** A buyer's two chats about one listing have become one. */
  | { action: 'action_chats_joined'; ended_typed_id: TypedId<'topic'>; topic_typed_id: TypedId<'topic'> }

export type ChatFeedChannelPayload =
  | {
      action: 'action_chat_feed_update' | 'action_chat_feed_delete'
      chat_feed_id: string
      /** Absent means every filter. */
      chat_feed_filter_types?: ChatFeedFilter[]
    }
  | { action: 'action_chat_feed_reload' }

/** What arrives on the channel named by the typed id of a group's chat. */
export type GroupTopicPayload = { message: RecordOf<'message'> }

/**
 * The only thing an app may publish, and only on the channel that is named by its person's id. Anybody with a token may
 * listen.
 */
export type PresencePayload = { event: 'online' | 'offline' }

export type ChannelPayload = UserChannelPayload | ChatFeedChannelPayload | GroupTopicPayload | PresencePayload

const CHAT_FEED_CHANNEL_PREFIX = 'chat_feed_update/'

export const chatFeedChannel = (userId: string) => `${CHAT_FEED_CHANNEL_PREFIX}${userId}`

export type NotificationType =
  | 'liked_item'
  | 'new_friend'
  | 'new_user_from_contact_book'
  | 'region_feed_new_products'
  | 'trending_searches_push'
  | 'item_chat'
  | 'offer'
  | 'offer_answer'
  | 'item_sold'
  | 'exchanged'
  | 'group_chat'
  | 'direct_chat'
  | 'support_chat'
  | 'search_alert'
  | 'promoteProductNotification'
  | 'friend_new_item'
  | 'weekly'
  | 'announcement'

/**
 * Ids are typeless. A tap opens the first that is present of chat, listing, group, group chat and direct
 * chat, so the notification of a group chat must not name its group.
 */
export type NotificationData = {
  tolvane_notification_type: NotificationType
  tolvane_message_ios: string
  sender_image_url?: string
  tolvane_tolvane_user_id?: string
  tolvane_tolvane_user_is_anonymous?: boolean
  topic_id?: string
  tolvane_product_id?: string
  tolvane_group_id?: string
  tolvane_group_topic_id?: string
  tolvane_direct_topic_id?: string
}

export type PushNotification = { alert: string; data: NotificationData }

/** A device token that begins so asks for notifications over the event connection instead of Web Push. */
export const EVENTS_TOKEN_PREFIX = 'events:'

/**
 * A device token that begins so goes on with the phone's Firebase token, which reaches it even when its app has been
 * stopped.
 */
export const FIREBASE_TOKEN_PREFIX = 'firebase:'

/**
 * What the app sends over the WebSocket at `events`. `auth` comes first, as browsers send no headers there;
 * the others follow without waiting for an answer. A connection serves one session: the app opens a new one
 * when the session changes.
 */
export type ClientFrame =
  | { type: 'auth'; api_key: string; access_token: string }
  | { type: 'subscribe' | 'unsubscribe'; channel: string }
  | { type: 'publish'; channel: string; payload: PresencePayload }
  /** Answered by a `beat`. */
  | { type: 'beat' }

/** How often the back end sends a `beat`, as an app cannot see the pings of the protocol. */
export const HEARTBEAT_MS = 15_000

/** What the back end sends. Nothing is replayed after a lost connection. */
export type ServerFrame =
  { channel: string; payload: ChannelPayload } | { notification: PushNotification } | { beat: true }
