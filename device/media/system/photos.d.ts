import type { LocalFile } from '../../storage/files'

export type Photo = LocalFile & { width: number; height: number }

export interface PhotoLimits {
  longestSide: number
  quality: number
  /** Keeps only the square in the middle. */
  square?: boolean
}

export const photos: {
  /**
   * Lets the person choose, and writes each photo anew as a JPEG no larger than `longestSide`, which also
   * drops the place stored in it. One that cannot be read is undefined, and those beyond `count` are left out.
   */
  pick(limits: PhotoLimits & { count: number }): Promise<{ photos: (Photo | undefined)[]; leftOut: number }>
  /** The photos chosen after the system had ended the app behind its picker. Only the first call gets them. */
  pickedLate(limits: PhotoLimits): Promise<(Photo | undefined)[]>
  /** The first frame of a clip on the device, as a JPEG. */
  stillOf(clipUrl: string, limits: PhotoLimits): Promise<Photo>
  /** Keeps the bytes of an MP4 among the app's files. */
  saveClip(bytes: ArrayBuffer): Promise<LocalFile>
}
