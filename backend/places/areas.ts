import type { LatLng } from '../../contract/values'
import { allOf, type Sql, sql } from '../database/sql'
import { EARTH_RADIUS_METRES, RADIAN } from './geometry'

/** The two columns, or expressions, that hold a row's point. */
export interface PointColumns {
  lat: Sql
  lng: Sql
}

/** The cosine of the angle between two points: no index helps it, but it costs a row next to nothing. */
export const nearness = ({ lat, lng }: PointColumns, centre: LatLng) =>
  sql`sind(${lat}) * ${Math.sin(centre.lat * RADIAN)} +
    cosd(${lat}) * ${Math.cos(centre.lat * RADIAN)} * cosd(${lng} - ${centre.lng})`

const nearnessAt = (metres: number) => Math.cos(Math.min(metres / EARTH_RADIUS_METRES, Math.PI))

const isInCircle = (point: PointColumns, centre: LatLng, metres: number) =>
  sql`${nearness(point, centre)} >= ${nearnessAt(metres)}`

/** How many degrees a circle reaches to the north and to the east. */
function reachOf(centre: LatLng, metres: number) {
  const angle = metres / EARTH_RADIUS_METRES
  const high = angle / RADIAN
  const wide = Math.asin(Math.sin(angle) / Math.cos(centre.lat * RADIAN)) / RADIAN
  const touchesPoleOrDateLine = Math.abs(centre.lat) + high >= 90 || Math.abs(centre.lng) + wide >= 180
  return { high, wide, touchesPoleOrDateLine }
}

/**
 * The box around the circle is there for the planner: it knows from its statistics how many rows lie in a
 * range of degrees, and so whether to walk an index of the sort order (a city) or to sort the few (a village).
 */
export function isWithin(point: PointColumns, centre: LatLng, metres: number): Sql {
  const { high, wide, touchesPoleOrDateLine } = reachOf(centre, metres)
  return allOf([
    sql`${point.lat} between ${centre.lat - high} and ${centre.lat + high}`,
    !touchesPoleOrDateLine && sql`${point.lng} between ${centre.lng - wide} and ${centre.lng + wide}`,
    isInCircle(point, centre, metres),
  ])
}

/** For rows that are circles: whether one holds the point. */
export const reaches = (centre: PointColumns, metres: Sql, point: LatLng): Sql =>
  sql`${nearness(centre, point)} >= cos(${metres} / ${EARTH_RADIUS_METRES})`

export const isBeyond = (point: PointColumns, centre: LatLng, metres: number): Sql =>
  sql`not (${isInCircle(point, centre, metres)})`

/** What lies between two circles, whose radii are in metres. Without a hole `inner` is 0 or less. */
export interface Ring {
  centre: LatLng
  inner: number
  outer: number
}

export function isOnRing(point: PointColumns, { centre, inner, outer }: Ring): Sql {
  const [least, most] = [nearnessAt(outer), inner > 0 ? nearnessAt(inner) : 2]
  return sql`abs(${nearness(point, centre)} - ${(most + least) / 2}) <= ${(most - least) / 2}`
}

const MOST_BANDS = 16

export type Box = Record<'west' | 'south' | 'east' | 'north', number>

/**
 * A few boxes that cover a ring and little else: its western and its eastern part in each of some bands of
 * latitude. There are none for a ring that touches a pole or the date line.
 */
export function boxesOnRing({ centre, inner, outer }: Ring): Box[] {
  const { high, touchesPoleOrDateLine } = reachOf(centre, outer)
  if (touchesPoleOrDateLine) return []
  const [sin, cos] = [Math.sin(centre.lat * RADIAN), Math.cos(centre.lat * RADIAN)]

  /** How far a circle reaches to the east at a latitude. */
  function widthAt(lat: number, metres: number) {
    const cosine = (nearnessAt(metres) - sin * Math.sin(lat * RADIAN)) / (cos * Math.cos(lat * RADIAN))
    return Math.acos(Math.min(1, cosine)) / RADIAN
  }

  const widest = Math.asin(sin / nearnessAt(outer)) / RADIAN
  // The thinner the ring, the more it pays to follow it closely.
  const bands = Math.min(Math.ceil(Math.sqrt(outer / (outer - inner))), MOST_BANDS)
  // The bands are narrow where the ring runs flat.
  const edge = (index: number) => centre.lat - high * Math.cos((Math.PI * index) / bands)
  return Array.from({ length: bands }, (_, index) => {
    const [south, north] = [edge(index), edge(index + 1)]
    const near = Math.min(...[south, north].map((lat) => widthAt(lat, Math.max(0, inner))))
    const far = widthAt(Math.min(Math.max(widest, south), north), outer)
    return [
      { south, north, west: centre.lng - far, east: centre.lng - near },
      { south, north, west: centre.lng + near, east: centre.lng + far },
    ]
  }).flat()
}
