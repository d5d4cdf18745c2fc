import type { PhotoLimits } from './photos'

/** The part of a picture that is kept, and the size that it is given. */
export function framing(full: { width: number; height: number }, { longestSide, square }: PhotoLimits) {
  const side = Math.min(full.width, full.height)
  const { width, height } = square ? { width: side, height: side } : full
  const scale = Math.min(1, longestSide / Math.max(width, height))
  return {
    crop: {
      originX: Math.floor((full.width - width) / 2),
      originY: Math.floor((full.height - height) / 2),
      width,
      height,
    },
    size: { width: Math.round(width * scale) || 1, height: Math.round(height * scale) || 1 },
  }
}
