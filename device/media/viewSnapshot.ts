import type { RefObject } from 'react'
import type { View } from 'react-native'
import { readFile } from '../storage/files'
import { snapshots } from './system/snapshots'

/** The same on every screen, so that a picture made on a coarse one is sharp on a fine one. */
const PIXELS_PER_POINT = 2

/** A PNG of a view of this size in points. The view may lie outside the screen, but must not be collapsable. */
export async function captureView(ref: RefObject<View | null>, points: { width: number; height: number }) {
  if (!ref.current) throw new Error('The view is not laid out')
  const pixels = { width: points.width * PIXELS_PER_POINT, height: points.height * PIXELS_PER_POINT }
  const url = await snapshots.capture(ref.current, pixels)
  return { url, ...pixels, size: (await readFile(url)).size }
}
