import { createRequire } from 'node:module'
import sharp from 'sharp'
import { toHsl, turnHues } from './colors'

/** Every drawing of the emoji set stands in a square of this side. */
const SIDE = 32
const MEASURED_SIDE = 96

/** A drawing with the box that it really fills. */
export interface Figure {
  drawing: string
  left: number
  top: number
  width: number
  height: number
  /** The hue that prevails in it. */
  hue: number
}

// The set weighs megabytes, so only a start that draws loads it.
const emojiSet = (): { icons: Record<string, { body: string }> } =>
  createRequire(import.meta.url)('@iconify-json/fluent-emoji-flat/icons.json')

let icons: ReturnType<typeof emojiSet>['icons'] | undefined

export function emoji(name: string): string {
  icons ??= emojiSet().icons
  const icon = icons[name]
  if (!icon) throw new Error(`The emoji set has no "${name}"`)
  return icon.body
}

export const svg = (width: number, height: number, content: string, scale = 1) =>
  Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width * scale}" height="${height * scale}" viewBox="0 0 ${width} ${height}">${content}</svg>`,
  )

export async function figureOf(name: string, hueTurn = 0): Promise<Figure> {
  const drawing = hueTurn ? turnHues(emoji(name), hueTurn) : emoji(name)
  const scale = MEASURED_SIDE / SIDE
  const pixels = await sharp(svg(SIDE, SIDE, drawing, scale))
    .raw()
    .toBuffer()
  const columns: number[] = []
  const rows: number[] = []
  const sum = { red: 0, green: 0, blue: 0 }
  for (let index = 0; index < MEASURED_SIDE ** 2; index++) {
    if (pixels.readUInt8(index * 4 + 3) < 128) continue
    columns.push(index % MEASURED_SIDE)
    rows.push(Math.floor(index / MEASURED_SIDE))
    sum.red += pixels.readUInt8(index * 4)
    sum.green += pixels.readUInt8(index * 4 + 1)
    sum.blue += pixels.readUInt8(index * 4 + 2)
  }
  const left = Math.min(...columns) / scale
  const top = Math.min(...rows) / scale
  return {
    drawing,
    left,
    top,
    width: (Math.max(...columns) + 1) / scale - left,
    height: (Math.max(...rows) + 1) / scale - top,
    hue: toHsl(sum.red, sum.green, sum.blue).hue,
  }
}

/** A drawing of the set with its square centred on a point. */
export const prop = (name: string, x: number, y: number, size: number, opacity = 1) =>
  `<g opacity="${opacity}" transform="translate(${x - size / 2} ${y - size / 2}) scale(${size / SIDE})">${emoji(name)}</g>`

/** The figure with the middle of its foot on a point. */
export const standing = (figure: Figure, x: number, y: number, scale: number, mirrored = false) =>
  `<g transform="translate(${x} ${y}) scale(${mirrored ? -scale : scale} ${scale}) translate(${-figure.left - figure.width / 2} ${-figure.top - figure.height})">${figure.drawing}</g>`

/** The outline of a drawing filled with one colour. Far quicker to render than a filter. */
export const silhouette = (drawing: string, color: string) =>
  drawing.replace(/(fill|stroke)="(?!none)[^"]+"/g, `$1="${color}"`)
