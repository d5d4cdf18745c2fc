import { queue } from '../../../device/core/settling'

/** Of buttons that show a tap before the back end has confirmed it. Each goes by the typeless id of what it is about. */
export function tapsAhead() {
  /** By how many calls a button is ahead of the back end, and what that holds. */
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

    /** Answers whether it was the last call under way for the button. */
    end(id: string): boolean {
      lastCallOf.set(id, ++endedCalls)
      const tap = unconfirmed.get(id)
      if (tap && --tap.calls > 0) return false
      unconfirmed.delete(id)
      return true
    },

    /**
     * For whoever is about to ask for a list. The answered function tells whose button was tapped too late for the
     * reply to know of it.
     */
    laterTaps() {
      const asked = endedCalls
      return (id: string) => unconfirmed.has(id) || (lastCallOf.get(id) ?? 0) > asked
    },
  }
}
