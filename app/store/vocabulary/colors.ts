export const TOLVANE_RED = '#FF6765'
export const TOLVANE_GREEN = '#79E46A'
export const TOLVANE_DARKGRAY = '#4A4A4A'
export const IMAGE_PLACEHOLDER_COLOR_A = '#F1F2F3'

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
