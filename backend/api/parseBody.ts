import { fromWire, MalformedValue } from '../../contract/wire/wire'
import { storableText } from '../database/sql'
import { malformed } from '../refusals'

const MAX_DEPTH = 64
/** How many values a body may hold. Every later step takes time for each, during which nobody else is served. */
const MAX_VALUES = 100_000

/** Texts lose here what the database would drop from them, so that the rules judge what will be stored. */
function storableValue(whole: unknown): unknown {
  let values = 0
  function visit(value: unknown, depth: number): unknown {
    if (++values > MAX_VALUES) throw new MalformedValue('the JSON holds too many values')
    if (typeof value === 'string') return storableText(value)
    if (typeof value !== 'object' || value === null) return value
    if (depth > MAX_DEPTH) throw new MalformedValue('the JSON is nested too deeply')
    if (Array.isArray(value)) return value.map((item) => visit(item, depth + 1))
    return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, visit(member, depth + 1)]))
  }
  return visit(whole, 0)
}

export function parseBody(text: string): unknown {
  try {
    return fromWire(storableValue(JSON.parse(text)))
  } catch (error) {
    throw malformed(error instanceof MalformedValue ? error.message : 'the body must be JSON')
  }
}
