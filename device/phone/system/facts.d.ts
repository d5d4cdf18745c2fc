import type { Orientation } from './signals'

export interface Hardware {
  os: 'android' | 'ios'
  apiLevel: number
  systemVersion: string
  model: string
  isTablet: boolean
  isEmulator: boolean
  window: { width: number; height: number }
  /** In which the window was measured, where its shape does not tell: a browser's window may have any. */
  orientation?: Orientation
  /** Where the app stays narrower than a wide window. */
  maxWidth?: number
  pixelRatio: number
}

export interface Facts {
  hardware(): Hardware
  build(): { version: string; number: string }
  /** In device pixels. */
  statusBarHeight(): number
  languages(): string[]
  /** The country of the system's settings, "" when unknown. */
  region(): string
  /** Null where there is no SIM to ask. */
  simCountry(): Promise<string | null>
  randomBytes(count: number): Uint8Array
}

export const facts: Facts
