/** `<record type>/<id>`; an id without its type is typeless. */
export type TypedId<Type extends string = string> = `${Type | GuessOf<Type>}/${string}`

/** Until a chat has a topic, the app keeps a guess at it among the topics, under an id of this type. */
type GuessOf<Type extends string> = 'topic' extends Type ? 'temp_topic' : never

/** Names another record. */
export interface Reference<Type extends string = string> {
  readonly $type: 'ref'
  readonly id: TypedId<Type>
  /** Never set: it tells the compiler which kind of record is meant. */
  readonly target?: Type
}

/** A picture, clip or download that lies on a device. */
export interface LocalFile {
  url: string
  name: string
  type: string
  size: number
  width?: number
  height?: number
}

/** A file kept by the back end. */
export interface Asset {
  readonly $type: 'asset'
  readonly name: string
  readonly url: string
  readonly contentType: string
  /** Only on the device that made the asset; it never travels. */
  readonly file?: LocalFile
}

/** A point as records hold it. */
export interface GeoPoint {
  readonly $type: 'geo'
  readonly latitude: number
  readonly longitude: number
}

/** A point as arguments and the app's state hold it. */
export interface LatLng {
  lat: number
  lng: number
}

export type AnyPoint = LatLng | { latitude: number; longitude: number }

/** The reply of a function that has nothing to tell. */
export type NoReply = Record<string, never>

export const reference = <Type extends string>(type: Type, id: string): Reference<Type> => ({
  $type: 'ref',
  id: typed(type, id),
})

export const asset = (fields: Omit<Asset, '$type'>): Asset => ({ $type: 'asset', ...fields })

export const toLatLng = (point: AnyPoint): LatLng =>
  'lat' in point ? { lat: point.lat, lng: point.lng } : { lat: point.latitude, lng: point.longitude }

export function geoPoint(point: AnyPoint): GeoPoint {
  const { lat, lng } = toLatLng(point)
  return { $type: 'geo', latitude: lat, longitude: lng }
}

const isKind = (value: unknown, kind: string) =>
  typeof value === 'object' && value !== null && '$type' in value && value.$type === kind

export const isReference = (value: unknown): value is Reference => isKind(value, 'ref')
export const isAsset = (value: unknown): value is Asset => isKind(value, 'asset')
export const isGeoPoint = (value: unknown): value is GeoPoint => isKind(value, 'geo')

export type MaybeId = string | null | undefined
export type MaybeTypedId<Type extends string> = TypedId<Type> | null | undefined

/** Stands where an id belongs and there is none. It names no record. */
export const NO_ID = '' as never

/** The id without its record type; null for no id. */
export function typeless(id: string): string
export function typeless(id: MaybeId): string | null
export function typeless(id: MaybeId): string | null {
  return id ? id.slice(id.lastIndexOf('/') + 1) : null
}

export const isTypedId = <Type extends string>(recordType: Type, id: string): id is TypedId<Type> =>
  id.startsWith(`${recordType}/`)

/** `<record type>/<id>`, from an id in either form; null for no id. */
export function typed<Type extends string>(recordType: Type, id: string): TypedId<Type>
export function typed<Type extends string>(recordType: Type, id: MaybeId): TypedId<Type> | null
export function typed(recordType: string, id: MaybeId): string | null {
  if (!id) return null
  return isTypedId(recordType, id) ? id : `${recordType}/${typeless(id)}`
}

export const sameIds = (a: MaybeId, b: MaybeId): boolean => typeless(a) === typeless(b)
