/** An answer tells its time in whole seconds, and travels for a while. */
const TOLERANCE_MS = 10_000

let ahead = 0

/** The back end's time, by which it lets things expire. The device's clock may be wrong. */
export const serverNow = () => Date.now() + ahead

/** Takes the `Date` header of an answer. */
export function learnServerTime(date: string | null): void {
  const measured = Date.parse(date ?? '') - Date.now()
  if (Math.abs(measured - ahead) > TOLERANCE_MS) ahead = measured
}
