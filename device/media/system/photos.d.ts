import type { LocalFile } from '../../storage/files'

export type Photo = LocalFile & { width: number; height: number }

export const photos: {
  /**
   * Lets the person choose, and writes each photo anew as a JPEG no larger than `longestSide`, which also
   * drops the place stored in it. Unreadable photos are left out.
   */
  pick(limits: { count: number; longestSide: number; quality: number }): Promise<Photo[]>
}
