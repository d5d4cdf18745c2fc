/** The second half of a double tap comes down no further than this from the first. */
export const REACH = 24
/**
 * The second half of a double tap comes no later than this. A change of the screen within this time counts as the
 * effect of the first tap.
 */
export const DOUBLE_TAP_MS = 600
/** Nobody can see something new and tap it in less time than this. */
export const SHIELD_MS = 280

export interface Tap {
  x: number
  y: number
  at: number
}

/** How long the tapped spot takes no tap after the screen has changed under it. */
export const shieldMsAfter = ({ at }: Tap) => Math.max(SHIELD_MS, at + DOUBLE_TAP_MS - Date.now())
