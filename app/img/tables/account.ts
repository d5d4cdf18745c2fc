import { color } from '../../store/vocabulary/colors'
import { channelMark } from '../marks'
import { icon, illustration, type PictureTable, soft } from '../recipes'

// biome-ignore format: one row a line
export const account: PictureTable = {
  ic_login_mobile: icon('smartphone', 22),
  ic_login_email: icon('mail', 22),
  ic_login_facebook: channelMark.facebook(22),
  ic_login_google: channelMark.google(22),
  ic_login_apple: channelMark.apple(22),
  ic_lock: icon('lock', 16, { color: color.textMuted }),
  ic_add_profile_image: icon('camera', 36, { color: color.iconMuted, stroke: 1.6 }),
  'ic-paper-chat': icon('send', 20, { color: color.onBrand }),
  img_email: illustration('love-letter'),
  img_email_sent: illustration('open-mailbox-with-raised-flag', 112, soft.mint),
}
