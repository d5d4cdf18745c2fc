import { color } from '../../store/vocabulary/colors'
import { channelMark } from '../marks'
import {
  disc,
  emoji,
  icon,
  illustration,
  lines,
  type Picture,
  type PictureTable,
  soft,
  stack,
} from '../recipes'

const white = { color: color.onBrand }
const row = (name: string) => icon(name, 22, { color: color.textMuted, stroke: 1.8 })
const proof = (ground: string, mark: Picture) => stack(disc(37, ground), mark)

// biome-ignore format: one row a line
export const profile: PictureTable = {
  ic_profile_customize: icon('palette', 23),
  ic_profile_camera: icon('camera', 18, white),
  ic_profile_alerts: icon('bell', 16),
  ic_profile_followers: icon('users', 16),
  ic_profile_following: icon('star', 16),
  ic_profile_website: icon('link', 14),
  ic_profile_tab_selling: icon('tag', 18),
  ic_profile_tab_trust: icon('thumbs-up', 18),
  ic_profile_tab_likes: icon('heart', 18),
  ic_profile_follow: icon('star', 20, white),
  ic_profile_message: icon('message-circle', 20, white),
  ic_edit_profile_arrow: icon('chevron-right', 18, { color: color.iconMuted }),
  ic_arrow_down: icon('chevron-down', 18, { color: color.iconMuted }),
  ic_arrow_up: icon('chevron-up', 18, { color: color.iconMuted }),
  ic_customize_navigation_bar: row('panel-top'),
  ic_customize_text: row('type'),
  ic_customize_background: row('paint-bucket'),
  ic_customize_tab_highlight: row('circle-dot'),
  ic_customize_tab_inactive: row('circle-dashed'),
  ic_featured_product_selected: icon('check', 24, { ...white, stroke: 3.5, disc: color.brand }),
  ic_pinned: icon('pin', 18, { ...white, fill: color.onBrand, disc: color.brand }),
  ic_pin_feedback_batch_pin: icon('pin', 16, { color: color.brandText }),
  ic_pin_feedback_button: icon('pin', 18, white),
  ic_pin_feedback: lines('<circle cx="12" cy="12" r="11"/>', 24, { color: color.iconMuted, stroke: 1.5 }),
  ic_pin_feedback_selected: icon('pin', 24, { ...white, fill: color.onBrand, disc: color.brand }),
  arrow_rating_details: icon('chevron-down', 20, { color: color.iconMuted }),
  review_thumb: emoji('thumbs-up', 37, soft.sand),
  review_bulb: emoji('light-bulb', 37, soft.sky),
  verification_mobile: proof(color.success, icon('smartphone', 20, white)),
  verification_email: proof(color.success, icon('mail-check', 20, white)),
  verification_location: proof(color.success, icon('map-pin-check', 20, white)),
  verification_facebook: proof(color.success, channelMark.facebook(20)),
  verification_google: proof(color.success, channelMark.google(20)),
  verification_apple: proof(color.success, channelMark.apple(20)),
  img_no_feedback: illustration('handshake', 112, soft.sand),
  img_nothing_saved: illustration('red-heart'),
  img_empty_shop: illustration('shopping-bags', 112),
}
