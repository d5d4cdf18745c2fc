import { isRecord } from '../records'
import { asset, geoPoint, isAsset, isGeoPoint, isReference } from '../values'

/** Envelope members that have another name on the wire. */
const WIRE_NAMES = new Map([
  ['recordType', '_recordType'],
  ['createdAt', '_created_at'],
  ['updatedAt', '_updated_at'],
  ['createdBy', '_created_by'],
  ['updatedBy', '_updated_by'],
  ['ownerID', '_owner_id'],
  ['access', '_access'],
  ['$transient', '_transient'],
])
const MEMORY_NAMES = new Map([...WIRE_NAMES].map(([memory, wire]) => [wire, memory]))

export class MalformedValue extends Error {}

type Members = Record<string, unknown>

/** A plain loop: a page of a feed passes some ten thousand members through here. */
function mapMembers(value: object, convert: (member: unknown) => unknown, names?: Map<string, string>) {
  const converted: Members = {}
  for (const name of Object.keys(value)) {
    const member = (value as Members)[name]
    // Assigning this name would replace the prototype.
    if (member === undefined || name === '__proto__') continue
    converted[names?.get(name) ?? name] = typeof member === 'object' ? convert(member) : member
  }
  return converted
}

/** Turns records, references, dates, assets and points, at any depth, into the JSON that travels. */
export const toWire = (value: unknown): unknown => toWireBy(value, toWire)

/** Converts the outermost value as `toWire` does, and leaves what lies inside it to `convert`. */
export function toWireBy(value: unknown, convert: (member: unknown) => unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map((item) => convert(item))
  if (value instanceof Date) return { $type: 'date', $date: value.toISOString() }
  // The members keep this order: the device's record store compares references as text.
  if (isReference(value)) return { $type: 'ref', $id: value.id }
  if (isAsset(value))
    return { $type: 'asset', $name: value.name, $url: value.url, $content_type: value.contentType }
  if (isGeoPoint(value)) return { $type: 'geo', $lat: value.latitude, $lng: value.longitude }
  if (!isRecord(value)) return mapMembers(value, convert)
  const record = mapMembers(value, convert, WIRE_NAMES)
  record._access ??= []
  record._transient ??= {}
  return record
}

/** The reverse of `toWire`. Throws `MalformedValue` for a value that is not what its `$type` says. */
export function fromWire(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(fromWire)
  const members = value as Members
  switch (members.$type) {
    case 'date':
      return date(members)
    case 'ref':
      return { $type: 'ref', id: text(members, '$id') }
    case 'asset':
      return asset({
        name: text(members, '$name'),
        url: text(members, '$url'),
        contentType: text(members, '$content_type'),
      })
    case 'geo':
      return geoPoint({ lat: number(members, '$lat'), lng: number(members, '$lng') })
    default:
      return mapMembers(members, fromWire, '_recordType' in members ? MEMORY_NAMES : undefined)
  }
}

function text(members: Members, name: string): string {
  const value = members[name]
  if (typeof value !== 'string') throw new MalformedValue(`${name} must be a text`)
  return value
}

function number(members: Members, name: string): number {
  const value = members[name]
  if (typeof value !== 'number') throw new MalformedValue(`${name} must be a number`)
  return value
}

function date(members: Members): Date {
  const value = new Date(text(members, '$date'))
  if (Number.isNaN(value.getTime())) throw new MalformedValue('$date must be a date')
  return value
}
