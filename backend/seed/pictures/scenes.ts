import type { Dice } from '../../dice'
import type { Palette } from './colors'
import { type Figure, prop, silhouette, standing } from './figures'

/** Scenes are 100 wide. */
export interface Stage {
  height: number
  palette: Palette
  figure: Figure
  dice: Dice
  /** Seen from the other side. */
  mirrored: boolean
}

const times = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join('')

const band = (top: number, height: number, fill: string, opacity = 1) =>
  `<rect y="${top}" width="100" height="${height}" fill="${fill}" opacity="${opacity}"/>`

export const wash = (id: string, top: number, height: number, from: string, to: string) =>
  `<linearGradient id="${id}" x2="0" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>${band(top, height, `url(#${id})`)}`

const blur = (id: string, color: string, opacity: number, x: number, y: number, rx: number, ry: number) =>
  `<radialGradient id="${id}"><stop offset=".35" stop-color="${color}" stop-opacity="${opacity}"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient><ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="url(#${id})"/>`

const sparkle = (x: number, y: number, size: number) =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M0-1Q.15-.15 1 0Q.15.15 0 1Q-.15.15-1 0Q-.15-.15 0-1" fill="#fff"/>`

export const cloud = (x: number, y: number, size: number) =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M-8 3a3 3 0 0 1 0-6a4.5 4.5 0 0 1 8.5-2a3.5 3.5 0 0 1 5.5 2.5a2.75 2.75 0 0 1 0 5.5z" fill="#fff" opacity=".9"/>`

export const tree = (x: number, y: number, size: number, leaves = '#8cc79a') =>
  `<g transform="translate(${x} ${y}) scale(${size})"><ellipse cy="-11" rx="5.5" ry="7" fill="${leaves}"/><path d="M0 0v-11M0-6l2.5-2.5" stroke="#6c9a78" stroke-width=".8" stroke-linecap="round"/></g>`

/** Roofs with windows along a line. */
export const skyline = (dice: Dice, foot: number, tallest: number, fill: string, width = 14) =>
  times(Math.ceil(100 / width) + 1, (index) => {
    const height = dice.between(tallest / 2, tallest)
    const unit = width / 14
    const gable = dice.chance(0.5) ? `l${6.5 * unit} ${-5 * unit}l${6.5 * unit} ${5 * unit}` : `h${13 * unit}`
    const left = (index - 0.4) * width
    const windows = times(
      2 * Math.floor((height / unit - 3) / 6),
      (pane) =>
        `<rect x="${left + (2.7 + (pane % 2) * 5) * unit}" y="${foot - height + (2.5 + Math.floor(pane / 2) * 6) * unit}" width="${2.6 * unit}" height="${3.4 * unit}" rx="${0.5 * unit}" fill="#fff" opacity=".55"/>`,
    )
    return `<path d="M${left} ${foot}v${-height}${gable}v${height}z" fill="${fill}"/>${windows}`
  })

const flipped = ({ mirrored }: Stage, content: string) =>
  mirrored ? `<g transform="matrix(-1 0 0 1 100 0)">${content}</g>` : content

/** The figure as large as the room allows, on its own shadow. */
function subject({ figure, palette, mirrored }: Stage, foot: number, room: number, width = 68) {
  const scale = Math.min(width / figure.width, room / figure.height)
  const reach = Math.max(figure.width * scale * 0.62, 20)
  return blur('shadow', palette.deep, 0.42, 50, foot, reach, 4) + standing(figure, 50, foot, scale, mirrored)
}

function room(stage: Stage) {
  const { height, palette, dice } = stage
  const floor = height * 0.74
  const boards = times(9, (index) => `M${index * 14 - 6} ${floor}L${index * 24 - 46} ${height}`)
  const sunlight = times(
    4,
    (pane) =>
      `<rect x="${7 + (pane % 2) * 14}" y="${3 + Math.floor(pane / 2) * 19}" width="12.5" height="17.5" rx="1" transform="skewY(12)" fill="#fff" opacity=".42"/>`,
  )
  const stripes = times(10, (index) => `M${index * 10 + 5} 0V${floor}`)
  const decoration = dice.pick([
    prop('framed-picture', 85, 15, 16, 0.85),
    `<path d="M84 0v10" stroke="${palette.deep}" stroke-width=".5"/><circle cx="84" cy="17" r="2.4" fill="#fff8d6"/><path d="M76 17a8 8 0 0 1 16 0z" fill="${palette.floor}"/>`,
    `${prop('potted-plant', 86, 14.5, 14, 0.9)}<rect x="76" y="20.5" width="24" height="1.6" rx=".8" fill="#fff"/>`,
  ])
  return (
    wash('wall', 0, floor, palette.wall, palette.shape) +
    (dice.chance(0.4) ? `<path d="${stripes}" stroke="#fff" stroke-width="5" opacity=".16"/>` : '') +
    flipped(stage, sunlight + decoration) +
    wash('floor', floor, height - floor, '#e6c6a2', '#f3dcbf') +
    `<path d="${boards}" stroke="#c9a277" stroke-width=".3" opacity=".55"/>` +
    band(floor - 3, 3, '#fffaf4') +
    `<ellipse cx="50" cy="${height * 0.865}" rx="43" ry="${height * 0.075}" fill="${palette.glow}"/>` +
    subject(stage, height * 0.87, height * 0.66)
  )
}

function studio(stage: Stage) {
  const { height, palette, dice } = stage
  const top = height * 0.79
  const backdrop = dice.pick([
    `<path d="M17 ${top}V${height * 0.08 + 33}a33 33 0 0 1 66 0V${top}z" fill="${palette.glow}" opacity=".85"/>`,
    `<circle cx="50" cy="${height * 0.46}" r="37" fill="${palette.glow}" opacity=".85"/>`,
    `<circle cx="62" cy="${height * 0.42}" r="33" fill="${palette.glow}" opacity=".85"/><circle cx="22" cy="${height * 0.62}" r="19" fill="#fff" opacity=".35"/>`,
  ])
  const podium = (y: number, fill: string) => `<ellipse cx="50" cy="${y}" rx="36" ry="6.5" fill="${fill}"/>`
  return (
    wash('wall', 0, height, palette.wall, palette.shape) +
    flipped(
      stage,
      backdrop +
        sparkle(87, height * 0.16, 4) +
        sparkle(92, height * 0.25, 2) +
        sparkle(10, height * 0.33, 2.6),
    ) +
    wash('floor', top - 4, height, palette.floor, palette.wall) +
    blur('under', palette.deep, 0.3, 52, top + 10, 47, 9) +
    podium(top + 7, palette.wall) +
    `<rect x="14" y="${top}" width="72" height="7" fill="${palette.wall}"/>` +
    podium(top, '#fffdfb') +
    subject(stage, top + 1, height * 0.6, 60)
  )
}

const sky = ({ height, palette, dice }: Stage) =>
  wash('sky', 0, height * 0.8, palette.shape, '#fff8ec') +
  blur('halo', '#fff', 0.7, 82, 17, 18, 18) +
  '<circle cx="82" cy="17" r="7" fill="#fff3c4"/>' +
  cloud(dice.between(14, 24), dice.between(12, 20), 1.1) +
  cloud(dice.between(50, 62), dice.between(7, 11), 0.6)

function park(stage: Stage) {
  const { height, dice } = stage
  const horizon = height * 0.66
  const hill = (y: number, swell: number, fill: string) =>
    `<path d="M0 ${y}q25 ${-swell} 52 0t48 ${-swell / 3}V${height}H0z" fill="${fill}"/>`
  const daisies = times(9, (index) => {
    const at = `cx="${index * 11 + dice.between(2, 9)}" cy="${height - dice.between(2, 9)}"`
    return `<circle ${at} r="1" fill="#fff"/><circle ${at} r=".4" fill="#f7c948"/>`
  })
  return (
    flipped(
      stage,
      sky(stage) +
        hill(horizon - 3, 14, '#d3ebcf') +
        tree(9, horizon + 4, 1.5) +
        tree(92, horizon + 4, 1.1, '#a5d4a7') +
        hill(horizon + 4, -7, '#bde0b0') +
        hill(horizon + 14, 6, '#a8d69e'),
    ) +
    daisies +
    subject({ ...stage, palette: { ...stage.palette, deep: '#35683f' } }, height * 0.86, height * 0.64)
  )
}

function street(stage: Stage) {
  const { height, palette, dice } = stage
  const kerb = height * 0.72
  return (
    flipped(
      stage,
      sky(stage) +
        skyline(dice, kerb, height * 0.42, palette.shape) +
        tree(7, kerb, 1.4) +
        tree(94, kerb, 1.1),
    ) +
    wash('road', kerb, height - kerb, '#c9c8d4', '#dddce5') +
    band(kerb - 0.5, 4, '#f7f1e8') +
    `<path d="M-4 ${height * 0.945}H100" stroke="#fff" stroke-width="1.2" stroke-dasharray="13 8"/>` +
    subject({ ...stage, palette: { ...palette, deep: '#3c3a52' } }, height * 0.86, height * 0.62, 76)
  )
}

/** The figure seen from above, lifted off its ground by a shadow of its own shape. */
function lying(
  { figure, height, palette, mirrored }: Stage,
  size: number,
  tilt: number,
  x = 50,
  y = height / 2,
) {
  const scale = size / Math.max(figure.width, figure.height)
  const drawing = standing(figure, 0, (figure.height * scale) / 2, scale, mirrored)
  const at = (offset: number) => `transform="translate(${x + offset * 0.7} ${y + offset}) rotate(${tilt})"`
  return `<g ${at(size / 34)} opacity=".2">${silhouette(drawing, palette.deep)}</g><g ${at(0)}>${drawing}</g>`
}

function flatLay(stage: Stage) {
  const { height, palette, dice } = stage
  const lines = times(14, (index) => `M${index * 10} 0V${height}M0 ${index * 10}H100`)
  const cloth = dice.pick([
    `<path d="${times(14, (index) => `M${index * 12.5 + 6} 0V${height}`)}" stroke="#fff" stroke-width="6.25" opacity=".25"/><path d="${times(14, (index) => `M0 ${index * 12.5 + 6}H100`)}" stroke="#fff" stroke-width="6.25" opacity=".25"/>`,
    `<path d="${lines}" stroke="#fff" stroke-width=".4" opacity=".55"/>`,
    `<path d="${times(16, (row) => `M${(row % 2) * 4.5} ${row * 9}H110`)}" stroke="#fff" stroke-width="1.8" stroke-linecap="round" stroke-dasharray="0 9" opacity=".6"/>`,
  ])
  const side = Math.min(100, height)
  const mat = (offset: number, fill: string, opacity: number) =>
    `<rect x="${-side * 0.39}" y="${-height * 0.39}" width="${side * 0.78}" height="${height * 0.78}" rx="4" fill="${fill}" opacity="${opacity}" transform="translate(${50 + offset} ${height / 2 + offset}) rotate(${stage.mirrored ? -4 : 4})"/>`
  return (
    wash('cloth', 0, height, palette.shape, palette.floor) +
    cloth +
    mat(1.2, palette.deep, 0.14) +
    mat(0, palette.glow, 1) +
    lying(stage, side * 0.64, dice.between(-8, -2)) +
    prop(dice.pick(['herb', 'blossom', 'cherry-blossom']), 89, height - 11, 19)
  )
}

function closeUp(stage: Stage) {
  const { height, palette } = stage
  return (
    wash('ground', 0, height, palette.glow, palette.shape) +
    blur('light', '#fff', 0.6, 25, 20, 50, 50) +
    lying(stage, 112, -9, 58, height * 0.58)
  )
}

export const scenes = { room, studio, park, street, flatLay, closeUp }
export type Scene = keyof typeof scenes
