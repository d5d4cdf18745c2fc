import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { color } from '../store/vocabulary/colors'

/** A drawing: its size in points and the SVG inside a box of that size. */
export interface Picture {
  width: number
  height: number
  body: string
  /** The bodies that follow the first in an endless loop. Such a picture is imported as ".gif". */
  frames?: string[]
}

/** File name without ".png" → drawing. */
export type PictureTable = Record<string, Picture>

/** The side of a square, or width and height. */
type Size = number | [width: number, height: number]

const { resolve } = createRequire(join(process.cwd(), 'package.json'))
const readPackageFile = (path: string) => readFileSync(resolve(path), 'utf8')

const emojis: Record<string, { body: string } | undefined> = JSON.parse(
  readPackageFile('@iconify-json/fluent-emoji-flat/icons.json'),
).icons

/** Own SVG, in points. */
export function svg(size: Size, body: string): Picture {
  const [width, height] = typeof size === 'number' ? [size, size] : size
  return { width, height, body }
}

/** A picture as a piece of another one: centred on x and y, turned by degrees. */
export function at(x: number, y: number, { width, height, body }: Picture, turn = 0): string {
  return `<g transform="translate(${x} ${y}) rotate(${turn}) translate(${-width / 2} ${-height / 2})">${body}</g>`
}

/** Pictures on top of each other, centred on the first. */
export function stack(ground: Picture, ...layers: Picture[]): Picture {
  const above = layers.map((layer) => at(ground.width / 2, ground.height / 2, layer))
  return { ...ground, body: ground.body + above.join('') }
}

/** A drawing made on a square grid, scaled to the largest square that fits and centred. */
export function fitted(size: Size, grid: number, body: string): Picture {
  const box = svg(size, '')
  const side = Math.min(box.width, box.height)
  return stack(box, svg(side, `<g transform="scale(${side / grid})">${body}</g>`))
}

/** Sets a white drawing off from a light ground. */
export const shaded = ({ body, ...box }: Picture): Picture => ({
  ...box,
  body:
    '<filter id="shade"><feDropShadow dx="0" dy="0.5" stdDeviation="0.8" flood-opacity="0.5"/></filter>' +
    `<g filter="url(#shade)">${body}</g>`,
})

export function disc(side: number, fill: string): Picture {
  return svg(side, `<circle cx="${side / 2}" cy="${side / 2}" r="${side / 2}" fill="${fill}"/>`)
}

export function panel(size: Size, fill: string, corner = 0): Picture {
  const { width, height } = svg(size, '')
  return svg(size, `<rect width="${width}" height="${height}" rx="${corner}" fill="${fill}"/>`)
}

export interface Pen {
  color?: string
  /** The width of the line, on the icons' grid of 24. */
  stroke?: number
  fill?: string
}

/** Own lines on the icons' grid of 24, drawn with the icons' pen. */
export function lines(shapes: string, size: Size, pen: Pen = {}): Picture {
  const { color: ink = color.text, stroke = 2, fill = 'none' } = pen
  const look = `color="${ink}" fill="${fill}" stroke="${ink}" stroke-width="${stroke}"`
  return fitted(size, 24, `<g ${look} stroke-linecap="round" stroke-linejoin="round">${shapes}</g>`)
}

/** An icon of lucide (lucide.dev/icons), optionally on a disc of the given colour. */
export function icon(name: string, size: Size, pen: Pen & { disc?: string } = {}): Picture {
  const file = readPackageFile(`lucide-static/icons/${name}.svg`)
  const shapes = file.replace(/^.*?<svg[^>]*>|<\/svg>\s*$/gs, '').replace(/>\s+/g, '>')
  if (!pen.disc) return lines(shapes, size, pen)
  const box = svg(size, '')
  const side = Math.min(box.width, box.height)
  return stack(box, disc(side, pen.disc), lines(shapes, side * 0.6, pen))
}

/** Soft grounds for emojis and illustrations. */
export const soft = {
  rose: '#FFE9E7',
  peach: '#FFEBD9',
  sand: '#FFF4D1',
  mint: '#E0F5E6',
  sky: '#E0F0FC',
  lilac: '#EEE8FB',
  stone: '#EFEFF2',
} as const

/** An emoji of the set "Fluent Emoji Flat", optionally on a disc of the given colour. */
export function emoji(name: string, size: Size, ground?: string): Picture {
  const body = emojis[name]?.body
  if (!body) throw new Error(`There is no emoji named "${name}".`)
  if (!ground) return fitted(size, 32, body)
  const box = svg(size, '')
  const side = Math.min(box.width, box.height)
  return stack(box, disc(side, ground), fitted(side * 0.6, 32, body))
}

/** The picture of an empty page or a dialog: an emoji on a soft disc, with a few specks around it. */
export function illustration(name: string, size: Size = 136, ground: string = soft.rose): Picture {
  const specks = [
    at(9, 24, disc(7, ground)),
    at(18, 12, disc(3.5, color.brand)),
    at(92, 72, disc(8, ground)),
    at(84, 87, disc(3.5, '#FFC53D')),
  ]
  return fitted(size, 100, at(50, 50, emoji(name, 80, ground)) + specks.join(''))
}

/** A square tile that repeats without a seam: the motifs are strewn over it in staggered rows. */
export function pattern(side: number, motifs: Picture[], ground = 'none'): Picture {
  const perRow = 4
  const step = side / perRow
  const pieces = Array.from({ length: perRow * perRow }, (_, index) => {
    const row = Math.floor(index / perRow)
    const motif = motifs[(index + row) % motifs.length]
    const x = ((index % perRow) + (row % 2 ? 0.75 : 0.25)) * step
    const y = (row + 0.35 + ((index * 7) % 4) / 10) * step
    return motif ? at(x, y, motif, ((index * 47) % 90) - 45) : ''
  })
  return svg(side, panel(side, ground).body + pieces.join(''))
}
