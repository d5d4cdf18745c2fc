/** Round whole numbers from 0 to at least the highest value, or to 100 when all values are 0. */
export function axisTicks(values: readonly number[]): number[] {
  const highest = Math.max(0, ...values) || 100
  const magnitude = 10 ** Math.max(0, Math.floor(Math.log10(highest / 5)))
  const step = magnitude * ([1, 2, 5].find((factor) => factor * magnitude * 5 >= highest) ?? 10)
  return Array.from({ length: Math.ceil(highest / step) + 1 }, (_, tick) => tick * step)
}
