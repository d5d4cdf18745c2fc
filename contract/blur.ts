import { type AnyPoint, type GeoPoint, geoPoint, type LatLng, toLatLng } from './values'

export const METRES_PER_DEGREE = 111_320

/** How far the point that others see lies from the true one, on average. */
export const LISTING_BLUR_METRES = 300
/** Of where somebody is, offers help or wants to hear of listings. */
export const PERSON_BLUR_METRES = 500

/**
 * Whatever a person posts within this distance of a point that is shown already shares that point: several points
 * around one home would tell where it lies. Somewhat more than from the middle of a listing's cell to its corner.
 */
export const SHARED_POINT_METRES = 650

/** A square whose middle is `metres` away from the points in it, on average. */
export const cellSide = (metres: number) => metres / 0.3826

/** The middle of the point's cell in a grid. Unlike a random shift, many answers cannot be averaged. */
function middleOfCell({ latitude, longitude }: GeoPoint, metres: number): GeoPoint {
  const middle = (degrees: number, step: number, limit: number) =>
    Math.max(-limit, Math.min(limit, Number(((Math.floor(degrees / step) + 0.5) * step).toFixed(6))))
  const step = cellSide(metres) / METRES_PER_DEGREE
  const lat = middle(latitude, step, 90)
  return geoPoint({
    lat,
    lng: middle(longitude, step / Math.max(Math.cos((lat * Math.PI) / 180), 0.01), 180),
  })
}

/** A wider blur starts from that of listings: where the cells of both overlap would be nearer than either. */
export const blurred = (point: GeoPoint, metres: number): GeoPoint =>
  middleOfCell(middleOfCell(point, LISTING_BLUR_METRES), metres)

/**
 * How far a buyer has to go, as both sides are told it: between this place of the buyer and the listing's shown one.
 * Nothing is told to be nearer than such places are rough.
 */
export const placeOfBuyer = (point: AnyPoint): LatLng =>
  toLatLng(blurred(geoPoint(point), LISTING_BLUR_METRES))
export const wayOfBuyer = (metres: number) => Math.max(LISTING_BLUR_METRES, Math.round(metres / 100) * 100)
