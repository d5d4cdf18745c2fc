import type { AnyRecord } from '../../../contract/records'
import { inBackground } from '../../store/inBackground'
import { backendClient } from '../road/backendClient'
import { isOutage } from '../road/requestFailure'
import { LocalDatabase } from './LocalDatabase'

export interface Asker {
  /** Whether another person, or nobody, uses the app by now. */
  hasLeft(): boolean
  /** Saves records on the device, unless a logout has wiped it meanwhile. */
  keep(records: readonly (AnyRecord | null | undefined)[]): void
}

/** Notes who uses the app as some work begins, so that its end can tell whether they are still there. */
export function currentAsker(): Asker {
  const id = backendClient.currentUserId
  // Nobody can leave before there is a session.
  const hasLeft = () => id !== null && id !== backendClient.currentUserId
  return {
    hasLeft,
    keep(records) {
      if (!hasLeft()) inBackground(() => LocalDatabase.saveSkygearRecords(records.filter((it) => it != null)))
    },
  }
}

/**
 * Asks, and asks again when `known` has changed meanwhile: what the device has learnt since the question may be
 * missing in the answer.
 */
export async function askAfresh<Reply>(ask: () => Promise<Reply>, known: () => unknown): Promise<Reply> {
  const asker = currentAsker()
  const before = known()
  const reply = await ask()
  return asker.hasLeft() || known() === before ? reply : askAfresh(ask, known)
}

const PAUSE_MS = 2000

/** Asks until the back end answers or refuses, for what nobody may guess. Returns nothing if the person leaves meanwhile. */
export async function askUntilAnswered<Reply>(ask: () => Promise<Reply>): Promise<Reply | undefined> {
  const asker = currentAsker()
  while (!asker.hasLeft()) {
    try {
      return await ask()
    } catch (failure) {
      if (!isOutage(failure)) throw failure
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
    }
  }
}
