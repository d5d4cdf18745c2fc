/** The second half of a double tap comes down no further than this from the first. */
export const REACH = 24
/** A change of the screen this soon after a tap is taken for its doing. */
export const CAUSED_WITHIN_MS = 600
/** Nobody sees something new and taps it in less. */
export const SHIELD_MS = 280

export interface Tap {
  x: number
  y: number
  at: number
}
