import type { TextStyle, ViewStyle } from 'react-native'
import { IMAGE_PLACEHOLDER_COLOR_A, TOLVANE_DARKGRAY, TOLVANE_RED } from '../store/colors'

/** Every colour meant for text has a contrast of at least 4.5 to 1 on `surface` and on `ground`. */
export const color = {
  brand: TOLVANE_RED,
  /** The brand red is too light for small text; links and text buttons take this one. */
  brandText: '#C9302F',
  brandSoft: '#FFEFEE',
  heading: '#222222',
  text: TOLVANE_DARKGRAY,
  textMuted: '#6C6C70',
  onBrand: '#FFFFFF',
  danger: '#C62828',
  success: '#1B7A43',
  /** Icons that only accompany a text. */
  iconMuted: '#8E8E93',
  border: '#D8D8D8',
  hairline: '#E8E8EA',
  surface: '#FFFFFF',
  ground: '#F6F6F7',
  placeholder: IMAGE_PLACEHOLDER_COLOR_A,
  hover: 'rgba(0, 0, 0, 0.04)',
  pressed: 'rgba(0, 0, 0, 0.09)',
  scrim: 'rgba(0, 0, 0, 0.5)',
  focus: '#1A66D6',
} as const

export const space = { xs: 4, s: 8, m: 12, l: 16, xl: 24, xxl: 32 } as const

export const radius = { control: 5, card: 10, chip: 17 } as const

/** The least side of anything that a finger must hit. */
export const TOUCH_TARGET = 44

const textOf = (fontSize: number, lineHeight: number, tone: string) =>
  ({ fontSize, lineHeight, color: tone }) as const

/** For `MFText`, which brings the font. */
export const typography = {
  caption: textOf(12, 16, color.textMuted),
  small: textOf(14, 20, color.text),
  body: textOf(17, 24, color.text),
  title: { ...textOf(20, 26, color.heading), fontWeight: 'bold' },
  display: { ...textOf(26, 32, color.heading), fontWeight: 'bold' },
} as const satisfies Record<string, TextStyle>

export const shadow = { boxShadow: '0 1px 4px rgba(0, 0, 0, 0.23)' } as const satisfies ViewStyle
