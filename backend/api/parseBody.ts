import { fromWire, MalformedValue } from '../../contract/wire'
import { storableText } from '../database/sql'
import { malformed } from '../refusals'

const MAX_DEPTH = 64

/** Texts lose here what the database would drop from them, so that the rules judge what will be stored. */
function storableValue(value: unknown, depth = 0): unknown {
  if (typeof value === 'string') return storableText(value)
  if (typeof value !== 'object' || value === null) return value
  if (depth > MAX_DEPTH) throw new MalformedValue('the JSON is nested too deeply')
  if (Array.isArray(value)) return value.map((item) => storableValue(item, depth + 1))
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, storableValue(member, depth + 1)]),
  )
}

export function parseBody(text: string): unknown {
  try {
    return fromWire(storableValue(JSON.parse(text)))
  } catch (error) {
    throw malformed(error instanceof MalformedValue ? error.message : 'the body must be JSON')
  }
}
