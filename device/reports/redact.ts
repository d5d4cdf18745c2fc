const BLANK = '[redacted]'

const SECRET_NAME =
  /(token|password|secret|authorization|(api|map)key|(sms|verification|verify|authorization)code|phone(number)?s?|e164|^key|^otp)$/

const isSecretName = (name: string) => SECRET_NAME.test(name.toLowerCase().replace(/[^a-z0-9]/g, ''))

/** Secret only as a text of digits: the code of an SMS but not of an error, a phone number as a user name. */
const SECRET_AS_DIGITS = ['code', 'username']

const isSecret = (name: string, value: unknown) =>
  SECRET_AS_DIGITS.includes(name)
    ? typeof value === 'string' && /^\d+$/.test(value)
    : isSecretName(name) && Boolean(value)

function redactText(text: string): string {
  return text
    .replace(/([?&#])([\w.%~-]+)=([^&#\s"'\\]*)/g, (pair, mark, name, value) =>
      isSecret(name, value) ? `${mark}${name}=${BLANK}` : pair,
    )
    .replace(
      /(\\*")([\w-]+)\1\s*:\s*\1(.*?)(?<!\\)\1/g,
      (_member, quote, name, value) =>
        `${quote}${name}${quote}:${quote}${isSecret(name, value) ? BLANK : redactText(value)}${quote}`,
    )
    .replace(/\bBearer [\w.~+/=-]+/g, `Bearer ${BLANK}`)
    .replace(/\+\d{8,15}\b/g, BLANK)
}

function redactBelow(value: unknown, parents: unknown[]): unknown {
  if (typeof value === 'string') return redactText(value)
  if (typeof value === 'function' || typeof value === 'bigint' || typeof value === 'symbol') return undefined
  if (typeof value !== 'object' || value === null || value instanceof Date) return value
  if (parents.includes(value)) return undefined

  const below = (member: unknown) => redactBelow(member, [...parents, value])
  if (Array.isArray(value)) return value.map(below)
  const members =
    value instanceof Error
      ? { ...value, name: value.name, message: value.message, stack: value.stack }
      : value
  return Object.fromEntries(
    Object.entries(members).map(([name, member]) => [name, isSecret(name, member) ? BLANK : below(member)]),
  )
}

/**
 * A copy without tokens, keys, passwords, SMS codes and phone numbers, whether they stand in members, in an
 * address or in JSON text. What cannot be written as JSON is left out.
 */
export function redact(value: string): string
export function redact(value: unknown): unknown
export function redact(value: unknown) {
  return redactBelow(value, [])
}
