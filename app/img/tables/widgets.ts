import { color } from '../../store/vocabulary/colors'
import { fitted, icon, illustration, type PictureTable, panel, pattern, soft, svg } from '../recipes'

const avatar = fitted(
  120,
  24,
  '<rect width="24" height="24" fill="#E6E7EB"/><g fill="#B4B7C0"><circle cx="12" cy="9.5" r="4.2"/><path d="M3.5 24v-.5a8.5 8 0 0 1 17 0v.5z"/></g>',
)

const confetti = (...fills: string[]) => fills.map((fill, index) => panel([index % 2 ? 6 : 11, 6], fill, 3))
const doodles = ['tag', 'heart', 'shopping-bag', 'map-pin', 'bike', 'armchair', 'gift'].map((name) =>
  icon(name, 22, { color: '#E9E6E4', stroke: 1.6 }),
)

// biome-ignore format: one row a line
export const widgets: PictureTable = {
  icon_close: icon('x', 24),
  icon_chevron_left: icon('chevron-left', 20, { color: color.iconMuted }),
  icon_chevron_right: icon('chevron-right', 20, { color: color.iconMuted }),
  icon_chevron_down: icon('chevron-down', 20, { color: color.iconMuted }),
  icon_alert: icon('triangle-alert', [18, 15], { color: color.danger, stroke: 2.4 }),
  icon_contact_seletion: svg(28, `<circle cx="14" cy="14" r="13.25" fill="none" stroke="${color.iconMuted}" stroke-width="1.5"/>`),
  icon_contact_seletion_selected: icon('check', 28, { color: color.onBrand, stroke: 3, disc: color.brand }),
  icon_search_bar_clear: icon('x', 14, { color: color.onBrand, stroke: 3.5, disc: color.iconMuted }),
  search_icon_light_gray: icon('search', 14, { color: color.iconMuted, stroke: 2.5 }),
  download_img_icon: icon('arrow-down-to-line', 36, { disc: color.surface }),
  icon_share: icon('share-2', [20, 25], { color: color.onBrand }),
  btn_send_white: icon('send-horizontal', 24, { color: color.onBrand }),
  btn_close_notification: icon('x', 18, { color: color.iconMuted }),
  ic_nps_close: icon('x', 20, { color: color.textMuted }),
  ic_nps_back: icon('arrow-left', 20, { color: color.textMuted }),
  ic_paypal_web_lock: icon('lock', 14, { color: color.success, stroke: 2.5 }),
  ic_gifted_form_tick: icon('check', 23, { color: color.brand, stroke: 2.5 }),
  dummy_avatar: avatar,
  dummy_avatar_with_placeholder: avatar,
  img_state_empty: illustration('package'),
  img_state_no_results: illustration('magnifying-glass-tilted-left', 136, soft.sand),
  img_state_find_place: illustration('round-pushpin', 136, soft.mint),
  img_state_failed: illustration('cloud-with-rain', 136, soft.sky),
  boost_confetti: pattern(160, confetti('#FFD2D0', '#FFE7A8', '#C4E5FA', '#CDEFD8', '#DDD2F7')),
  boosted_confetti: pattern(160, confetti('#FFFFFF66', '#FFE7A8AA', '#FFFFFF33')),
  product_promotion_confetti: pattern(160, confetti(color.brand, '#FFC53D', '#5AB8F2', '#5BCB85', '#A48AEB')),
  chat_bg: pattern(240, doodles, '#F8F6F5'),
}
