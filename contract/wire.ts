import { isRecord } from './records'
import { asset, geoPoint, isAsset, isGeoPoint, isReference } from './values'

/** Envelope members that have another name on the wire. */
const WIRE_NAMES: Record<string, string> = {
  recordType: '_recordType',
  createdAt: '_created_at',
  updatedAt: '_updated_at',
  createdBy: '_created_by',
  updatedBy: '_updated_by',
  ownerID: '_owner_id',
  access: '_access',
  $transient: '_transient',
}
const MEMORY_NAMES = Object.fromEntries(Object.entries(WIRE_NAMES).map(([memory, wire]) => [wire, memory]))

export class MalformedValue extends Error {}

type Members = Record<string, unknown>

function mapMembers(
  value: object,
  convert: (member: unknown) => unknown,
  names: Record<string, string> = {},
) {
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, member]) => member !== undefined)
      .map(([name, member]) => [Object.hasOwn(names, name) ? names[name] : name, convert(member)]),
  )
}

/** Turns records, references, dates, assets and points, at any depth, into the JSON that travels. */
export function toWire(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(toWire)
  if (value instanceof Date) return { $type: 'date', $date: value.toISOString() }
  // The members keep this order: the device's record store compares references as text.
  if (isReference(value)) return { $type: 'ref', $id: value.id }
  if (isAsset(value))
    return { $type: 'asset', $name: value.name, $url: value.url, $content_type: value.contentType }
  if (isGeoPoint(value)) return { $type: 'geo', $lat: value.latitude, $lng: value.longitude }
  if (isRecord(value))
    return mapMembers({ access: [], $transient: {}, ...(value as object) }, toWire, WIRE_NAMES)
  return mapMembers(value, toWire)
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
      return mapMembers(members, fromWire, '_recordType' in members ? MEMORY_NAMES : {})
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
