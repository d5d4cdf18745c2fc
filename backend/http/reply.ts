import { createReadStream } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

export interface Reply {
  status: number
  headers: Record<string, string>
  body?: string | Buffer | { file: string; size: number }
}

/** For an address whose content never changes. */
export const CACHE_FOR_GOOD = 'public, max-age=31536000, immutable'

const WORTH_COMPRESSING_BYTES = 1024

export const compress = promisify(gzip)

export const accepts = (encoding: 'br' | 'gzip', { headers }: Pick<IncomingMessage, 'headers'>) =>
  String(headers['accept-encoding']).split(/\W+/).includes(encoding)

export const jsonTextReply = (body: string, status: number): Reply => ({
  status,
  headers: { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' },
  body,
})

export const jsonReply = (value: unknown, status = 200) => jsonTextReply(JSON.stringify(value), status)

export const redirect = (address: string): Reply => ({
  status: 302,
  headers: { Location: address, 'Cache-Control': 'no-store' },
})

export async function send(request: IncomingMessage, response: ServerResponse, reply: Reply): Promise<void> {
  let { body = '' } = reply
  response.statusCode = reply.status
  response.setHeaders(new Map(Object.entries(reply.headers)))
  if (typeof body === 'string' && body.length > WORTH_COMPRESSING_BYTES && accepts('gzip', request)) {
    body = await compress(body)
    response.setHeader('Content-Encoding', 'gzip').setHeader('Vary', 'Accept-Encoding')
  }
  if (typeof body === 'string' || Buffer.isBuffer(body)) response.end(body)
  else if (body.size === 0) response.end()
  else await sendFile(request, response, body)
}

/** Phones play a video only from a server that answers ranges. */
async function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  { file, size }: { file: string; size: number },
) {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  const start = from ? Number(from) : to ? Math.max(0, size - Number(to)) : 0
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  if (start > end) {
    response.writeHead(416, { 'Content-Range': `bytes */${size}` }).end()
    return
  }
  response.setHeader('Accept-Ranges', 'bytes').setHeader('Content-Length', end - start + 1)
  if (from || to) response.writeHead(206, { 'Content-Range': `bytes ${start}-${end}/${size}` })
  // A reader who leaves in the middle is no failure of ours.
  await pipeline(createReadStream(file, { start, end }), response).catch(() => {})
}
