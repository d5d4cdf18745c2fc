export interface Coordinate {
  latitude: number
  longitude: number
}

/** A centre, and the degrees that can be seen around it from edge to edge. */
export interface Region extends Coordinate {
  latitudeDelta: number
  longitudeDelta: number
}

export interface Size {
  width: number
  height: number
}

/** What a map looks at: its centre, and how many points the whole world is wide. */
export interface Camera extends Coordinate {
  worldSize: number
}

export const TILE_SIZE = 256
export const ZOOM_LEVELS = { least: 1, most: 19 }

const RADIAN = Math.PI / 180
const EQUATOR_METRES = 40_075_017
/** Where the square world of the tiles ends. */
const LAST_LATITUDE = 85

const between = (least: number, value: number, most: number) => Math.min(Math.max(least, value), most)

/** How far north of the equator a latitude lies, in widths of the world, and back. */
const northOf = (latitude: number) =>
  Math.asinh(Math.tan(between(-LAST_LATITUDE, latitude, LAST_LATITUDE) * RADIAN)) / (2 * Math.PI)
const latitudeAt = (north: number) => Math.atan(Math.sinh(north * 2 * Math.PI)) / RADIAN

const wrapped = (longitude: number) => longitude - 360 * Math.round(longitude / 360)

const withinZoomLevels = (worldSize: number) =>
  between(TILE_SIZE * 2 ** ZOOM_LEVELS.least, worldSize, TILE_SIZE * 2 ** ZOOM_LEVELS.most)

/** The closest look that still shows all of the region. */
export function cameraOn(region: Region, { width, height }: Size): Camera {
  const { latitude, longitude, latitudeDelta, longitudeDelta } = region
  const high = northOf(latitude + latitudeDelta / 2) - northOf(latitude - latitudeDelta / 2)
  const worldSize = withinZoomLevels(Math.min((width * 360) / longitudeDelta, height / high))
  return { latitude, longitude, worldSize }
}

export function regionOf({ latitude, longitude, worldSize }: Camera, { width, height }: Size): Region {
  const [north, reach] = [northOf(latitude), height / worldSize / 2]
  return {
    latitude,
    longitude: wrapped(longitude),
    latitudeDelta: latitudeAt(north + reach) - latitudeAt(north - reach),
    longitudeDelta: (width * 360) / worldSize,
  }
}

/** In points from the middle of the map, to the right and down. */
export const offsetOf = (place: Coordinate, camera: Camera) => ({
  x: (wrapped(place.longitude - camera.longitude) / 360) * camera.worldSize,
  y: (northOf(camera.latitude) - northOf(place.latitude)) * camera.worldSize,
})

export const pointsPerMetre = ({ latitude }: Coordinate, { worldSize }: Camera) =>
  worldSize / (EQUATOR_METRES * Math.cos(latitude * RADIAN))

/** The camera after the ground was dragged by so many points and enlarged by `scale`. */
export const dragged = (camera: Camera, x: number, y: number, scale = 1): Camera => ({
  latitude: between(
    -LAST_LATITUDE,
    latitudeAt(northOf(camera.latitude) + y / camera.worldSize),
    LAST_LATITUDE,
  ),
  longitude: camera.longitude - (x / camera.worldSize) * 360,
  worldSize: withinZoomLevels(camera.worldSize * scale),
})

/** Whether no eye could tell the place from the middle. A map rests on whole points, so it is seldom exact. */
export function isCentredOn(place: Coordinate, camera: Camera): boolean {
  const { x, y } = offsetOf(place, camera)
  return Math.hypot(x, y) < 1
}

/** Whether no eye could tell the two apart. */
export const isSameView = (one: Camera, other: Camera) =>
  isCentredOn(one, other) && Math.abs(one.worldSize / other.worldSize - 1) < 0.005
