/*
 * Draws the pictures for following, inviting and finding friends. Plain rows come straight from
 * the recipes; the local helpers place several shapes by coordinates where a recipe has no such
 * layout. In these, whatever is drawn later lies on top, so the pile of cards begins with the
 * rearmost one.
 */
import { color } from '../../store/vocabulary/colors'
import { at, emoji, icon, illustration, type Picture, type PictureTable, soft, svg } from '../recipes'

const onButton = { color: color.onBrand, stroke: 2.4 }
const star = (side: number) => icon('star', side, { ...onButton, fill: color.onBrand })

/**
 * The inset counts on both sides, which keeps a card centred in the width of 290: with 16 it runs
 * from 18.5 to 271.5. The half points put the edges of the thin border on whole points.
 */
const card = (inset: number, y: number, fill: string) =>
  `<rect x="${2.5 + inset}" y="${y + 0.5}" width="${285 - 2 * inset}" height="158" rx="4" fill="${fill}" stroke="${color.border}"/>`

/**
 * Seven fruits at steps of 32 fill the width of 216 exactly: the last is centred on 204 and is 24
 * wide. Another fruit needs a wider box.
 */
const fruits = ['green-apple', 'tangerine', 'lemon', 'watermelon', 'grapes', 'strawberry', 'pineapple']

/** Emojis along two sides, which leave the middle to a text. */
function backdrop(height: number, names: string[]): Picture {
  // Each place is x in points, y as a share of the height, and turn, so one layout serves both 220
  // and 193.
  const places = [
    [22, 0.2, -14],
    [353, 0.24, 12],
    [30, 0.8, 10],
    [346, 0.82, -10],
  ] as const
  // The places set the count: a list needs four names, and a fifth would not be drawn.
  const figures = places.map(([x, y, turn], index) => at(x, y * height, emoji(names[index] ?? '', 34), turn))
  return svg([375, height], figures.join(''))
}

// biome-ignore format: one row a line
export const friends: PictureTable = {
  ic_follow_star: star(12),
  ic_follow_stars: svg([19, 12], at(5.5, 6, star(11)) + at(13.5, 6, star(11))),
  ic_invite_letter: icon('mail', 13, onButton),
  ic_add_contacts: icon('user-plus', 24),
  'ic-build-address-book': emoji('ledger', 40, soft.sand),
  'ic-build-location-marker': emoji('round-pushpin', 40, soft.sky),
  'bg-build-section-0-header': backdrop(220, ['house-with-garden', 'balloon', 'sunflower', 'deciduous-tree']),
  bg_invite_header: backdrop(193, ['party-popper', 'balloon', 'love-letter', 'speech-balloon']),
  img_address_book: illustration('ledger', 112, soft.sand),
  img_no_people: illustration('hugging-face', 120),
  cards: svg([290, 173], card(16, 13, color.placeholder) + card(8, 7, color.ground) + card(0, 0, color.surface)),
  rewind_btn: icon('undo-2', 29, { disc: soft.stone }),
  fruit_emojis: svg([216, 24], fruits.map((name, index) => at(12 + index * 32, 12, emoji(name, 24))).join('')),
  'tolvane-invite-circle-1': emoji('waving-hand', 54, soft.sky),
  'tolvane-invite-circle-2': emoji('partying-face', 54, soft.lilac),
  'tolvane-invite-circle-3': emoji('love-letter', 54, soft.rose),
  'tolvane-invite-circle-4': emoji('hugging-face', 54, soft.mint),
  'tolvane-invite-circle-5': emoji('balloon', 54, soft.sand),
  'tolvane-invite-circle-6': emoji('star-struck', 54, soft.peach),
}
