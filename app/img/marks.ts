import { color } from '../store/vocabulary/colors'
import { fitted, icon, lines, type Picture, panel, stack } from './recipes'

const PIN =
  'M32 3a24 24 0 0 1 24 24c0 14-13.5 26.5-21.3 33a4.2 4.2 0 0 1-5.4 0C21.5 53.5 8 41 8 27A24 24 0 0 1 32 3z'

const letterT = (paint: string) =>
  `<path d="M29.5 15.5v18c0 5.5 5 7.5 10 5M23 23.5h15.5" fill="none" stroke="${paint}" stroke-width="5.5" stroke-linecap="round"/>`

/** Tolvane's mark: a pin on the map with a "t" in it. */
export const logoMark = (side: number, pin: string = color.brand, letter: string = color.onBrand): Picture =>
  fitted(side, 64, `<path d="${PIN}" fill="${pin}"/>${letterT(letter)}`)

/** The mark for places that know one colour only, as Android's notifications do: the "t" is a hole. */
export const logoStencil = (side: number): Picture =>
  fitted(
    side,
    64,
    `<mask id="hole"><path d="M0 0h64v64H0z" fill="#fff"/>${letterT('#000')}</mask>` +
      `<path d="${PIN}" fill="${color.onBrand}" mask="url(#hole)"/>`,
  )

export function appIcon(side: number, corner: number): Picture {
  return stack(panel(side, color.brand, corner), logoMark(side * 0.66, color.onBrand, color.brand))
}

const white = { color: color.onBrand }

/** Plain signs, in white, for the places that one can log in with or share to. */
// biome-ignore format: one row a line
export const channelMark = {
  facebook: (side) => lines('<path d="M11 21V8a4.5 4.5 0 0 1 4.5-4.5H17M7 11.5h9"/>', side, { ...white, stroke: 3 }),
  google: (side) => lines('<path d="M17.5 6.2A8 8 0 1 0 20 12h-7.5"/>', side, { ...white, stroke: 3 }),
  apple: (side) => icon('apple', side, { ...white, fill: color.onBrand }),
  whatsapp: (side) => stack(icon('message-circle', side, white), icon('phone', side * 0.42, { ...white, fill: color.onBrand })),
  instagram: (side) => lines('<rect x="3" y="3" width="18" height="18" rx="5"/><circle cx="12" cy="12" r="4"/><path d="M17.2 6.8h.01"/>', side, white),
  messenger: (side) => stack(icon('message-circle', side, white), lines('<path d="m7.5 14 3-3.5 3 3 3-3.5"/>', side, white)),
  twitter: (side) => icon('bird', side, white),
  email: (side) => icon('mail', side, white),
  sms: (side) => icon('message-square-text', side, white),
  tolvane: (side) => logoMark(side, color.onBrand, color.brand),
  copy_link: (side) => icon('link', side, white),
  native_share: (side) => icon('ellipsis', side, white),
} satisfies Record<string, (side: number) => Picture>
