import type { ImageSourcePropType } from 'react-native'
import type { NotificationSwitch } from '../../contract/people/peopleRecords'
import type { MessageKey } from '../i18n/translate'
import iconMail from '../img/generated/ic_push_notification_settings_email.png'
import iconPush from '../img/generated/ic_push_notification_settings_push_notification.png'
import iconSms from '../img/generated/ic_push_notification_settings_sms.png'

type LabelOf<Key> = Key extends `page.push_notification_settings.label.${infer Label}` ? Label : never

/** Switches in the order of their rows, each with the end of its message key. */
export type SwitchLabels = readonly (readonly [NotificationSwitch, LabelOf<MessageKey>])[]

export const FOR_EVERYBODY: SwitchLabels = [
  ['general_tolvane_announcements', 'tolvane_support_announcements'],
  ['new_item_notification_enabled', 'new_items_for_sale'],
]

export const NEEDING_CONTACTS: SwitchLabels = [
  ['new_user_from_contact_notification_enabled', 'joined_friends_in_contact'],
]

export const ABOUT_FRIENDS: SwitchLabels = [
  ['new_item_from_friends_notification_enabled', 'new_item_by_friend'],
]

interface Reminders {
  way: 'push' | 'sms' | 'email'
  icon: ImageSourcePropType
  labels: SwitchLabels
}

export const REMINDERS: readonly Reminders[] = [
  {
    way: 'push',
    icon: iconPush,
    labels: [
      ['remind_push_messages', 'messages'],
      ['remind_push_make_offer', 'make_offer'],
      ['remind_push_offers_received', 'received_offer'],
      ['remind_push_items_sold', 'sold_item'],
      ['remind_push_exchanged', 'exchanged'],
      ['remind_push_group_chat', 'group_chat'],
      ['remind_push_direct_chat', 'direct_chat'],
      ['remind_push_tolvane_bot', 'tolvane_bot'],
      ['tolvane_weekly_notification_enabled', 'tolvane_weekly'],
      ['trending_searches_notification_enabled', 'trending_searches'],
    ],
  },
  {
    way: 'sms',
    icon: iconSms,
    labels: [
      ['remind_sms_offers_received', 'received_offer'],
      ['remind_sms_items_sold', 'sold_item'],
    ],
  },
  {
    way: 'email',
    icon: iconMail,
    labels: [
      ['remind_email_messages', 'messages'],
      ['remind_email_offers_received', 'received_offer'],
      ['remind_email_items_sold', 'sold_item'],
      ['remind_email_exchanged', 'exchanged'],
      ['remind_email_group_chat', 'group_chat'],
      ['remind_email_direct_chat', 'direct_chat'],
      ['remind_email_tolvane_bot', 'tolvane_bot'],
      ['email_settings_weekly_email_enabled', 'weekly_email'],
      ['email_settings_trending_searches_enabled', 'trending_searches_email'],
    ],
  },
]
