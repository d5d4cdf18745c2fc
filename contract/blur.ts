import { type AnyPoint, type GeoPoint, geoPoint, type LatLng, toLatLng } from './values'

export const METRES_PER_DEGREE = 111_320

/** How far the point that others see lies from the true one, on average. */
export const LISTING_BLUR_METRES = 300
/** The same for the place where a person is, offers help or wants to hear of listings. */
export const PERSON_BLUR_METRES = 500

/**
 * A listing within this distance of a point that is already shown for its seller gets that point too: several points
 * around one home would tell where it lies. Somewhat more than from the middle of a listing's cell to its corner.
 */
export const SHARED_POINT_METRES = 650

/** A square whose middle is `metres` away from the points in it, on average. */
export const cellSide = (metres: number) => metres / 0.3826

/** The middle of the point's cell in a grid. A random shift instead could be averaged out over many answers. */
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

/**
 * Blurs a point. A wider blur starts from the point that is shown for a listing there. If it started from the true
 * point, that could be narrowed down to where the two cells overlap.
 */
export const blurred = (point: GeoPoint, metres: number): GeoPoint =>
  middleOfCell(middleOfCell(point, LISTING_BLUR_METRES), metres)

/**
 * The blurred place of a buyer. Both sides are told how far it lies from the listing's shown place, but never less than
 * the blur.
 */
export const placeOfBuyer = (point: AnyPoint): LatLng =>
  toLatLng(blurred(geoPoint(point), LISTING_BLUR_METRES))
export const wayOfBuyer = (metres: number) => Math.max(LISTING_BLUR_METRES, Math.round(metres / 100) * 100)
