// Films the clips of the login dialog and of the example listings. Only a browser can encode them, so they
// are kept in git, and this runs by hand after their drawings have changed.
import { mkdir, writeFile } from 'node:fs/promises'
import { BufferTarget, EncodedPacket, EncodedVideoPacketSource, Mp4OutputFormat, Output } from 'mediabunny'
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { loginFilms } from '../app/img/loginScenes'
import type { Picture } from '../app/img/recipes'
import { exampleListings } from '../backend/seed/exampleListings'
import { filmListing } from '../backend/seed/pictures/drawPictures'
import { svg } from '../backend/seed/pictures/figures'
import { CLIPS_FOLDER } from '../backend/seed/pictures/storePicture'
import { launchBrowser } from './browser'

const LOGIN_FOLDER = new URL('../app/img/clips/', import.meta.url)
const FRAME_SECONDS = 1 / 25
const FRAMES = 80

/** Runs in the browser. */
async function encode({ frames, config }: { frames: string[]; config: VideoEncoderConfig }) {
  const results: [EncodedVideoChunk, EncodedVideoChunkMetadata?][] = []
  const encoder = new VideoEncoder({
    output(...result) {
      results.push(result)
    },
    error: console.error,
  })
  encoder.configure(config)
  for (const [index, address] of frames.entries()) {
    const picture = await createImageBitmap(await (await fetch(address)).blob())
    const frame = new VideoFrame(picture, { timestamp: (index * 1e6) / (config.framerate ?? 1) })
    encoder.encode(frame)
    frame.close()
  }
  await encoder.flush()
  const { description, colorSpace } = results[0]?.[1]?.decoderConfig ?? {}
  const chunks = results.map(([chunk]) => {
    const bytes = new Uint8Array(chunk.byteLength)
    chunk.copyTo(bytes)
    return { type: chunk.type, bytes }
  })
  return { chunks, colorSpace, description: new Uint8Array(description as ArrayBuffer) }
}

async function film(page: Page, file: URL, pictureAt: (moment: number) => Picture, scale: number) {
  const frames = await Promise.all(
    Array.from({ length: FRAMES }, async (_, index) => {
      const { width, height, body } = pictureAt(index / FRAMES)
      const png = await sharp(svg(width, height, body, scale))
        .flatten({ background: 'white' })
        .png()
        .toBuffer()
      return `data:image/png;base64,${png.toString('base64')}`
    }),
  )
  const [width, height] = [pictureAt(0).width * scale, pictureAt(0).height * scale]
  // The profile that every phone plays.
  const config = {
    codec: 'avc1.42001f',
    width,
    height,
    framerate: 1 / FRAME_SECONDS,
    bitrate: width * height * 1.5,
  }
  const { chunks, ...decoding } = await page.evaluate(encode, { frames, config })

  const target = new BufferTarget()
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target })
  const track = new EncodedVideoPacketSource('avc')
  output.addVideoTrack(track)
  await output.start()
  const decoderConfig = { ...decoding, codec: config.codec, codedWidth: width, codedHeight: height }
  for (const [index, { bytes, type }] of chunks.entries())
    await track.add(new EncodedPacket(bytes, type, index * FRAME_SECONDS, FRAME_SECONDS), { decoderConfig })
  await output.finalize()
  if (!target.buffer) throw new Error(`${file} was not written`)
  await mkdir(new URL('.', file), { recursive: true })
  await writeFile(file, Buffer.from(target.buffer))
}

const browser = await launchBrowser()
try {
  // The encoder is offered to secure pages only, and an empty one is none.
  const page = await browser.newPage()
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  await page.goto('http://localhost/')

  for (const [name, pictureAt] of Object.entries(loginFilms))
    await film(page, new URL(`${name}.mp4`, LOGIN_FOLDER), pictureAt, 2)
  for (const listing of exampleListings) {
    if (listing.clip)
      await film(page, new URL(listing.clip, CLIPS_FOLDER), await filmListing(listing.name, listing), 6.4)
  }
} finally {
  await browser.close()
}
