import type { Asset, GeoPoint, Reference } from '../values'
import type { SocialProvider } from './account'

export const THEME_COLORS = [
  'navigation_bar',
  'navigation_bar_text',
  'shop_name',
  'background',
  'text',
  'tab_highlight',
  'tab_inactive_color',
  'tab_background',
] as const
export type ShopTheme = Partial<Record<(typeof THEME_COLORS)[number], string>>

export const USER_COUNTERS = [
  'selling_count',
  'preexchange_product_count',
  'product_sold_count',
  'dealCount',
  'thumbsUpCount',
  'product_like_count',
  'search_alert_count',
  'follower_count',
  'following_count',
  'real_friend_count',
  'friend_count',
] as const

export const VERIFIED_FLAGS = [
  'mobile_verified',
  'email_verified',
  'facebook_verified',
  'google_verified',
  'apple_verified',
  'location_verified',
] as const

/** The switches that an anonymous person has too. A switch that was never set is absent and means on. */
export const ANONYMOUS_SWITCHES = [
  'general_tolvane_announcements',
  'new_item_notification_enabled',
  'tolvane_weekly_notification_enabled',
  'trending_searches_notification_enabled',
] as const

export const NOTIFICATION_SWITCHES = [
  ...ANONYMOUS_SWITCHES,
  'new_user_from_contact_notification_enabled',
  'new_item_from_friends_notification_enabled',
  'remind_push_messages',
  'remind_push_make_offer',
  'remind_push_offers_received',
  'remind_push_items_sold',
  'remind_push_exchanged',
  'remind_push_group_chat',
  'remind_push_direct_chat',
  'remind_push_tolvane_bot',
  'remind_sms_offers_received',
  'remind_sms_items_sold',
  'remind_email_messages',
  'remind_email_offers_received',
  'remind_email_items_sold',
  'remind_email_exchanged',
  'remind_email_group_chat',
  'remind_email_direct_chat',
  'remind_email_tolvane_bot',
  'email_settings_weekly_email_enabled',
  'email_settings_trending_searches_enabled',
] as const
export type NotificationSwitch = (typeof NOTIFICATION_SWITCHES)[number]

export const PRIVACY_SWITCHES = [
  'hide_items_from_friends',
  'notify_friends_about_my_new_item',
  'dont_discover_me_by_phone_number',
  'receive_messages_and_offer_from_seller',
] as const
export type PrivacySwitch = (typeof PRIVACY_SWITCHES)[number]

export const DM_CONTROLS = ['everyone', 'my_followers', 'nobody'] as const
export type DmControl = (typeof DM_CONTROLS)[number]

export type ActiveState = 'active' | 'deactivated' | 'suspended' | 'closed'
export type LoginChannel = 'mobile' | 'email' | SocialProvider

/** What everybody may see of a person. */
export interface TolvaneUser
  extends Record<(typeof USER_COUNTERS)[number], number>,
    Record<(typeof VERIFIED_FLAGS)[number], boolean> {
  display_full_name: string
  display_first_name: string
  shop_name?: string | null
  introduction?: string
  website_url?: string | null
  profilePic?: Asset | null
  profileCoverPic?: Asset | null
  theme?: ShopTheme | null
  campaign?: string | null
  campaignTags?: string | null
  channel?: string | null
  intercomId?: string | null
  /** The dialling code. */
  countryCode?: string | null
  filterDistance?: number | null
  last_push_rating?: number | null
  is_anonymous: boolean
  /** Suspended. */
  disabled: boolean
  /** Closed. */
  is_shutdown: boolean
  /** Not seen for a long time. */
  is_snoozed: boolean
  /**
   * True for the account of support alone. The server adds it to replies, so nobody can write it into their own record.
   */
  is_official?: boolean
  /** Copies of private fields, in the own record only. */
  rating_dialog_displayed_count?: number
  personalizedFeedEnabled?: boolean
  new_item_notification_enabled?: boolean
  active_state?: ActiveState
  /** Set on the device: the shop's name where there is one. */
  displayFirstName?: string
  displayFullName?: string
}

/** Only ever sent to its own person. */
export interface PrivUser extends Partial<Record<NotificationSwitch | PrivacySwitch, boolean>> {
  is_anonymous: boolean
  active_state: ActiveState
  /** The state to which the person returns when the suspension ends. */
  state_before_suspension?: ActiveState
  /** When the person last paused the account. */
  deactivated_at?: Date
  /** The phone number with its calling code, digits only. */
  username?: string
  email?: string
  fullName?: string
  language_code?: string
  facebook_email?: string
  login_channels: LoginChannel[]
  pubsub_channel: string
  should_blocked_for_not_email_verified?: boolean
  paypal_merchant_id?: string
  paypal_email?: string
  paypal_client_meta_id?: string
  lastPushRatingTimestamp?: number
  rating_dialog_displayed_count?: number
  /** A permission state, such as "PERMISSION_GRANTED". */
  app_tracking_allowed?: string
  is_internal_user?: boolean
  allow_boost_anywhere?: boolean
  personalized_feed_enabled?: boolean
  /** Analytics sinks; off only when exactly false. */
  track_intercom?: boolean
  track_facebook?: boolean
  track_firebase?: boolean
  track_skygear?: boolean
  dm_control?: [DmControl]
}

export interface AnonymousUser extends Partial<Record<(typeof ANONYMOUS_SWITCHES)[number], boolean>> {
  geo?: GeoPoint
  lastLocation?: string
  /** Minutes, UTC minus local. */
  timezone_offset?: number
  friend_count: number
}

export interface MutualAid {
  owner: Reference<'tolvane_user'>
  geo: GeoPoint
  country_code?: string
  city?: string
  street?: string
  location?: string
  postal_code?: string
  screenshot?: Asset
  screenshot_share?: Asset
  help_with_shopping: boolean
  help_with_mail: boolean
  help_with_chat: boolean
  help_with_supplies: boolean
  branch_path?: string
  /** Taken down by support. */
  disabled?: boolean
}

/** The three records of one person share one typeless id. */
export interface PeopleRecords {
  tolvane_user: TolvaneUser
  priv_user: PrivUser
  a_user: AnonymousUser
  /** Typeless ids, not references. */
  blocked_user: { block_by: string; block_user: string }
  mutual_aid: MutualAid
}
