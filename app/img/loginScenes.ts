import { color } from '../store/vocabulary/colors'
import { at, disc, emoji, type Picture, soft, stack, svg } from './recipes'

/** Where the four lesser things of a scene stand: x, y, size and turn. */
const PLACES = [
  [44, 44, 50, -12],
  [218, 38, 44, 10],
  [34, 116, 40, 8],
  [224, 112, 52, -8],
] as const

/** The picture at a moment from 0 to 1. It ends as it begins. */
type Film = (moment: number) => Picture

/** One large emoji on a soft blot, and four small ones that float around it on white discs. */
export const scene =
  (ground: string, main: string, around: string[]): Film =>
  (moment) => {
    const wave = (turns: number, lead = 0) => Math.sin(2 * Math.PI * (turns * moment + lead))
    const blot = `<path fill="${ground}" d="M40 62C50 22 96 4 138 6s88 22 92 66-30 76-92 78S28 112 40 62z"/>`
    const specks = [
      at(86, 10, disc(6 + 2 * wave(2), color.brand)),
      at(250, 72, disc(6 - 2 * wave(2), '#FFC53D')),
      at(72, 148, disc(5 + 2 * wave(1), '#FFC53D')),
    ]
    const bubbles = PLACES.map(([x, y, size, turn], index) => {
      const bubble = stack(
        disc(size + 4, ground),
        disc(size, color.surface),
        emoji(around[index] ?? main, size * 0.62),
      )
      return at(x, y + 5 * wave(1, index * 0.3), bubble, turn + 8 * wave(1) * (-1) ** index)
    })
    const swell = wave(0.5) ** 2
    const figure = at(132, 78, emoji(main, 100 + 8 * swell), 7 * swell * wave(3))
    return svg([264, 156], blot + specks.join('') + bubbles.join('') + figure)
  }

/** After a change, `npm run clips` films them again. */
// biome-ignore format: one row a line
export const loginFilms = {
  trust_save_free: scene(soft.rose, 'handshake', ['locked', 'waving-hand', 'red-heart', 'shield']),
  easiest_way_to_sell: scene(soft.sky, 'camera-with-flash', ['dress', 'label', 'running-shoe', 'money-bag']),
  discover_bargains: scene(soft.peach, 'shopping-bags', ['bicycle', 'teddy-bear', 'guitar', 'couch-and-lamp']),
  everything_local: scene(soft.mint, 'house-with-garden', ['deciduous-tree', 'sun', 'recycling-symbol', 'green-heart']),
}
