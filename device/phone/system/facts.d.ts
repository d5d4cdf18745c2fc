import type { Orientation } from './signals'

export interface Hardware {
  os: 'android' | 'ios'
  apiLevel: number
  systemVersion: string
  model: string
  isTablet: boolean
  isEmulator: boolean
  window: { width: number; height: number }
  /** How the device was held when the window was measured. Absent on a phone, where the window's shape tells. */
  orientation?: Orientation
  /** The app never gets wider than this, however wide the window is. */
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
