import { expect, test } from 'vitest'
import { colorOf, SHOP_THEME_BASE_COLORS } from '../theme/palette'
import { contrastOf, shopColorsOf } from './shopColors'

test('contrast is measured as WCAG does', () => {
  expect(contrastOf('black', 'white')).toBeCloseTo(21)
  expect(contrastOf('white', '#767676')).toBeCloseTo(4.54, 2)
})

test('whatever two colours are picked, the text can be read and the ground stays', () => {
  const picks = SHOP_THEME_BASE_COLORS.flatMap(({ color }) =>
    [0, 0.2, 0.45, 0.7, 1].map((lightness) => colorOf({ mainColor: color, lightness })),
  )
  const faulty = picks.flatMap((ground) =>
    picks.filter((ink) => {
      const shown = shopColorsOf({
        navigation_bar: ground,
        background: ground,
        tab_background: ground,
        navigation_bar_text: ink,
        shop_name: ink,
        text: ink,
        tab_highlight: ink,
        tab_inactive_color: ink,
      })
      const least = (...inks: string[]) => Math.min(...inks.map((one) => contrastOf(one, ground)))
      return (
        shown.background !== ground ||
        least(shown.navigation_bar_text, shown.shop_name) < 3 ||
        least(shown.text, shown.tab_highlight, shown.tab_inactive_color) < 4.5
      )
    }),
  )
  expect(faulty).toEqual([])
})

test('a readable colour stays as chosen, and a pale one keeps its hue', () => {
  const shown = shopColorsOf({ navigation_bar: '#0088da', navigation_bar_text: 'white', text: '#00ff00' })
  expect(shown.navigation_bar_text).toBe('#ffffff')
  expect(shown.text).toMatch(/^#00[89].00$/)
})

test.each(['url(https://example.com/x)', 'transparent', ''])('"%s" counts as no colour', (text) => {
  expect(shopColorsOf({ background: text, text })).toEqual(shopColorsOf(null))
})
