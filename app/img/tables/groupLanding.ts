/*
 * Draws the pictures for creating, finding and explaining groups. One set of three motifs feeds
 * both pictures of a group template: the small icon shows the main motif alone, the cover all
 * three. In covers and lessons the main motif is drawn last and lies on top. A cover keeps its
 * side motifs outside the middle: a circle 180 across spans x from 90 to 270, while they end near
 * 84 and begin near 276, so the circle shows the main motif whole and nothing of the others.
 */
import { color } from '../../store/vocabulary/colors'
import { at, emoji, icon, illustration, type PictureTable, panel, soft, stack, svg } from '../recipes'

/**
 * The order matters, as the helpers pick by position: the first is the large one and also becomes
 * the template's icon.
 */
type Motifs = [main: string, left: string, right: string]

/** A group's picture. It is shown as a circle and as a low band, and the main motif fits into both. */
const cover = ([main, left, right]: Motifs, ground: string) =>
  stack(
    panel([360, 180], ground),
    svg([360, 180], at(52, 96, emoji(left, 56), -10) + at(308, 96, emoji(right, 56), 10)),
    emoji(main, 100),
  )

/**
 * The name becomes part of two keys, which are spread into the table below. A template named
 * "plus" would share its icon's key with the row for the plus button, and the later row would win.
 */
const template = (name: string, motifs: Motifs, ground: string): PictureTable => ({
  [`ic_create_group_${name}`]: emoji(motifs[0], 36),
  [`img_create_group_${name}`]: cover(motifs, ground),
})

/**
 * The side discs reach under the main one: their centres lie about 87 points from its centre, less
 * than the two radii of 70 and 30 together. The main disc therefore has to come last, or they
 * would cover its rim.
 */
const lesson = (motifs: Motifs, ground: string) =>
  svg(
    [240, 150],
    at(36, 100, emoji(motifs[1], 60, soft.stone), -8) +
      at(204, 56, emoji(motifs[2], 60, soft.stone), 8) +
      at(120, 75, emoji(motifs[0], 140, ground)),
  )

/**
 * Spread first where a row adds its own stroke or disc, so the row's values win.
 */
const muted = { color: color.textMuted }

// biome-ignore format: one row a line
export const groupLanding: PictureTable = {
  ...template('my_family', ['house-with-garden', 'teddy-bear', 'red-heart'], soft.rose),
  ...template('my_local_park', ['deciduous-tree', 'kite', 'duck'], soft.mint),
  ...template('my_housemates', ['couch-and-lamp', 'pizza', 'key'], soft.sand),
  ...template('my_sports_friends', ['soccer-ball', 'running-shoe', 'trophy'], soft.mint),
  ...template('my_colleagues', ['briefcase', 'hot-beverage', 'laptop'], soft.sky),
  ...template('my_hobby', ['artist-palette', 'guitar', 'yarn'], soft.lilac),
  ...template('my_classmates', ['graduation-cap', 'books', 'pencil'], soft.sky),
  ...template('my_jumble_sale', ['t-shirt', 'teapot', 'handbag'], soft.peach),
  ...template('my_fellow_parents', ['baby-bottle', 'teddy-bear', 'balloon'], soft.sand),
  ...template('my_car_boot_sale', ['automobile', 'package', 'radio'], soft.sky),
  ...template('my_local_community_centre', ['classical-building', 'tulip', 'shortcake'], soft.peach),
  ...template('my_charity_sale', ['heart-with-ribbon', 'cupcake', 'coin'], soft.rose),
  ic_create_group_plus: icon('plus', 22, { color: color.onBrand, stroke: 3, disc: color.brand }),
  img_no_popular_group: illustration('houses', 96, soft.sand),
  img_no_groups: illustration('busts-in-silhouette', 120, soft.sky),
  img_search_group_empty: illustration('magnifying-glass-tilted-left', 136, soft.sky),
  ic_discover_group_distance: icon('map-pin', 13, muted),
  ic_discover_group_member_count: icon('users', 13, muted),
  ic_question: icon('circle-help', 16, muted),
  ic_new_group_take_photo: icon('camera', 64, { ...muted, stroke: 1.5, disc: color.placeholder }),
  ic_new_group_take_photo_white: icon('camera', 28, { color: color.onBrand }),
  ic_public_group: icon('globe', 40, { color: color.text, disc: soft.mint }),
  ic_private_group: icon('lock', 40, { color: color.text, disc: soft.sand }),
  ic_team_listing: emoji('handshake', 48, soft.rose),
  img_team_tutorial_1: lesson(['shield', 'thumbs-up', 'glowing-star'], soft.sky),
  img_team_tutorial_2: lesson(['megaphone', 'houses', 'eyes'], soft.sand),
  img_team_tutorial_3: lesson(['speech-balloon', 'red-question-mark', 'light-bulb'], soft.lilac),
  img_team_tutorial_4: lesson(['handshake', 'package', 'bicycle'], soft.mint),
}
