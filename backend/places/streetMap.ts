import sharp from 'sharp'
import type { LatLng } from '../../contract/values'
import { type Dice, diceFor } from '../dice'

export interface MapRequest {
  center: LatLng
  zoom: number
  width: number
  height: number
  format: 'jpeg' | 'png'
}

type Point = [x: number, y: number]

const LAND = '#f4f0e8'
const WATER = '#a9d8ee'
const PARK = '#c6e4b8'
const BLOCKS: [string, ...string[]] = ['#eae4d9', '#eae4d9', '#e6dfd3', '#eee8de', '#f1e3d6']

/** The town is drawn in a square from -REACH to REACH, of which a picture shows a part. */
const REACH = 760
const QUARTER = 304
const WIDEST_VIEW = 1024

const path = (points: readonly Point[]) =>
  `M${points.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}`

const stroke = (outline: string, color: string, width: number, more = '') =>
  `<path d="${outline}" fill="none" stroke="${color}" stroke-width="${width}" ${more}/>`

const range = (count: number) => Array.from({ length: count }, (_, index) => index)

/** A line that winds from one side of the town to the other. */
function winding(dice: Dice, offset: number, swing: number): Point[] {
  const [phase, length, slope] = [dice.between(0, 6), dice.between(130, 190), dice.between(-0.2, 0.2)]
  return range(153).map((step) => {
    const x = step * 10 - REACH
    return [x, offset + x * slope + swing * (Math.sin(x / length + phase) + 0.25 * Math.sin(x / 71 + phase))]
  })
}

/** One quarter between main roads: its own grid of streets around blocks, now and then a green. */
function quarter(dice: Dice, id: string, corners: Point[], [x, y]: Point): string {
  const [wide, deep] = [dice.between(44, 70), dice.between(26, 36)]
  const columns = Math.ceil((QUARTER * 1.9) / wide)
  const rows = Math.ceil((QUARTER * 1.9) / deep)
  let blocks = ''
  for (const column of range(columns)) {
    for (let row = 0; row < rows; ) {
      const span = dice.pick([1, 1, 1, 2, 2, 3])
      const fill = dice.chance(0.07) ? PARK : dice.pick(BLOCKS)
      blocks += `<rect x="${(column - columns / 2) * wide}" y="${(row - rows / 2) * deep}" width="${wide - 5}" height="${span * deep - 5}" rx="3" fill="${fill}"/>`
      row += span
    }
  }
  return `<clipPath id="${id}"><path d="${path(corners)}z"/></clipPath><g clip-path="url(#${id})"><g transform="translate(${x} ${y}) rotate(${dice.between(-35, 35) + dice.pick([0, 90])})">${blocks}</g></g>`
}

function park(dice: Dice, [x, y]: Point): string {
  const [wide, deep] = [dice.between(65, 100), dice.between(48, 70)]
  const trees = range(16).map(
    () =>
      `<circle cx="${dice.between(-0.85, 0.85) * wide}" cy="${dice.between(-0.8, 0.8) * deep}" r="${dice.between(3, 6)}" fill="#aed69f"/>`,
  )
  return `<g transform="translate(${x} ${y}) rotate(${dice.between(-30, 30)})">
    <rect x="${-wide}" y="${-deep}" width="${2 * wide}" height="${2 * deep}" rx="22" fill="${PARK}" stroke="#fff" stroke-width="5"/>
    ${trees.join('')}${stroke(`M${-wide} 10Q-20 ${-deep} 10 0T${wide} -10`, LAND, 2.5)}
    <ellipse cx="${-wide / 3}" cy="${deep / 2.6}" rx="${wide / 3.6}" ry="${deep / 4.5}" fill="${WATER}"/></g>`
}

function town(dice: Dice): string {
  const count = (2 * REACH) / QUARTER
  const crossings = range(count + 1).map((row) =>
    range(count + 1).map(
      (column): Point => [
        column * QUARTER - REACH + dice.between(-60, 60),
        row * QUARTER - REACH + dice.between(-60, 60),
      ],
    ),
  )
  const at = (row: number, column: number) => crossings[row]?.[column] ?? [0, 0]
  const middle = (row: number, column: number): Point => [
    (column + 0.5) * QUARTER - REACH,
    (row + 0.5) * QUARTER - REACH,
  ]
  const cells = range(count).flatMap((row) => range(count).map((column) => [row, column] as const))
  const quarters = cells.map(([row, column]) => {
    const corners = [at(row, column), at(row, column + 1), at(row + 1, column + 1), at(row + 1, column)]
    return quarter(dice, `q${row}${column}`, corners, middle(row, column))
  })
  const parks = dice
    .shuffled(cells)
    .slice(0, 8)
    .map(([row, column]) => park(dice, middle(row, column)))
  const lines = range(count + 1)
  const roads = (crossing: typeof at) => {
    const outline = lines.map((line) => path(lines.map((step) => crossing(line, step)))).join('')
    return stroke(outline, '#ddd5c7', 12) + stroke(outline, '#fff', 9)
  }
  const side = dice.pick([-1, 1])
  const river = path(winding(dice, side * dice.between(190, 260), 70))
  const railway = path(winding(dice, -side * 330, 14))
  const highways = [
    winding(dice, -side * 110, 22),
    winding(dice, dice.pick([-130, 130]), 26).map(([x, y]): Point => [y, x]),
  ]
    .map(path)
    .join('')
  return [
    ...quarters,
    ...parks,
    // Only the roads that lead across the river get bridges.
    roads(at),
    stroke(river, PARK, 78),
    stroke(river, WATER, 54),
    stroke(railway, '#c3bdb4', 4),
    stroke(railway, '#fff', 2, 'stroke-dasharray="10 10"'),
    roads((column, row) => at(row, column)),
    stroke(highways, '#eecb7f', 15),
    stroke(highways, '#fde6a6', 12),
  ].join('')
}

/** An imagined town, always the same one for a place. It sets a mood and shows nobody the way. */
export function drawStreetMap({ center, zoom, width, height, format }: MapRequest): Promise<Buffer> {
  const dice = diceFor(`map of ${center.lat} ${center.lng}`)
  const scale = (Math.max(width, height) / WIDEST_VIEW) * 1.5 ** Math.max(0, zoom - 14)
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <rect width="100%" height="100%" fill="#fffefb"/>
    <g transform="translate(${width / 2} ${height / 2}) scale(${scale}) rotate(${dice.between(-14, 14)})" stroke-linejoin="round">${town(dice)}</g></svg>`
  return sharp(Buffer.from(picture))
    .toFormat(format, format === 'jpeg' ? { quality: 85 } : {})
    .toBuffer()
}
