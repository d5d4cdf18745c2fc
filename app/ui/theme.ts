import { PixelRatio, type TextStyle, type ViewStyle } from 'react-native'
import { color } from '../store/vocabulary/colors'

export { color }

export const space = { xs: 4, s: 8, m: 12, l: 16, xl: 24, xxl: 32 } as const

export const radius = { control: 5, card: 10, chip: 17 } as const

/** The least side of anything that a finger must hit. */
export const TOUCH_TARGET = 44

const textOf = (fontSize: number, lineHeight: number, tone: string) =>
  ({ fontSize, lineHeight, color: tone }) as const

/** On a screen narrower than this, some things are left out or drawn smaller. */
export const ROOMY_WIDTH = 375

/** For `MFText`, which brings the font. */
export const typography = {
  caption: textOf(12, 16, color.textMuted),
  small: textOf(14, 20, color.text),
  body: textOf(17, 24, color.text),
  title: { ...textOf(20, 26, color.heading), fontWeight: 'bold' },
  display: { ...textOf(26, 32, color.heading), fontWeight: 'bold' },
} as const satisfies Record<string, TextStyle>

/** A row that spans its list: a picture, texts, a control. Its focus ring lies inside, clear of the edges. */
export const listRow = {
  flexDirection: 'row',
  alignItems: 'center',
  gap: space.m,
  paddingHorizontal: space.l,
  paddingVertical: space.s,
  outlineOffset: -2,
} as const satisfies ViewStyle

/**
 * Texts in a row that wraps: what stands beside them moves to another line before they have less than this width.
 * They don't shrink, since Android takes the only one that does as having no width of its own.
 */
export const textAtLeast = (width: number) =>
  ({
    flexGrow: 1,
    flexShrink: 0,
    flexBasis: width * PixelRatio.getFontScale(),
    maxWidth: '100%',
  }) as const satisfies ViewStyle

/** The height of a row that is full of text, for a list that has to know how high each row is. */
export const growingWithType = (height: number) => Math.ceil(height * Math.max(1, PixelRatio.getFontScale()))

export const lineBelow = { borderBottomWidth: 1, borderColor: color.hairline } as const satisfies ViewStyle

/** For a text that is there for assistive technology alone. */
export const readOut = {
  position: 'absolute',
  width: 1,
  height: 1,
  overflow: 'hidden',
  color: 'transparent',
} as const satisfies TextStyle

export const shadow = { boxShadow: '0 1px 4px rgba(0, 0, 0, 0.23)' } as const satisfies ViewStyle
