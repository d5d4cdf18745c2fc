import type { ReactNode } from 'react'
import type { Photo, PhotoLimits } from './photos'

export type FlashMode = 'auto' | 'on' | 'off'

/** A piece of a clip. `duration` is in seconds. */
export interface Segment {
  url: string
  duration: number
}

/** A camera that is running. */
export interface OpenLens {
  flashModes: FlashMode[]
  hasTorch: boolean
  /** Takes one picture, and writes it once for each of the limits. */
  takePhoto(versions: PhotoLimits[]): Promise<Photo[]>
  /** Focuses on a point (0 to 1 in both directions), or automatically again without one. Returns whether it could. */
  focus(point?: { x: number; y: number }): Promise<boolean>
  setFlashMode(mode: FlashMode): void
  setTorch(isOn: boolean): void
  setVideoMode(isOn: boolean): void
  /**
   * Starts to record, and calls `onRolling` once the first frames are taken: on a busy device that can be seconds
   * later. The returned function stops the recording and answers the address of its file.
   */
  record(onRolling: () => void): () => Promise<string>
}

export interface LensProps {
  backCamera: boolean
  onOpen(lens: OpenLens): void
  /** There is no camera, another program holds it, or it was taken away. */
  onFail(): void
}

/** The live picture, filling its parent. The camera runs for as long as this is mounted. */
export function Lens(props: LensProps): ReactNode
