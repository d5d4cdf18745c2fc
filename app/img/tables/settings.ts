import { color } from '../../store/vocabulary/colors'
import { at, emoji, icon, illustration, type Picture, type PictureTable, panel, soft, svg } from '../recipes'

const row = (name: string) => icon(name, 22, { color: color.textMuted, stroke: 1.8 })

const header = (name: string) => icon(name, 16, { color: color.textMuted })

const SKIN_TONES = ['', '-light', '-medium-light', '-medium', '-medium-dark', '-dark']

const handsUp = SKIN_TONES.map((tone, index) => [`handsup_${index}`, emoji(`raising-hands${tone}`, 20)])

/** Things for sale, strewn in three staggered rows. */
function defaultCover(): Picture {
  const things = [
    'shirt',
    'bike',
    'lamp',
    'book-open',
    'camera',
    'armchair',
    'guitar',
    'sprout',
    'watch',
    'gift',
    'headphones',
  ]
  const pieces = Array.from({ length: 24 }, (_, index) => {
    const line = Math.floor(index / 8)
    const thing = icon(things[index % things.length] ?? '', 26, { color: '#F7BDB8', stroke: 1.6 })
    return at(((index % 8) + (line % 2 ? 0.75 : 0.25)) * 60, 28 + line * 55, thing, ((index * 47) % 50) - 25)
  })
  return svg([480, 167], panel([480, 167], soft.rose).body + pieces.join(''))
}

// biome-ignore format: one row a line
export const settings: PictureTable = {
  icon_settings_location: row('map-pin'),
  icon_myshop: row('store'),
  icon_settings_invite_friends: row('user-plus'),
  icon_settings_share_profile: row('share-2'),
  icon_settings_create_group: row('users'),
  icon_search_alert: row('bell-ring'),
  'icon-liked': row('heart'),
  icon_settings_edit_profile: row('pencil'),
  icon_settings_trust_safety: row('shield-check'),
  icon_contact_us: row('life-buoy'),
  icon_settings_improve: row('lightbulb'),
  icon_settings_help_grow_tolvane: row('sprout'),
  icon_settings_push_notification: row('bell'),
  ic_setting_paypal: row('wallet'),
  icon_settings_data_usage: row('arrow-down-up'),
  icon_settings_chat: row('message-circle'),
  icon_login: row('log-in'),
  icon_rate: row('star'),
  icon_settings_instagram: row('camera'),
  icon_settings_snapchat: row('ghost'),
  icon_settings_facebook: row('thumbs-up'),
  icon_settings_pinterest: row('pin'),
  icon_settings_twitter: row('bird'),
  icon_settings_blocked_users: row('ban'),
  'ic-settings-distance-unit': row('ruler'),
  'ic-settings-account-settings': row('user-cog'),
  'ic-settings-terms-and-privacy': row('file-text'),
  ic_logout: row('log-out'),
  'ic-settings-item-arrow': icon('chevron-right', 18, { color: color.iconMuted }),
  ic_push_notification_settings_push_notification: header('bell'),
  ic_push_notification_settings_sms: header('message-square'),
  ic_push_notification_settings_email: header('mail'),
  ic_heart_narrow: icon('heart', 20, { color: color.brand }),
  ...Object.fromEntries(handsUp),
  icon_navbar_settings: icon('settings', 24),
  icon_navbar_share: icon('share-2', 22),
  img_default_cover: defaultCover(),
  img_blocked: illustration('shield', 112, soft.sky),
  img_deactivate: illustration('waving-hand', 96, soft.sand),
}
