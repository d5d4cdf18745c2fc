import { cellSide, LISTING_BLUR_METRES, METRES_PER_DEGREE } from '../../contract/blur'
import { rawSql, type Sql, sql } from '../database/sql'
import type { PointColumns } from '../places/areas'

/** The middle of the point's cell, as `blurred` finds it. */
export function middleColumns(point: PointColumns, side: number): PointColumns {
  const middle = (degrees: Sql, step: Sql, limit: Sql) =>
    sql`greatest(-${limit}, least(${limit}, round(((floor(${degrees} / ${step}) + 0.5) * ${step})::numeric, 6)))::float8`
  const step = rawSql(`${side / METRES_PER_DEGREE}::float8`)
  const lat = middle(point.lat, step, rawSql('90'))
  return { lat, lng: middle(point.lng, sql`(${step} / greatest(cosd(${lat}), 0.01))`, rawSql('180')) }
}

/** `blurred`, for a query that filters or sorts by a point of which only the true one is stored. */
export const blurredColumns = (point: PointColumns, metres: number): PointColumns =>
  middleColumns(middleColumns(point, cellSide(LISTING_BLUR_METRES)), cellSide(metres))
