let ahead = 0

/** The back end's time, by which it lets things expire. The device's clock may be wrong. */
export const serverNow = () => Date.now() + ahead

/**
 * Takes the `Date` header of an answer, which names whole seconds. It was written after the call had left, and before now:
 * within these bounds the time that is known already may be the better one.
 */
export function learnServerTime(date: string | null, calledAt: number): void {
  const told = Date.parse(date ?? '')
  if (!Number.isNaN(told)) ahead = Math.min(Math.max(ahead, told - Date.now()), told + 1000 - calledAt)
}
