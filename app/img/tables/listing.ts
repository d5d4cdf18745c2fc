/*
 * Draws the signs of an item's page, including the map's marker and the row of payment cards. Rows
 * of one kind share a pen, which keeps their colour in one place. The area on the map is a circle
 * with no outline, only a translucent fill, under a smaller bag on a solid disc.
 */
import { color } from '../../store/vocabulary/colors'
import { at, emoji, icon, illustration, type PictureTable, panel, soft, stack, svg } from '../recipes'

const row = (name: string) => icon(name, 20, { color: color.iconMuted })
const white = { color: color.onBrand }
/**
 * Colours outline and inside alike, as fill alone would leave the outline in the text colour.
 */
const filled = { color: color.brand, fill: color.brand }

/**
 * Chip and bar are placed by their centres, and both begin at x 5.5: 9 - 7 / 2 and 15 - 19 / 2.
 */
const card = (ground: string, chip: string) =>
  svg(
    [34, 22],
    `${panel([34, 22], ground, 4).body}${at(9, 9, panel([7, 5], chip, 1))}${at(15, 16.5, panel([19, 2], '#FFFFFFAA', 1))}`,
  )
/**
 * The row's width of 160 is made for four: centres at 17, 59, 101 and 143, with the last card
 * ending at 160. A fifth would fall outside.
 */
const cards = [
  card('#27418F', '#FFD76A'),
  card('#E2553B', '#FFE7A8'),
  card('#2E9BD6', '#FFFFFF'),
  card('#3A3A3F', '#FFD76A'),
]

// biome-ignore format: one row a line
export const listing: PictureTable = {
  ic_item_description: row('text-align-start'),
  ic_item_details: row('list-checks'),
  ic_item_seen: row('eye'),
  ic_item_distance: row('footprints'),
  ic_item_team: row('users'),
  ic_item_interest: row('sparkles'),
  ic_item_offers: emoji('fire', 28),
  ic_item_like: icon('heart', 24, { color: color.textMuted }),
  ic_item_liked: icon('heart', 24, filled),
  ic_item_chat: icon('message-circle', 20, { ...white, stroke: 2.4 }),
  ic_item_chat_dark: icon('message-circle', 20, { stroke: 2.4 }),
  ic_item_smiley: emoji('smiling-face-with-smiling-eyes', 22),
  ic_item_boosted: icon('zap', 10, { color: color.heading, fill: color.heading }),
  ic_item_protection: icon('shield-check', 40, { color: '#1A66D6', disc: soft.sky }),
  ic_item_sound_on: icon('volume-2', 30, { ...white, disc: '#00000066' }),
  ic_item_sound_off: icon('volume-x', 30, { ...white, disc: '#00000066' }),
  ic_map_lock: icon('lock', 16, { color: color.textMuted, stroke: 2.4 }),
  ic_map_area: stack(icon('circle', 76, { color: 'none', fill: '#FF67652E' }), icon('shopping-bag', 30, { ...white, disc: color.brand })),
  img_accepted_cards: svg([160, 22], cards.map((one, index) => at(17 + index * 42, 11, one)).join('')),
  img_interest: illustration('eyes', 120, soft.sky),
}
