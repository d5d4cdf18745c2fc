export const ANONYMOUS_USER_NAME = 'Anonymous User'
export const SUPPORT_USER_NAME = 'Tolvane Support'

/** A name as it reads: without case, invisible signs and differences between kinds of blanks. */
const asRead = (name: string) => name.replace(/\s+/g, ' ').replace(/\p{C}/gu, '').trim().toLowerCase()

const RESERVED_NAMES = [ANONYMOUS_USER_NAME, SUPPORT_USER_NAME].map(asRead)

export const fullNameNotReserved = (name: string | null | undefined): boolean =>
  !!name && !RESERVED_NAMES.includes(asRead(name))

/** Whether a person may carry this name. Its length is the form's concern. */
export const validateFullName = (value: unknown): boolean =>
  typeof value === 'string' && value.trim() !== '' && fullNameNotReserved(value)

/** What others see of a name: "ada lovelace" becomes "Ada L.". */
export function formatDisplayFullName(name: string): string {
  const trimmed = name.trim()
  const blank = trimmed.indexOf(' ')
  if (blank < 0) return trimmed
  // Taken apart by code points, so that a letter outside the basic plane is not cut in half.
  const [first = '', ...rest] = trimmed.slice(0, blank)
  const [initial = ''] = trimmed.slice(blank + 1)
  return `${first.toUpperCase()}${rest.join('').toLowerCase()} ${initial.toUpperCase()}.`
}
