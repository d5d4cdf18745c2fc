import { color } from '../../store/vocabulary/colors'
import {
  at,
  disc,
  emoji,
  icon,
  illustration,
  type Picture,
  type PictureTable,
  soft,
  stack,
  svg,
} from '../recipes'

/** Where the four lesser things of a scene stand: x, y, size and turn. */
const PLACES = [
  [44, 44, 50, -12],
  [218, 38, 44, 10],
  [34, 116, 40, 8],
  [224, 112, 52, -8],
] as const

/** One large emoji on a soft blot, and four small ones that float around it on white discs. */
function scene(ground: string, main: string, around: string[]): Picture {
  const blot = `<path fill="${ground}" d="M40 62C50 22 96 4 138 6s88 22 92 66-30 76-92 78S28 112 40 62z"/>`
  const specks = [
    at(86, 10, disc(6, color.brand)),
    at(250, 72, disc(6, '#FFC53D')),
    at(72, 148, disc(5, '#FFC53D')),
  ]
  const bubbles = PLACES.map(([x, y, size, turn], index) => {
    const bubble = stack(
      disc(size + 4, ground),
      disc(size, color.surface),
      emoji(around[index] ?? main, size * 0.62),
    )
    return at(x, y, bubble, turn)
  })
  return svg([264, 156], blot + specks.join('') + bubbles.join('') + at(132, 78, emoji(main, 100)))
}

const badge = (name: string) =>
  stack(disc(40, color.surface), icon(name, 34, { color: color.onBrand, stroke: 2.6, disc: color.brand }))

// biome-ignore format: one row a line
export const signIn: PictureTable = {
  img_login_trust_save_free: scene(soft.rose, 'handshake', ['locked', 'waving-hand', 'red-heart', 'shield']),
  img_login_easiest_way_to_sell: scene(soft.sky, 'camera-with-flash', ['dress', 'label', 'running-shoe', 'money-bag']),
  img_login_discover_bargains: scene(soft.peach, 'shopping-bags', ['bicycle', 'teddy-bear', 'guitar', 'couch-and-lamp']),
  img_login_everything_local: scene(soft.mint, 'house-with-garden', ['deciduous-tree', 'sun', 'recycling-symbol', 'green-heart']),
  img_login_search_alert: scene(soft.sand, 'bell', ['magnifying-glass-tilted-left', 'sparkles', 'round-pushpin', 'gem-stone']),
  login_mobile_phone: illustration('mobile-phone'),
  img_verification_code: illustration('input-numbers', 136, soft.sky),
  img_forgot_password: illustration('key', 136, soft.sand),
  img_no_country: illustration('globe-showing-europe-africa', 136, soft.sky),
  ic_login_country_chevron: icon('chevron-down', 16, { color: color.iconMuted }),
  ic_add_profile_badge: badge('plus'),
  ic_change_profile_badge: badge('pencil'),
}
