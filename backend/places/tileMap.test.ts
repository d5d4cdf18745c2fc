import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import sharp from 'sharp'
import { afterAll, expect, test } from 'vitest'
import { drawTileMap, fetchTiles } from './tileMap'

// Each tile has a colour of its own: red grows with its column, green with its row.
const server = createServer(async (request, response) => {
  const [, zoom, x, y] = /^\/(\d+)\/(\d+)\/(\d+)$/.exec(request.url ?? '')?.map(Number) ?? []
  if (zoom !== 3 || x === undefined || y === undefined || y > 7) return response.writeHead(404).end()
  const background = { r: x * 30, g: y * 30, b: 200 }
  const tile = sharp({ create: { width: 256, height: 256, channels: 3, background } })
  response.end(await tile.png().toBuffer())
})
await once(server.listen(0, '127.0.0.1'), 'listening')
afterAll(() => server.close())

const tiles = {
  url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/{z}/{x}/{y}`,
  credit: 'Us & co',
}
const inTime = new AbortController().signal
const request = { zoom: 3, width: 300, height: 200, format: 'png' } as const

async function colours(lat: number, lng: number) {
  const map = { ...request, center: { lat, lng } }
  const picture = sharp(await drawTileMap(tiles, await fetchTiles(tiles, map, inTime), map))
  const { data, info } = await picture.removeAlpha().raw().toBuffer({ resolveWithObject: true })
  const at = (x: number, y: number) => [...data.subarray((y * info.width + x) * 3).subarray(0, 2)]
  return {
    size: [info.width, info.height],
    upperLeft: at(0, 0),
    upperRight: at(299, 0),
    middleRight: at(299, 101),
  }
}

test.each([
  // The middle of the world lies where four tiles meet.
  [0, 0, [90, 90], [120, 90], [120, 120]],
  [0, 180, [210, 90], [0, 90], [0, 120]],
  // Half of the way from the equator to the edge of the map.
  [66.51326, 0, [90, 30], [120, 30], [120, 60]],
])(
  'a map around %d, %d shows the tiles that lie there',
  async (lat, lng, upperLeft, upperRight, middleRight) => {
    expect(await colours(lat, lng)).toEqual({ size: [300, 200], upperLeft, upperRight, middleRight })
  },
)

test('a map lacks no tile', async () => {
  const map = { ...request, zoom: 4, center: { lat: 0, lng: 0 } }
  await expect(fetchTiles(tiles, map, inTime)).rejects.toThrow('404')
})
