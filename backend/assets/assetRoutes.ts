import { stat } from 'node:fs/promises'
import { extname, join } from 'node:path'
import sharp from 'sharp'
import { CACHE_FOR_GOOD, type Reply } from '../http/reply'
import type { Route } from '../http/router'
import { notFound } from '../refusals'
import type { Settings } from '../settings'
import { assetPath, FORMATS, MAX_PICTURE_PIXELS, writeWhole } from './assets'

const ASSET_NAME = /^\w[\w.-]*$/
const MAX_SIDE = 1600
const REPACKED = 'repacked'

/** Only the sizes that the app uses stay on disk, so that nobody can fill it by asking for others. */
const KEPT_SIZES = new Set([REPACKED, 's300x300', 's111x111', 's50x50'])

const found = (contentType: string, body: Reply['body']): Reply => ({
  status: 200,
  headers: { 'Content-Type': contentType, 'Cache-Control': CACHE_FOR_GOOD },
  body,
})

const fileAt = (file: string) =>
  stat(file).then(
    ({ size }) => ({ file, size }),
    () => undefined,
  )

function resizingTo(size: string) {
  if (size === REPACKED)
    return { width: MAX_SIDE, height: MAX_SIDE, fit: 'inside', withoutEnlargement: true } as const
  const [width = 0, height = 0] = /^s(\d+)x(\d+)$/.exec(size)?.slice(1).map(Number) ?? []
  return [width, height].every((side) => side > 0 && side <= MAX_SIDE) ? { width, height } : undefined
}

async function resizedCopy(settings: Settings, name: string, size: string): Promise<Reply['body']> {
  const resizing = resizingTo(size)
  if (!resizing) return undefined
  const file = join(settings.dataFolder, 'resized', size, `${name}.webp`)
  const kept = await fileAt(file)
  if (kept) return kept
  const copy = await sharp(assetPath(settings, name), { limitInputPixels: MAX_PICTURE_PIXELS })
    .resize(resizing)
    .webp()
    .toBuffer()
    .catch(() => undefined)
  if (copy && KEPT_SIZES.has(size)) await writeWhole(file, copy)
  return copy
}

/** The original stands in for a copy that cannot be made. */
async function serve(settings: Settings, name = '', size?: string): Promise<Reply> {
  const format = FORMATS.find(({ extension }) => extension === extname(name))
  const original = ASSET_NAME.test(name) && (await fileAt(assetPath(settings, name)))
  if (!format || !original) throw notFound()
  const copy = size && format.contentType.startsWith('image/') && (await resizedCopy(settings, name, size))
  return copy ? found('image/webp', copy) : found(format.contentType, original)
}

export const assetRoutes: Route[] = [
  { method: 'GET', path: '/files/:name', handle: ({ params }, { settings }) => serve(settings, params.name) },
  {
    method: 'GET',
    path: '/cs420/files/:name',
    handle: ({ params }, { settings }) => serve(settings, params.name, REPACKED),
  },
  {
    method: 'GET',
    path: '/cs420/:size/files/:name',
    handle: ({ params }, { settings }) => serve(settings, params.name, params.size),
  },
]
