import { hsl } from 'd3-color'
import { TOLVANE_RED } from '../../store/vocabulary/colors'
import type { ShopColors } from '../shop/shopColors'

/** The colours that the choice begins with: they look like a shop without colours of its own. */
export const SHOP_THEME_DEFAULTS: ShopColors = {
  navigation_bar: '#ffffff',
  navigation_bar_text: 'black',
  shop_name: '#000000',
  background: '#ffffff',
  text: '#888888',
  tab_highlight: TOLVANE_RED,
  tab_inactive_color: '#A0A0A0',
  tab_background: '#ffffff',
}

/** In the order in which they are offered. */
export const SHOP_THEME_BASE_COLORS = [
  { name: 'coral', color: TOLVANE_RED },
  { name: 'pink', color: '#ff2e63' },
  { name: 'orange', color: '#fd801b' },
  { name: 'yellow', color: '#ffd300' },
  { name: 'lime', color: '#99d800' },
  { name: 'green', color: '#00bb4c' },
  { name: 'teal', color: '#00b3c0' },
  { name: 'blue', color: '#0088da' },
  { name: 'indigo', color: '#3c3ba5' },
  { name: 'purple', color: '#a161bb' },
  { name: 'charcoal', color: '#333a40' },
  { name: 'white', color: '#ffffff' },
] as const

/** Where a picker stands: on a base colour, at a lightness from 0 to 1. */
export interface Shade {
  mainColor: string
  lightness: number
}

/** The library gives greys no hue, and black and white no saturation either. */
function partsOf(color: string) {
  const { h, s, l } = hsl(color)
  return { hue: h || 0, saturation: s || 0, lightness: l || 0 }
}

/** White for any grey; otherwise the base colour whose hue is nearest, not counting round the circle. */
function nearestBaseColor(color: string): string {
  const { hue, saturation } = partsOf(color)
  const distanceOf = (base: string) => Math.abs(partsOf(base).hue - hue)
  return SHOP_THEME_BASE_COLORS.map((base): string => base.color)
    .filter((base) => (partsOf(base).saturation === 0) === (saturation === 0))
    .reduce((nearest, base) => (distanceOf(base) < distanceOf(nearest) ? base : nearest))
}

export const shadeOf = (color: string): Shade => ({
  mainColor: nearestBaseColor(color),
  lightness: partsOf(color).lightness,
})

export function colorOf({ mainColor, lightness }: Shade): string {
  const { hue, saturation } = partsOf(mainColor)
  return hsl(hue, saturation, lightness).formatHex()
}
