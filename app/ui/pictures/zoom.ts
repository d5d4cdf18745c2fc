export interface Point {
  x: number
  y: number
}

export interface Size {
  width: number
  height: number
}

/** The picture is enlarged about its box's centre and then shifted. All points count from that centre. */
export interface Zoom extends Point {
  scale: number
}

export const UNZOOMED: Zoom = { scale: 1, x: 0, y: 0 }
const LARGEST_SCALE = 5

const between = (least: number, value: number, most: number) => Math.min(Math.max(least, value), most)

/** Enlarges by `factor`, so that the spot that was under `from` ends up under `to`. */
export function moveZoom(zoom: Zoom, from: Point, to: Point, factor: number): Zoom {
  const scale = between(1, zoom.scale * factor, LARGEST_SCALE)
  const growth = scale / zoom.scale
  return { scale, x: to.x - (from.x - zoom.x) * growth, y: to.y - (from.y - zoom.y) * growth }
}

/** No edge of the picture is pulled into the box; along a side that it doesn't fill, it stays centred. */
export function keepInBox({ scale, x, y }: Zoom, box: Size, picture: Size = box): Zoom {
  const drawnScale = scale * Math.min(box.width / picture.width, box.height / picture.height)
  const limit = (shift: number, side: keyof Size) => {
    const overhang = (picture[side] * drawnScale - box[side]) / 2
    return overhang > 0 ? between(-overhang, shift, overhang) : 0
  }
  return { scale, x: limit(x, 'width'), y: limit(y, 'height') }
}
