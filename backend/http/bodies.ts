import { mkdir, open } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { dirname } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { Busboy } from '@fastify/busboy'
import { malformed } from '../refusals'

const MAX_FORM_BYTES = 64 * 1024
const LONGEST_READING_MS = 60_000
const UPLOAD_LIMITS = { files: 1, fields: 10, parts: 11, fieldSize: 1024 }

const tooLarge = () => malformed('the request is too large', 413)
const brokeOff = () => malformed('the request broke off')
const notAForm = () => malformed('the body must be a form')

export function readBody(incoming: IncomingMessage, maxBytes: number) {
  return new Promise<Buffer>((resolve, reject) => {
    // The sender may have gone before the body is read, and then no event comes any more.
    if (incoming.destroyed) return reject(brokeOff())
    // Large calls are read in turns. A sender who sends a byte now and then would keep the turn for ever.
    const impatience = setTimeout(() => incoming.destroy(brokeOff()), LONGEST_READING_MS)
    incoming.on('close', () => clearTimeout(impatience))
    const chunks: Buffer[] = []
    let size = 0
    incoming.on('data', (chunk: Buffer) => {
      size += chunk.length
      // The rest is read and dropped: a sender that is cut off never sees the refusal.
      if (size <= maxBytes) chunks.push(chunk)
      else reject(tooLarge())
    })
    incoming.on('end', () => resolve(Buffer.concat(chunks)))
    incoming.on('error', () => reject(brokeOff()))
  })
}

export async function readForm(incoming: IncomingMessage): Promise<unknown> {
  return Object.fromEntries(new URLSearchParams(String(await readBody(incoming, MAX_FORM_BYTES))))
}

/**
 * Reads a form of a few short fields and one file, which is written to `target` as it arrives, so that many at once
 * fill no memory. In the place of the file its field holds `target`.
 */
export async function readUpload(incoming: IncomingMessage, maxBytes: number, target: string) {
  const type = incoming.headers['content-type'] ?? ''
  if (!/^multipart\/form-data;.*boundary=/i.test(type)) throw notAForm()
  await mkdir(dirname(target), { recursive: true })
  const destination = (await open(target, 'w')).createWriteStream()
  const ending = new AbortController()
  try {
    return await new Promise<unknown>((resolve, reject) => {
      const parser = new Busboy({ headers: { 'content-type': type }, limits: UPLOAD_LIMITS })
      const fields = new Map<string, unknown>()
      let writing: Promise<unknown> | undefined
      function refuse(refusal: Error) {
        incoming.unpipe(parser).resume()
        reject(refusal)
      }
      if (incoming.destroyed) return reject(brokeOff())
      // A full disk breaks off the file too, but is heard of here first.
      destination.on('error', refuse)
      parser.on('field', (name, value) => fields.set(name, value))
      parser.on('file', (name, file) => {
        fields.set(name, target)
        file.on('error', () => refuse(notAForm()))
        writing = pipeline(file, destination, { signal: ending.signal })
        writing.catch(refuse)
      })
      parser.on('partsLimit', () => refuse(tooLarge()))
      parser.on('error', () => refuse(notAForm()))
      parser.on('finish', () =>
        Promise.resolve(writing).then(() => resolve(Object.fromEntries(fields)), reject),
      )

      let size = 0
      incoming.pipe(parser)
      incoming.on('data', (chunk: Buffer) => {
        size += chunk.length
        if (size > maxBytes) refuse(tooLarge())
      })
      incoming.on('error', () => reject(brokeOff()))
    })
  } finally {
    ending.abort()
    destination.destroy()
  }
}
