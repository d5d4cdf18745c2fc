import sharp from 'sharp'
import { BadAnswer } from '../log'
import { html } from '../pages/html'
import type { Settings } from '../settings'
import type { MapRequest } from './streetMap'

type Tiles = NonNullable<Settings['mapTiles']>

const TILE_SIZE = 256
const MOST_ZOOM = 19
const CREDIT_HEIGHT = 16

/** The numbers of the tiles that a side of the picture lies on. */
function tilesUnder(start: number, length: number) {
  const first = Math.floor(start / TILE_SIZE)
  const count = Math.floor((start + length - 1) / TILE_SIZE) - first + 1
  return Array.from({ length: count }, (_, index) => first + index)
}

/** The picture's upper left corner on the square map of the world, in pixels. */
function cornerOf({ center, width, height, zoom: wanted }: MapRequest) {
  const zoom = Math.min(wanted, MOST_ZOOM)
  const worldSize = TILE_SIZE * 2 ** zoom
  const north = Math.asinh(Math.tan((center.lat * Math.PI) / 180)) / Math.PI
  return {
    zoom,
    left: Math.round((0.5 + center.lng / 360) * worldSize - width / 2),
    top: Math.round((0.5 - north / 2) * worldSize - height / 2),
  }
}

/** Where a tile lies, counted in tiles, and what it shows. */
type Tile = { column: number; row: number; input: Buffer }

/** All tiles under a picture. Fails when one of them does not arrive before the signal. */
export async function fetchTiles({ url }: Tiles, request: MapRequest, signal: AbortSignal): Promise<Tile[]> {
  const { zoom, left, top } = cornerOf(request)

  async function fetchTile(column: number, row: number): Promise<Tile> {
    const around = 2 ** zoom
    // The world goes on beyond the date line.
    const parts = { s: 'a', z: zoom, x: (column + around) % around, y: row }
    const address = url.replace(/\{([szxy])\}/g, (_, name: keyof typeof parts) => String(parts[name]))
    const response = await fetch(address, { signal, headers: { 'User-Agent': 'Tolvane' } })
    if (!response.ok) throw new BadAnswer('MAP_TILE_URL', response.status)
    return { column, row, input: Buffer.from(await response.arrayBuffer()) }
  }

  const columns = tilesUnder(left, request.width)
  const rows = tilesUnder(top, request.height)
  return Promise.all(columns.flatMap((column) => rows.map((row) => fetchTile(column, row))))
}

export async function drawTileMap({ credit }: Tiles, tiles: Tile[], request: MapRequest): Promise<Buffer> {
  const { width, height, format } = request
  const { left, top } = cornerOf(request)
  const [firstColumn = 0, ...moreColumns] = tilesUnder(left, width)
  const [firstRow = 0, ...moreRows] = tilesUnder(top, height)
  const ground = {
    width: (moreColumns.length + 1) * TILE_SIZE,
    height: (moreRows.length + 1) * TILE_SIZE,
    channels: 3,
    background: 'white',
  } as const
  const { data, info } = await sharp({ create: ground })
    .composite(
      tiles.map(({ column, row, input }) => ({
        input,
        left: (column - firstColumn) * TILE_SIZE,
        top: (row - firstRow) * TILE_SIZE,
      })),
    )
    .raw()
    .toBuffer({ resolveWithObject: true })
  const label = html`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${CREDIT_HEIGHT}">
    <text x="${width - 4}" y="12" text-anchor="end" font-family="sans-serif" font-size="10" fill="#333"
      stroke="#fff" stroke-width="3" paint-order="stroke">${credit}</text></svg>`
  return sharp(data, { raw: info })
    .extract({ left: left - firstColumn * TILE_SIZE, top: top - firstRow * TILE_SIZE, width, height })
    .composite(height < CREDIT_HEIGHT ? [] : [{ input: Buffer.from(label.markup), gravity: 'south' }])
    .toFormat(format, format === 'jpeg' ? { quality: 85 } : {})
    .toBuffer()
}
