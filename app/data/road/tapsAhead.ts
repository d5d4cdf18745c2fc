import { queue } from '../../../device/core/settling'

/**
 * Keeps track of buttons that show a tap before the back end has confirmed it. A button goes by the typeless id of the
 * record that it is about.
 */
export function tapsAhead() {
  /** For each button with calls under way: how many there are, and the state that the back end has confirmed. */
  const unconfirmed = new Map<string, { calls: number; confirmed: boolean }>()
  /** The number of the last call that ended for a button. */
  const lastCallOf = new Map<string, number>()
  let endedCalls = 0

  return {
    unconfirmed,

    /** The calls go one after another, so that the back end ends on the last tap. */
    inTurn: queue(),

    /** `confirmed` is for the caller to set when its call has succeeded. */
    begin(id: string, confirmed: boolean) {
      const tap = unconfirmed.get(id) ?? { calls: 0, confirmed }
      unconfirmed.set(id, tap)
      tap.calls++
      return tap
    },

    /** Returns whether it was the last call under way for the button. */
    end(id: string): boolean {
      lastCallOf.set(id, ++endedCalls)
      const tap = unconfirmed.get(id)
      if (tap && --tap.calls > 0) return false
      unconfirmed.delete(id)
      return true
    },

    /**
     * To be called before a list is asked for. The function that it answers tells whether a button was tapped too late
     * for the reply to know of it.
     */
    laterTaps() {
      const asked = endedCalls
      return (id: string) => unconfirmed.has(id) || (lastCallOf.get(id) ?? 0) > asked
    },
  }
}
