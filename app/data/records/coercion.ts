export const numberOrNull = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null

export const stringOrNull = (value: unknown): string | null => (typeof value === 'string' ? value : null)
