import sharp from 'sharp'
import { diceFor } from '../../dice'
import { GROUNDS, paletteOf } from './colors'
import { type Figure, figureOf, prop, standing, svg } from './figures'
import { cloud, type Scene, scenes, skyline, tree, wash } from './scenes'

export interface Picture {
  jpeg: Buffer
  width: number
  height: number
}

/** What a listing's pictures show. */
export interface Motif {
  emoji: string
  scene: Scene
  /** Degrees by which the drawing's colours are turned. */
  hueTurn?: number
}

const LISTING_WIDTH = 800

/** The views that follow a cover. */
const FURTHER_VIEWS: Record<Scene, Scene[]> = {
  room: ['closeUp', 'studio', 'room', 'flatLay'],
  studio: ['closeUp', 'room', 'flatLay', 'studio'],
  flatLay: ['closeUp', 'studio', 'flatLay', 'room'],
  park: ['closeUp', 'street', 'park', 'studio'],
  street: ['park', 'closeUp', 'street', 'studio'],
  closeUp: ['studio', 'room', 'flatLay', 'closeUp'],
}

async function render(content: string, height: number, pixelsWide: number): Promise<Picture> {
  const { data, info } = await sharp(svg(100, height, content, pixelsWide / 100))
    .jpeg({ quality: 88, chromaSubsampling: '4:4:4' })
    .toBuffer({ resolveWithObject: true })
  return { jpeg: data, width: info.width, height: info.height }
}

const hueDistance = (a: number, b: number) => Math.abs(((a - b + 540) % 360) - 180)

/** Two to five views of one thing, the cover first. */
function viewsOf(key: string, scene: Scene, figure: Figure) {
  const dice = diceFor(`pictures of ${key}`)
  // The ground must differ from the figure, and no sky may be green.
  const avoided = scene === 'park' || scene === 'street' ? [figure.hue, 130] : [figure.hue]
  const grounds = dice.shuffled(
    GROUNDS.filter(([hue]) => avoided.every((other) => hueDistance(hue, other) > 40)),
  )
  const views = [scene, ...FURTHER_VIEWS[scene].slice(0, dice.pick([1, 1, 1, 2, 2, 3, 4]))]
  // Covers of different heights keep the columns of a feed lively.
  const height = figure.width > figure.height * 1.2 ? dice.pick([90, 100]) : dice.pick([100, 110, 120])
  const drawings = views.map((view, index) => {
    const [hue, saturation] = grounds[Math.floor(index / 2)] ?? GROUNDS[0]
    const mirrored = views.indexOf(view) < index
    return scenes[view]({ height, palette: paletteOf(hue, saturation), figure, dice, mirrored })
  })
  return { height, drawings }
}

export async function drawListing(key: string, { emoji, scene, hueTurn }: Motif): Promise<Picture[]> {
  const { height, drawings } = viewsOf(key, scene, await figureOf(emoji, hueTurn))
  return Promise.all(drawings.map((drawing) => render(drawing, height, LISTING_WIDTH)))
}

/** The square in the middle of the cover at a moment from 0 to 1: the camera comes closer, and the thing rocks. */
export async function filmListing(key: string, { emoji, scene, hueTurn }: Motif) {
  const figure = await figureOf(emoji, hueTurn)
  const foot = `${figure.left + figure.width / 2} ${figure.top + figure.height}`
  return (moment: number) => {
    const swell = Math.sin(Math.PI * moment) ** 2
    const drawing = `<g transform="rotate(${6 * swell * Math.sin(6 * Math.PI * moment)} ${foot})">${figure.drawing}</g>`
    const { height, drawings } = viewsOf(key, scene, { ...figure, drawing })
    const zoom = (100 / Math.min(100, height)) * (1 + 0.12 * swell)
    const body = `<g transform="translate(50 50) scale(${zoom}) translate(-50 ${-height / 2})">${drawings[0]}</g>`
    return { width: 100, height: 100, body }
  }
}

const groundOf = (index: number) => {
  const [hue, saturation] = GROUNDS[index % GROUNDS.length] ?? GROUNDS[0]
  return paletteOf(hue, saturation)
}

/** Head and shoulders, placed for a round frame. */
export async function drawAvatar(emoji: string, ground: number): Promise<Picture> {
  const palette = groundOf(ground)
  const head = await figureOf(emoji)
  return render(
    wash('ground', 0, 100, palette.wall, palette.floor) +
      `<ellipse cx="50" cy="104" rx="33" ry="28" fill="${groundOf(ground + 4).deep}"/>` +
      standing(head, 50, 82, 66 / head.height),
    100,
    400,
  )
}

/** A row of houses with the person's favourite things in front of it. */
export function drawCover(things: readonly string[], ground: number): Promise<Picture> {
  const palette = groundOf(ground)
  const dice = diceFor(`cover of ${things.join()}`)
  const places = [15, 85, 30, 70]
  return render(
    wash('sky', 0, 56, palette.shape, '#fff8ec') +
      '<circle cx="80" cy="13" r="5" fill="#fff3c4"/>' +
      cloud(18, 11, 0.7) +
      cloud(58, 8, 0.45) +
      skyline(dice, 46, 24, palette.shape, 9) +
      [4, 41, 58, 96].map((x) => tree(x, 46, 0.7)).join('') +
      wash('ground', 45.5, 11, palette.floor, palette.shape) +
      things.map((name, index) => prop(name, places[index] ?? 50, 44, 14)).join(''),
    56,
    1200,
  )
}

/** One thing in the middle of a street, so that a wide band and a round frame both show it. */
export async function drawEmblem(emoji: string, ground: number): Promise<Picture> {
  const palette = groundOf(ground)
  const figure = await figureOf(emoji)
  return render(
    wash('sky', 0, 56, palette.shape, '#fff8ec') +
      cloud(16, 17, 0.6) +
      cloud(82, 15, 0.45) +
      skyline(diceFor(`emblem ${emoji}`), 39, 16, palette.shape, 9) +
      [9, 22, 78, 91].map((x) => tree(x, 39, 0.55)).join('') +
      wash('ground', 38.5, 18, palette.floor, palette.shape) +
      standing(figure, 50, 41, 26 / Math.max(figure.width, figure.height)),
    56,
    1000,
  )
}
