import { malformed } from '../refusals'

// An MP4 is a row of boxes, each with its size and its name in front; some hold further boxes.
const HEADER_BYTES = 8
const LONG_HEADER_BYTES = 16

const CONTAINERS = new Set(['moov', 'trak', 'mdia', 'moof', 'traf'])
const DEEPEST = 3
/** A real clip has some hundred; one box for each second of a long film is still far from this. */
const MOST_BOXES = 50_000

/** Where cameras and editors write their notes, the place among them. No player needs these. */
const NOTES = new Set(['udta', 'meta', 'uuid', 'XMP_'])

/** Answers how many more boxes there may be. */
function blankNotes(boxes: Buffer, depth: number, allowed: number): number {
  let left = allowed
  for (let start = 0; start + HEADER_BYTES <= boxes.length; ) {
    const name = boxes.toString('latin1', start + 4, start + HEADER_BYTES)
    const told = boxes.readUInt32BE(start)
    const isLong = told === 1 && start + LONG_HEADER_BYTES <= boxes.length
    const header = isLong ? LONG_HEADER_BYTES : HEADER_BYTES
    // A size of 0 means "to the end".
    const size = isLong ? Number(boxes.readBigUInt64BE(start + HEADER_BYTES)) : told || boxes.length - start
    if (size < header || --left < 0) throw malformed('the clip cannot be read')

    const content = boxes.subarray(start + header, start + size)
    if (NOTES.has(name)) {
      boxes.write('free', start + 4, 'latin1')
      content.fill(0)
    } else if (CONTAINERS.has(name) && depth < DEEPEST) left = blankNotes(content, depth + 1, left)
    start += size
  }
  return left
}

/** In place: the notes become empty space of the same size, so that every position which the file names holds. */
export function clipWithoutNotes(clip: Buffer): Buffer {
  blankNotes(clip, 0, MOST_BOXES)
  return clip
}
