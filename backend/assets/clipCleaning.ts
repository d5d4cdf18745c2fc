import { type FileHandle, open } from 'node:fs/promises'
import { malformed } from '../refusals'

// An MP4 is a row of boxes, each with its size and its name in front; some hold further boxes.
const HEADER_BYTES = 8
const LONG_HEADER_BYTES = 16

const CONTAINERS = new Set(['moov', 'trak', 'mdia', 'moof', 'traf'])
const DEEPEST = 3
/**
 * How many boxes a clip may have. A real one has some hundred, and one for each second of a long film would still be
 * far from this.
 */
const MOST_BOXES = 50_000

/** Where cameras and editors write their notes, such as the place where a clip was filmed. No player needs them. */
const NOTES = new Set(['udta', 'meta', 'uuid', 'XMP_'])
/** Each note is written over by itself, so it counts as many boxes: a clip may have a thousand. */
const BOXES_FOR_A_NOTE = 50

const PIECE_BYTES = 64 * 1024
const ZEROS = Buffer.alloc(PIECE_BYTES)

async function blank(clip: FileHandle, from: number, to: number): Promise<void> {
  for (let at = from; at < to; at += ZEROS.length)
    await clip.write(ZEROS, 0, Math.min(ZEROS.length, to - at), at)
}

/** Returns the bytes at a place. Boxes can be tiny, and each read waits its turn, so one read serves many. */
function headReader(clip: FileHandle) {
  const piece = Buffer.alloc(PIECE_BYTES)
  let [from, length] = [0, 0]
  return async (start: number) => {
    if (start < from || start + LONG_HEADER_BYTES > from + length) {
      from = start
      length = (await clip.read(piece, 0, piece.length, start)).bytesRead
    }
    return piece.subarray(start - from, start - from + LONG_HEADER_BYTES)
  }
}

/** Returns how many more boxes there may be. */
async function blankNotes(
  clip: FileHandle,
  headAt: ReturnType<typeof headReader>,
  from: number,
  to: number,
  depth: number,
  allowed: number,
): Promise<number> {
  let left = allowed
  for (let start = from; start + HEADER_BYTES <= to; ) {
    const head = await headAt(start)
    const name = head.toString('latin1', 4, HEADER_BYTES)
    const told = head.readUInt32BE()
    const isLong = told === 1 && start + LONG_HEADER_BYTES <= to
    const header = isLong ? LONG_HEADER_BYTES : HEADER_BYTES
    // A size of 0 means "to the end".
    const size = isLong ? Number(head.readBigUInt64BE(HEADER_BYTES)) : told || to - start
    if (size < header || --left < 0) throw malformed('the clip cannot be read')

    const end = Math.min(start + size, to)
    if (NOTES.has(name)) {
      left -= BOXES_FOR_A_NOTE
      await clip.write('free', start + 4, 'latin1')
      await blank(clip, start + header, end)
    } else if (CONTAINERS.has(name) && depth < DEEPEST) {
      left = await blankNotes(clip, headAt, start + header, end, depth + 1, left)
    }
    start += size
  }
  return left
}

/** The notes become empty space of the same size, so that all positions which the file names stay right. */
export async function clearNotesOfClip(file: string): Promise<void> {
  const clip = await open(file, 'r+')
  try {
    await blankNotes(clip, headReader(clip), 0, (await clip.stat()).size, 0, MOST_BOXES)
  } finally {
    await clip.close()
  }
}
