import type { LatLng } from '../../contract/values'
import { allOf, type Sql, sql } from '../database/sql'
import { EARTH_RADIUS_METRES, RADIAN } from './geometry'

/** The two columns, or expressions, that hold a row's point. */
export interface PointColumns {
  lat: Sql
  lng: Sql
}

/** The exact test, in plain arithmetic: no index helps it, but it costs a row next to nothing. */
function isInCircle({ lat, lng }: PointColumns, centre: LatLng, metres: number): Sql {
  const angle = Math.min(metres / EARTH_RADIUS_METRES, Math.PI)
  return sql`sind(${lat}) * ${Math.sin(centre.lat * RADIAN)} +
    cosd(${lat}) * ${Math.cos(centre.lat * RADIAN)} * cosd(${lng} - ${centre.lng}) >= ${Math.cos(angle)}`
}

/**
 * The box around the circle is there for the planner: it knows from its statistics how many rows lie in a
 * range of degrees, and so whether to walk an index of the sort order (a city) or to sort the few (a village).
 */
export function isWithin(point: PointColumns, centre: LatLng, metres: number): Sql {
  const angle = metres / EARTH_RADIUS_METRES
  const high = angle / RADIAN
  const wide = Math.asin(Math.sin(angle) / Math.cos(centre.lat * RADIAN)) / RADIAN
  const touchesPoleOrDateLine = Math.abs(centre.lat) + high >= 90 || Math.abs(centre.lng) + wide >= 180
  return allOf([
    sql`${point.lat} between ${centre.lat - high} and ${centre.lat + high}`,
    !touchesPoleOrDateLine && sql`${point.lng} between ${centre.lng - wide} and ${centre.lng + wide}`,
    isInCircle(point, centre, metres),
  ])
}

export const isBeyond = (point: PointColumns, centre: LatLng, metres: number): Sql =>
  metres < 0 ? sql`true` : sql`not (${isInCircle(point, centre, metres)})`
