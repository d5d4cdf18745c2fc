import { type GeoPoint, geoPoint } from '../../contract/values'
import { rawSql, type Sql, sql } from '../database/sql'
import type { PointColumns } from '../places/areas'

const METRES_PER_DEGREE = 111_320

export const LISTING_BLUR_METRES = 300
/** Of where somebody is, offers help or wants to hear of listings. */
export const PERSON_BLUR_METRES = 500

/** The middle of the point's cell in a grid. Unlike a random shift, many answers cannot be averaged. */
function middleOfCell({ latitude, longitude }: GeoPoint, metres: number): GeoPoint {
  const middle = (degrees: number, step: number, limit: number) =>
    Math.max(-limit, Math.min(limit, Number(((Math.floor(degrees / step) + 0.5) * step).toFixed(6))))
  const step = metres / METRES_PER_DEGREE
  const lat = middle(latitude, step, 90)
  return geoPoint({
    lat,
    lng: middle(longitude, step / Math.max(Math.cos((lat * Math.PI) / 180), 0.01), 180),
  })
}

/** A wider blur starts from that of listings: where the cells of both overlap would be nearer than either. */
export const blurred = (point: GeoPoint, metres: number): GeoPoint =>
  middleOfCell(middleOfCell(point, LISTING_BLUR_METRES), metres)

function middleColumns(point: PointColumns, metres: number): PointColumns {
  const middle = (degrees: Sql, step: Sql, limit: Sql) =>
    sql`greatest(-${limit}, least(${limit}, round(((floor(${degrees} / ${step}) + 0.5) * ${step})::numeric, 6)))::float8`
  const step = rawSql(`${metres / METRES_PER_DEGREE}::float8`)
  const lat = middle(point.lat, step, rawSql('90'))
  return { lat, lng: middle(point.lng, sql`(${step} / greatest(cosd(${lat}), 0.01))`, rawSql('180')) }
}

/** `blurred`, for a query that filters or sorts by a point of which only the true one is stored. */
export const blurredColumns = (point: PointColumns, metres: number): PointColumns =>
  middleColumns(middleColumns(point, LISTING_BLUR_METRES), metres)
