/*
 * Draws the signs, banners and shortcuts of the feeds. Most rows are a single call of a recipe
 * with a shared pen, while parade and walker compose their own SVG for rows of emojis and for the
 * person on foot. The moving walker is the one picture with frames, so it is written as a GIF and
 * has to be imported as such. Its strides go 1, 0.55, 0.1, 0.55 and then start again at 1, so the
 * legs close and open without a jump.
 */
import { color } from '../../store/vocabulary/colors'
import { at, emoji, icon, illustration, type PictureTable, panel, soft, stack, svg } from '../recipes'

/** Emojis side by side, standing on one line. */
function parade(names: string[], side: number, gap: number) {
  // A step is one emoji and the gap after it. The last gap is taken off the width again: five
  // emojis of 52 with gaps of 4 give 5 * 56 - 4 = 276.
  const step = side + gap
  const figures = names.map((name, index) => at(side / 2 + index * step, side / 2, emoji(name, side)))
  return svg([names.length * step - gap, side], figures.join(''))
}

const street = ['deciduous-tree', 'house', 'convenience-store', 'house-with-garden', 'evergreen-tree']
const thanks = ['clapping-hands', 'rainbow', 'blue-heart']

/**
 * Also read by walker for its colour, so that the figure matches the icons beside it.
 */
const pill = { color: color.textMuted }

/** Somebody on foot, with arms and legs apart by this share of a full stride. */
function walker(stride: number) {
  // Half the spread at a full stride. Feet then stand at 4 - 3.1 = 0.9 and 4 + 3.1 = 7.1, which
  // leaves room for the round line ends inside the width of 8.
  const [leg, arm] = [3.1 * stride, 2.9 * stride]
  // Both legs start at the hip, at y 10, and go down by 2.3 and 2.7 in either order, so the feet
  // stay on y 15 for every stride. The front knee bends far forward and the rear one only a
  // little.
  const limbs = `M4 5.5v4.5l${leg * 0.7} 2.3l${leg * 0.3} 2.7M4 10l${-leg * 0.3} 2.7l${-leg * 0.7} 2.3M${4 - arm} 9L4 5.5l${arm} 3.3`
  const pen = `fill="none" stroke="${pill.color}" stroke-width="1.4" stroke-linecap="round" stroke-linejoin="round"`
  return svg([8, 16], `<circle cx="4.3" cy="2.3" r="1.7" fill="${pill.color}"/><path d="${limbs}" ${pen}/>`)
}

/**
 * With a disc, icon shrinks the lines to 60%: a heart of 30 is drawn 18 wide on a disc of 30.
 */
const onPhoto = { disc: '#FFFFFFEB' }

// biome-ignore format: one row a line
export const feeds: PictureTable = {
  clock_icon: icon('clock', 13, pill),
  most_like_icon: icon('heart', 13, pill),
  recently_chat_icon: icon('message-circle', 13, pill),
  walker_standing: walker(0.55),
  gif_walker_small: { ...walker(1), frames: [0.55, 0.1, 0.55].map((stride) => walker(stride).body) },
  drop_down_icon: icon('chevron-down', 12, { ...pill, stroke: 2.5 }),
  ic_product_list_filter: icon('layout-grid', 13, pill),
  ic_product_list_filter_on: icon('layout-grid', 13, { color: color.onBrand, fill: color.onBrand }),
  'ic-custom-location-off': icon('map-pin', 13, pill),
  'ic-custom-location-on': icon('map-pin-check', 13, { color: color.onBrand }),
  ic_nav_saved: icon('heart', 24),
  ic_pull_to_refresh: icon('rotate-cw', 20, { color: color.brand, stroke: 2.5 }),
  ic_cell_like: icon('heart', 30, onPhoto),
  ic_cell_liked: icon('heart', 30, { ...onPhoto, color: color.brand, fill: color.brand }),
  ic_cell_share: icon('share-2', 30, onPhoto),
  ic_cell_video: icon('play', 44, { color: color.onBrand, fill: color.onBrand, disc: '#00000073' }),
  ic_cell_no_photo: icon('image', 40, { color: color.iconMuted, stroke: 1.2 }),
  ic_cell_sell: emoji('camera-with-flash', 56),
  ic_cell_team: emoji('handshake', 40),
  'tolvane-feed-welcoming': illustration('sun', 120, soft.sand),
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
