/** The second half of a double tap comes down no further than this from the first. */
export const REACH = 24
/** Nor does it come later than this. Until then, a change of the screen is taken for the doing of the first. */
export const DOUBLE_TAP_MS = 600
/** Nobody sees something new and taps it in less. */
export const SHIELD_MS = 280

export interface Tap {
  x: number
  y: number
  at: number
}

/** For how long what has just replaced a tapped control takes no tap. */
export const shieldMsAfter = ({ at }: Tap) => Math.max(SHIELD_MS, at + DOUBLE_TAP_MS - Date.now())
