import { stat } from 'node:fs/promises'
import { extname, join } from 'node:path'
import sharp, { type ResizeOptions } from 'sharp'
import { CACHE_FOR_GOOD, type Reply } from '../http/reply'
import type { Request, Route } from '../http/router'
import { notFound } from '../refusals'
import type { Settings } from '../settings'
import { type Asker, threadWork } from '../waitingLines'
import { assetPath, FORMATS, resizedFolder, writeWhole } from './assets'

const ASSET_NAME = /^\w[\w.-]*$/
const REPACKED = 'repacked'

/** The copies that there are, each made once. Who asks for another size gets the repacked picture. */
const COPIES = new Map<string, ResizeOptions>([
  [REPACKED, { width: 1600, height: 1600, fit: 'inside', withoutEnlargement: true }],
  ...[300, 111, 50].map((side) => [`s${side}x${side}`, { width: side, height: side }] as const),
])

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

async function resizedCopy(
  settings: Settings,
  asker: Asker,
  name: string,
  wanted: string,
): Promise<Reply['body']> {
  const size = COPIES.has(wanted) ? wanted : REPACKED
  const file = join(resizedFolder(settings), size, `${name}.webp`)
  async function make() {
    const copy = await sharp(assetPath(settings, name))
      .resize(COPIES.get(size))
      .webp()
      .toBuffer()
      .catch(() => undefined)
    if (copy) await writeWhole(file, copy)
    return copy
  }
  return (await fileAt(file)) ?? threadWork(asker, async () => (await fileAt(file)) ?? make())
}

/** The original stands in for a copy that cannot be made. */
async function serve(
  { params: { name = '' }, network }: Request,
  settings: Settings,
  size?: string,
): Promise<Reply> {
  const format = FORMATS.find(({ extension }) => extension === extname(name))
  const original = ASSET_NAME.test(name) && (await fileAt(assetPath(settings, name)))
  if (!format || !original) throw notFound()
  const copy =
    size && format.contentType.startsWith('image/') && (await resizedCopy(settings, { network }, name, size))
  return copy ? found('image/webp', copy) : found(format.contentType, original)
}

export const assetRoutes: Route[] = [
  { method: 'GET', path: '/files/:name', handle: (request, { settings }) => serve(request, settings) },
  {
    method: 'GET',
    path: '/cs420/files/:name',
    handle: (request, { settings }) => serve(request, settings, REPACKED),
  },
  {
    method: 'GET',
    path: '/cs420/:size/files/:name',
    handle: (request, { settings }) => serve(request, settings, request.params.size),
  },
]
