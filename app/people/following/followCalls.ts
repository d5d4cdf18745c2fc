import { deviceState } from '../../../device/core/facility'
import { queue } from '../../../device/core/settling'

/** The calls about my follows go one after another, so that the back end ends on the last tap. */
export const inTurn = deviceState(queue)

/** By typeless id, the people whose button is ahead of the back end: by how many calls, and what that holds. */
export const unconfirmed = deviceState(() => new Map<string, { calls: number; confirmed: boolean }>())

/** By typeless id, the number of the last call that ended for a person. */
const ended = deviceState(() => ({ calls: 0, lastOf: new Map<string, number>() }))

export const noteEndOfCall = (userId: string) => void ended().lastOf.set(userId, ++ended().calls)

/**
 * For whoever is about to ask for a list of follows. The answered function tells whose button was tapped too late for
 * the reply to know of it.
 */
export function laterTaps() {
  const asked = ended().calls
  return (userId: string) => unconfirmed().has(userId) || (ended().lastOf.get(userId) ?? 0) > asked
}
