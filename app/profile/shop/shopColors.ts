import { rgb } from 'd3-color'
import { weakMapMemoize } from 'reselect'
import { type ShopTheme, THEME_COLORS } from '../../../contract/people/peopleRecords'
import { color } from '../../store/vocabulary/colors'

export type ThemeKey = keyof ShopTheme
export type ShopColors = Required<ShopTheme>

const BUILT_IN: ShopColors = {
  navigation_bar: color.surface,
  navigation_bar_text: color.heading,
  shop_name: color.heading,
  background: color.surface,
  text: color.textMuted,
  tab_highlight: color.brandText,
  tab_inactive_color: color.textMuted,
  tab_background: color.surface,
}

// The least contrasts that WCAG asks for.
const FOR_TITLES = 3
const FOR_TEXT = 4.5

const SHADES = 50

function luminanceOf(tone: string): number {
  const { r, g, b } = rgb(tone)
  const linear = (channel: number) =>
    channel <= 10 ? channel / 3294.6 : ((channel / 255 + 0.055) / 1.055) ** 2.4
  return 0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b)
}

export function contrastOf(one: string, other: string): number {
  const ratio = (luminanceOf(one) + 0.05) / (luminanceOf(other) + 0.05)
  return Math.max(ratio, 1 / ratio)
}

export const isDark = (ground: string) => contrastOf('white', ground) > contrastOf('black', ground)

/** The ink itself, or else its nearest shade that can be read on the ground. */
function readable(ink: string, ground: string, least: number): string {
  const { r, g, b } = rgb(ink)
  const end = isDark(ground) ? 255 : 0
  // An ink on the wrong side of its ground, such as dark on dark, would stop at a dull grey. It becomes white or black.
  const mustCross = luminanceOf(ink) > luminanceOf(ground) !== isDark(ground)
  if (contrastOf(ink, ground) >= least) return ink
  for (let step = mustCross ? SHADES : 1; step < SHADES; step++) {
    const moved = (channel: number) => channel + ((end - channel) * step) / SHADES
    const shade = rgb(moved(r), moved(g), moved(b)).formatHex()
    if (contrastOf(shade, ground) >= least) return shade
  }
  return rgb(end, end, end).formatHex()
}

/** A theme comes from another person's device, so a text that is no colour counts as none. */
export function solidColorOf(text: string | undefined): string | undefined {
  const parsed = rgb(text ?? '')
  return parsed.displayable() ? parsed.formatHex() : undefined
}

/** The colours in which a shop is drawn: its own where it has them, with every text readable on its ground. */
export const shopColorsOf = weakMapMemoize((theme: ShopTheme | null | undefined): ShopColors => {
  const chosen = { ...BUILT_IN }
  for (const key of THEME_COLORS) chosen[key] = solidColorOf(theme?.[key]) ?? BUILT_IN[key]
  return {
    ...chosen,
    navigation_bar_text: readable(chosen.navigation_bar_text, chosen.navigation_bar, FOR_TITLES),
    shop_name: readable(chosen.shop_name, chosen.background, FOR_TITLES),
    text: readable(chosen.text, chosen.background, FOR_TEXT),
    tab_highlight: readable(chosen.tab_highlight, chosen.tab_background, FOR_TEXT),
    tab_inactive_color: readable(chosen.tab_inactive_color, chosen.tab_background, FOR_TEXT),
  }
})
