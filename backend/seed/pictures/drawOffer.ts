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

const SIZES = {
  post: { width: 397, height: 344, cardWidth: 327, cardHeight: 294 },
  share: { width: 754, height: 396, cardWidth: 367, cardHeight: 360 },
}

const SCALE = 2
const RED = '#FF6765'
const PADDING = 16
const GAP = 12
const ROW_HEIGHT = 48
const TILE_HEIGHT = 72

interface Words {
  text: string
  left: number
  /** Of their middle. */
  y: number
  width: number
  size?: number
  isBold?: boolean
  ink?: string
}

/** In the app's own font, since a server may have none installed. */
async function typeset({ text, left, y, width, size = 14, isBold = false, ink = '#4A4A4A' }: Words) {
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
    },
  })
    .png()
    .toBuffer({ resolveWithObject: true })
  return { input: data, left: Math.round(left * SCALE), top: Math.round(y * SCALE - info.height / 2) }
}

const box = (x: number, y: number, width: number, height: number, fill: string, stroke: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="10" fill="${fill}" stroke="${stroke}" stroke-width="1.5"/>`

const tick = (x: number, y: number) =>
  `<circle cx="${x}" cy="${y}" r="10" fill="${RED}"/><path d="M${x - 4.5} ${y}l3 3 6-6" fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/>`

/** One of the two pictures of a mutual-aid post, as the app makes them from its form. */
export async function drawOffer({ name, street, helps }: Offer, kind: keyof typeof SIZES): Promise<Picture> {
  const { width, height, cardWidth, cardHeight } = SIZES[kind]
  const left = (width - cardWidth) / 2 + PADDING
  const inner = cardWidth - 2 * PADDING
  const shapes = [
    `<rect width="${width}" height="${height}" fill="#FFEFEE"/>`,
    box(left - PADDING, (height - cardHeight) / 2, cardWidth, cardHeight, '#fff', '#F3DEDD'),
  ]
  const words: Words[] = []

  const rows = [{ label: 'I live locally at:', value: street }]
  if (kind === 'share') rows.unshift({ label: 'My name is', value: name })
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
      box(x, tileTop, tileWidth, TILE_HEIGHT, isOn ? '#fff' : '#F6F6F7', isOn ? RED : '#E8E8EA'),
      `<circle cx="${x + 28}" cy="${y}" r="20" fill="${isOn ? '#FFE9E7' : '#E8E8EA'}"/>`,
      isOn ? figure + tick(x + tileWidth - 4, tileTop + 4) : silhouette(figure, '#B4B4B9'),
    )
    words.push({ text, left: x + 56, y, width: 78, isBold: isOn, ink: isOn ? '#222222' : '#6C6C70' })
  }

  const jpeg = await sharp(svg(width, height, shapes.join(''), SCALE))
    .composite(await Promise.all(words.map(typeset)))
    .jpeg({ quality: 88, chromaSubsampling: '4:4:4' })
    .toBuffer()
  return { jpeg, width: width * SCALE, height: height * SCALE }
}
