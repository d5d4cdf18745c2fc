import { color } from '../../ui/theme'
import { at, emoji, icon, illustration, type PictureTable, panel, soft, stack, svg } from '../recipes'

/** Emojis side by side, standing on one line. */
function parade(names: string[], side: number, gap: number) {
  const step = side + gap
  const figures = names.map((name, index) => at(side / 2 + index * step, side / 2, emoji(name, side)))
  return svg([names.length * step - gap, side], figures.join(''))
}

const street = ['deciduous-tree', 'house', 'convenience-store', 'house-with-garden', 'evergreen-tree']
const thanks = ['clapping-hands', 'rainbow', 'blue-heart']

// biome-ignore format: one row a line
export const feeds: PictureTable = {
  clock_icon: icon('clock', 16),
  most_like_icon: icon('heart', 16),
  recently_chat_icon: icon('message-circle', 16),
  gif_walker_small: icon('footprints', 16),
  drop_down_icon: icon('chevron-down', 14, { stroke: 2.5 }),
  ic_product_list_filter: icon('layout-grid', 18),
  ic_product_list_filter_on: icon('layout-grid', 18, { color: color.brand, fill: color.brand }),
  'ic-custom-location-off': icon('map-pin', 23, { stroke: 1.7 }),
  'ic-custom-location-on': icon('map-pin-check', 23, { color: color.brand }),
  ic_landing_group: emoji('houses', 60, soft.sand),
  'ic-landing-tolvane-friends': emoji('hugging-face', 60, soft.rose),
  'ic-landing-free': emoji('wrapped-gift', 60, soft.peach),
  'ic-landing-recently-viewed': emoji('eyes', 60, soft.sky),
  emoji_nerd: illustration('nerd-face', 136, soft.sand),
  'friend-tab-emojis': parade(['smiling-face-with-heart-eyes', 'hugging-face', 'partying-face'], 48, 12),
  feed_bottom: parade(street, 52, 4),
  'offer_help-background': panel([160, 184], soft.rose),
  'offer_help-heart': emoji('red-heart', [72, 71]),
  'uk-banner': stack(panel([375, 123], soft.sky), parade(thanks, 64, 24)),
  'uk-banner-dialog-header': stack(panel([260, 100], soft.sky), parade(thanks, 48, 16)),
}
