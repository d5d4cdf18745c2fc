import { z } from 'zod'
import { id, latitude, longitude } from '../functions/checks'
import { malformed } from '../refusals'
import { FEED_ORDERS } from './orders'

/** The cursor names the boosted listings shown, so that none comes twice; this keeps it short. */
export const MOST_BOOSTS_IN_A_FEED = 48

const time = z.int().min(0).max(Date.UTC(9999, 0))

const place = z.object({ key: z.number().nullable(), createdAt: time, id })

const cursor = z.object({
  feed: z.string(),
  section: z.literal([0, 1]),
  // Time and place of the first page, so that neither new listings nor a reader who walks on shift the later pages.
  asOf: time,
  centre: z.object({ lat: latitude, lng: longitude }),
  order: z.enum(FEED_ORDERS),
  stretch: z.int().min(0),
  after: place.optional(),
  // The key behind which the last page began.
  earlierKey: z.number().nullish(),
  served: z.int().min(0),
  boosted: z.array(id).max(MOST_BOOSTS_IN_A_FEED),
})

/** Where a listing stands in an order. */
export type Place = z.infer<typeof place>

/** How far somebody has read a feed. It grants nothing: every page checks the rights anew. */
export type Cursor = z.infer<typeof cursor>

export const writeCursor = (value: Cursor) => Buffer.from(JSON.stringify(value)).toString('base64url')

export function readCursor(text: string, feed: string): Cursor {
  try {
    const read = cursor.parse(JSON.parse(Buffer.from(text, 'base64url').toString()))
    if (read.feed === feed) return read
  } catch {
    // Whatever is wrong with the cursor, the refusal is the same.
  }
  throw malformed('page_info.cursor: not a cursor of this feed')
}
