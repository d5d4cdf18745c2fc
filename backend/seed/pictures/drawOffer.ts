import { createRequire } from 'node:module'
import sharp from 'sharp'
import type { Picture } from './drawPictures'
import { prop, silhouette, svg } from './figures'

const KINDS_OF_HELP = [
  { key: 'shopping', text: 'Picking up shopping', emoji: 'shopping-bags' },
  { key: 'mail', text: 'Posting mail', emoji: 'postbox' },
  { key: 'chat', text: 'A friendly chat', emoji: 'hot-beverage' },
  { key: 'supplies', text: 'Urgent supplies', emoji: 'pill' },
] as const

export interface Offer {
  name: string
  street: string
  helps: (typeof KINDS_OF_HELP)[number]['key'][]
}

const SIZES = { post: { width: 397, height: 344 }, share: { width: 754, height: 396 } }
const CARD = { width: 367, height: 360 }

const SCALE = 2
const RED = '#FF6765'
const PADDING = 16
const GAP = 12
const ROW_HEIGHT = 48
const TILE_HEIGHT = 72
const BIG_TILE = 160
const BIG_GAP = 8

interface Words {
  text: string
  left: number
  /** Each line stands in the middle of the width. */
  isCentred?: boolean
  /** Where the middle of the lines lies. */
  y: number
  width: number
  size?: number
  isBold?: boolean
  ink?: string
}

/** Sets a text in the app's own font, since a server may have none installed. */
async function typeset({
  text,
  left,
  isCentred,
  y,
  width,
  size = 14,
  isBold = false,
  ink = '#4A4A4A',
}: Words) {
  const face = isBold ? '700Bold' : '400Regular'
  const { data, info } = await sharp({
    text: {
      text: `<span foreground="${ink}">${text}</span>`,
      font: `Arimo ${isBold ? 'Bold' : ''} ${size}`,
      fontfile: createRequire(import.meta.url).resolve(`@expo-google-fonts/arimo/${face}/Arimo_${face}.ttf`),
      width: Math.round(width * SCALE),
      dpi: 72 * SCALE,
      spacing: 4,
      rgba: true,
      align: isCentred ? 'centre' : 'left',
    },
  })
    .png()
    .toBuffer({ resolveWithObject: true })
  const aside = isCentred ? (width * SCALE - info.width) / 2 : 0
  return { input: data, left: Math.round(left * SCALE + aside), top: Math.round(y * SCALE - info.height / 2) }
}

const box = (x: number, y: number, width: number, height: number, isOn: boolean, weight = 1) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${10 * weight}" fill="${isOn ? '#fff' : '#F6F6F7'}" stroke="${isOn ? RED : '#E8E8EA'}" stroke-width="${1.5 * weight}"/>`

const tick = (x: number, y: number) =>
  `<circle cx="${x}" cy="${y}" r="10" fill="${RED}"/><path d="M${x - 4.5} ${y}l3 3 6-6" fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/>`

interface Drawing {
  shapes: string[]
  words: Words[]
}

/** The kinds of help alone, large enough for a cell of the feed. */
function drawTiles({ helps }: Offer): Drawing {
  const { width, height } = SIZES.post
  const step = BIG_TILE + BIG_GAP
  const tiles = KINDS_OF_HELP.map(({ key, text, emoji }, index) => {
    const isOn = helps.includes(key)
    const x = (width + BIG_GAP) / 2 - step + (index % 2) * step
    const y = (height + BIG_GAP) / 2 - step + Math.floor(index / 2) * step
    const figure = prop(emoji, x + BIG_TILE / 2, y + 46, 44)
    const ink = isOn ? '#222222' : '#6C6C70'
    return {
      shape: `${box(x, y, BIG_TILE, BIG_TILE, isOn, 2)}${isOn ? figure : silhouette(figure, '#B4B4B9')}`,
      words: {
        text,
        left: x + 4,
        isCentred: true,
        y: y + 112,
        width: BIG_TILE - 8,
        size: 26,
        isBold: true,
        ink,
      },
    }
  })
  return { shapes: tiles.map(({ shape }) => shape), words: tiles.map(({ words }) => words) }
}

function drawForm({ name, street, helps }: Offer): Drawing {
  const { width, height } = SIZES.share
  const left = (width - CARD.width) / 2 + PADDING
  const inner = CARD.width - 2 * PADDING
  const shapes = [
    `<rect x="${left - PADDING}" y="${(height - CARD.height) / 2}" width="${CARD.width}" height="${CARD.height}" rx="10" fill="#fff" stroke="#F3DEDD" stroke-width="1.5"/>`,
  ]
  const words: Words[] = []

  const rows = [
    { label: 'My name is', value: name },
    { label: 'I live locally at:', value: street },
  ]
  let top = (height - rows.length * ROW_HEIGHT - 64 - 2 * TILE_HEIGHT - GAP) / 2 - 4
  for (const { label, value } of rows) {
    const y = top + ROW_HEIGHT / 2
    words.push(
      { text: label, left, y, width: inner },
      { text: value, left: left + 112, y, width: inner - 112, size: 17, isBold: true, ink: '#222222' },
    )
    top += ROW_HEIGHT
    shapes.push(`<path d="M${left} ${top}h${inner}" stroke="#E8E8EA"/>`)
  }
  const text = "Just message me, I'll do my best to help you (for free!):"
  words.push({ text, left, y: top + 32, width: inner })
  top += 64

  const tileWidth = (inner - GAP) / 2
  for (const [index, { key, text, emoji }] of KINDS_OF_HELP.entries()) {
    const isOn = helps.includes(key)
    const x = left + (index % 2) * (tileWidth + GAP)
    const tileTop = top + Math.floor(index / 2) * (TILE_HEIGHT + GAP)
    const y = tileTop + TILE_HEIGHT / 2
    const figure = prop(emoji, x + 28, y, 26)
    shapes.push(
      box(x, tileTop, tileWidth, TILE_HEIGHT, isOn),
      `<circle cx="${x + 28}" cy="${y}" r="20" fill="${isOn ? '#FFE9E7' : '#E8E8EA'}"/>`,
      isOn ? figure + tick(x + tileWidth - 4, tileTop + 4) : silhouette(figure, '#B4B4B9'),
    )
    words.push({ text, left: x + 56, y, width: 78, isBold: isOn, ink: isOn ? '#222222' : '#6C6C70' })
  }

  return { shapes, words }
}

/** One of the two pictures of a mutual-aid post, as the app makes them from its form. */
export async function drawOffer(offer: Offer, kind: keyof typeof SIZES): Promise<Picture> {
  const { width, height } = SIZES[kind]
  const { shapes, words } = kind === 'post' ? drawTiles(offer) : drawForm(offer)
  const ground = `<rect width="${width}" height="${height}" fill="#FFEFEE"/>`
  const jpeg = await sharp(svg(width, height, ground + shapes.join(''), SCALE))
    .composite(await Promise.all(words.map(typeset)))
    .jpeg({ quality: 88, chromaSubsampling: '4:4:4' })
    .toBuffer()
  return { jpeg, width: width * SCALE, height: height * SCALE }
}
