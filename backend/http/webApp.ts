import { readFile, stat } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import { accepts, CACHE_FOR_GOOD, compress, type Reply } from './reply'
import type { Request, Route } from './router'

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
  '.mp4': 'video/mp4',
}
const COMPRESSIBLE = /^text|json|wasm|svg|ttf/
const HASHED_NAME = /[.-][0-9a-f]{20,}[^/]*$/

const compressed = new Map<string, { version: string; body: Promise<Buffer> }>()

const factsOf = (file: string) => stat(file).catch(() => undefined)

async function fileReply(file: string, request: Request): Promise<Reply | undefined> {
  const facts = await factsOf(file)
  if (!facts?.isFile()) return undefined
  const version = `W/"${facts.size}-${facts.mtimeMs}"`
  const contentType = CONTENT_TYPES[extname(file)] ?? 'application/octet-stream'
  const headers = {
    'Content-Type': contentType,
    'Cache-Control': HASHED_NAME.test(file) ? CACHE_FOR_GOOD : 'no-cache',
    ETag: version,
    Vary: 'Accept-Encoding',
  }
  if (request.headers['if-none-match'] === version) return { status: 304, headers }
  const whole: Reply = { status: 200, headers, body: { file, size: facts.size } }
  if (!COMPRESSIBLE.test(contentType)) return whole
  // The build has put the smallest form of its scripts beside them.
  const smallest = accepts('br', request) && (await factsOf(`${file}.br`))
  if (smallest) {
    return {
      status: 200,
      headers: { ...headers, 'Content-Encoding': 'br' },
      body: { file: `${file}.br`, size: smallest.size },
    }
  }
  if (!accepts('gzip', request)) return whole
  if (compressed.get(file)?.version !== version) {
    compressed.set(file, { version, body: readFile(file).then((content) => compress(content)) })
  }
  return {
    status: 200,
    headers: { ...headers, 'Content-Encoding': 'gzip' },
    body: await compressed.get(file)?.body,
  }
}

/** The built web app. Any other page address gets its start page, which takes it as the launch link. */
export const webAppRoute: Route = {
  method: 'GET',
  path: '/*path',
  async handle(request, { settings }) {
    const { path = '' } = request.params
    if (!settings.webAppFolder || path.startsWith('api/')) return undefined
    const folder = resolve(settings.webAppFolder)
    const file = join(folder, path)
    const found = file.startsWith(folder + sep) ? await fileReply(file, request) : undefined
    const asksForPage = !extname(path) || request.headers.accept?.includes('text/html')
    return found ?? (asksForPage ? fileReply(join(folder, 'index.html'), request) : undefined)
  },
}
