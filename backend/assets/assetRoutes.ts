import { stat } from 'node:fs/promises'
import { extname, join } from 'node:path'
import sharp, { type ResizeOptions } from 'sharp'
import { CACHE_FOR_GOOD } from '../http/reply'
import type { Route } from '../http/router'
import { notFound } from '../refusals'
import type { Settings } from '../settings'
import { type Asker, threadWork } from '../waitingLines'
import { assetPath, FORMATS, resizedFolder, writeWhole } from './assets'

const ASSET_NAME = /^\w[\w.-]*$/
const REPACKED = 'repacked'

/**
 * The sizes in which pictures are served; each copy is made once. Whoever asks for another size gets the repacked
 * picture.
 */
const COPIES = new Map<string, ResizeOptions>([
  [REPACKED, { width: 1600, height: 1600, fit: 'inside', withoutEnlargement: true }],
  ...[300, 111, 50].map((side) => [`s${side}x${side}`, { width: side, height: side }] as const),
])

const fileAt = async (file: string) => {
  const found = await stat(file).catch(() => undefined)
  return found && { file, size: found.size }
}

async function resizedCopy(
  settings: Settings,
  asker: Asker,
  name: string,
  wanted: string,
  mostBytes: number,
) {
  const size = COPIES.has(wanted) ? wanted : REPACKED
  const file = join(resizedFolder(settings), size, `${name}.webp`)
  async function make() {
    const copy = await sharp(assetPath(settings, name)).resize(COPIES.get(size)).webp().toBuffer()
    // An empty file stands for a copy that is larger than its original. Some tiny files would grow a hundredfold.
    await writeWhole(file, copy.length < mostBytes ? copy : Buffer.alloc(0))
    return fileAt(file)
  }
  // Making a copy fails for a broken picture, and on a full disk.
  const copyIfPossible = async () => (await fileAt(file)) ?? make().catch(() => undefined)
  const copy = (await fileAt(file)) ?? (await threadWork(asker, copyIfPossible))
  return copy?.size ? copy : undefined
}

/** The original stands in for a copy that cannot be made. */
const serve = (path: string, usual?: string): Route => ({
  method: 'GET',
  path,
  async handle({ params: { name = '', size = usual }, network }, { settings }) {
    const format = FORMATS.find(({ extension }) => extension === extname(name))
    const original = ASSET_NAME.test(name) && (await fileAt(assetPath(settings, name)))
    if (!format || !original) throw notFound()
    const isPicture = format.contentType.startsWith('image/')
    const copy = size && isPicture && (await resizedCopy(settings, { network }, name, size, original.size))
    return {
      status: 200,
      headers: { 'Content-Type': copy ? 'image/webp' : format.contentType, 'Cache-Control': CACHE_FOR_GOOD },
      body: copy || original,
    }
  },
})

export const assetRoutes = [
  serve('/files/:name'),
  serve('/cs420/files/:name', REPACKED),
  serve('/cs420/:size/files/:name'),
]
