import { malformed } from '../refusals'

// An MP4 is a row of boxes, each with its size and its name in front; some hold further boxes.
const HEADER_BYTES = 8
const LONG_HEADER_BYTES = 16

const CONTAINERS = new Set(['moov', 'trak', 'mdia', 'moof', 'traf'])
const DEEPEST = 3

/** Where cameras and editors write their notes, the place among them. No player needs these. */
const NOTES = new Set(['udta', 'meta', 'uuid', 'XMP_'])

function blankNotes(boxes: Buffer, depth: number) {
  for (let start = 0; start + HEADER_BYTES <= boxes.length; ) {
    const name = boxes.toString('latin1', start + 4, start + HEADER_BYTES)
    const told = boxes.readUInt32BE(start)
    const isLong = told === 1 && start + LONG_HEADER_BYTES <= boxes.length
    const header = isLong ? LONG_HEADER_BYTES : HEADER_BYTES
    // A size of 0 means "to the end".
    const size = isLong ? Number(boxes.readBigUInt64BE(start + HEADER_BYTES)) : told || boxes.length - start
    if (size < header) throw malformed('the clip cannot be read')

    const content = boxes.subarray(start + header, start + size)
    if (NOTES.has(name)) {
      boxes.write('free', start + 4, 'latin1')
      content.fill(0)
    } else if (CONTAINERS.has(name) && depth < DEEPEST) blankNotes(content, depth + 1)
    start += size
  }
}

/** The notes become empty space of the same size, so that every position which the file names still holds. */
export function clipWithoutNotes(clip: Buffer): Buffer {
  const copy = Buffer.from(clip)
  blankNotes(copy, 0)
  return copy
}
