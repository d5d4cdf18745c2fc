import type { ExpoModule } from '../machine/expoSources'

export interface Notification {
  identifier: string
  content: Record<string, unknown>
}

/** The phone's one SQL database. */
export interface Database {
  reset(): void
  run(script: string): void
  isInTransaction(): boolean
  query(statement: string, values: unknown[]): Record<string, unknown>[]
}

/** What the phone is, and what it holds before the app starts. */
export interface Setup {
  width: number
  height: number
  pixelRatio: number
  /** How much larger the person has set all texts. */
  fontScale: number
  /** The bars of the system, at the top and at the bottom. */
  insets: { top: number; right: number; bottom: number; left: number }
  /** Null where the phone can't find its place. */
  position: { latitude: number; longitude: number } | null
  /** Google's Location Accuracy is on. Without it only satellites find the phone, if the app asks for high accuracy. */
  hasLocationAccuracy: boolean
  /** What the person has allowed, or refused. What was refused once may be asked again, and is then refused for good. */
  permissions: Record<string, 'granted' | 'refused once' | 'refused'>
  /** What they refuse when they are asked. They allow whatever else is asked for. */
  refuses: string[]
  /** What Firebase calls the phone; null in a build without a Firebase project. */
  pushToken: string | null
  launchUrl: string | null
  /** The notification that the app is opened with. */
  tapped: Notification | null
  /** The person chose a photo after the system had ended the app behind its picker. */
  hasPickedLate: boolean
  /** The app's plain and its safe storage. */
  stored: Map<string, string>
  secrets: Map<string, string>
  /** By address. */
  files: Map<string, Uint8Array>
  database: Database
  /** What the camera takes and the picker finds: a JPEG. */
  photo: Uint8Array
  /** What the camera films: an MP4. */
  film: Uint8Array
  /** Widths of the signs of the app's font, in em, by their code. */
  font: Record<'regular' | 'bold', Record<number, number>>
  /** What Expo's modules offer on Android, by their names. */
  expo: Record<string, ExpoModule>
}

export interface Request {
  method: string
  url: string
  headers: [string, string][]
  body?: ArrayLike<number> | null
}

export interface Answer {
  status: number
  url: string
  headers: [string, string][]
  body: Uint8Array
}

export interface Measured {
  parent: number
  style: Record<string, unknown>
  /** The view gets its size from what it shows, not from children. */
  isMeasured: boolean
}

export interface Frame {
  x: number
  y: number
  width: number
  height: number
}

export type SocketEvent = { kind: 'open' | 'close' | 'error' } | { kind: 'message'; text: string }

/** The computer that runs the phone. The app's scope has nothing of Node's but this. */
export interface Machine {
  setup: Setup
  /** Tells of something that would go wrong on a phone. */
  complain(kind: string, text: string): void
  log(text: string, level: number): void
  /** Ends the app. */
  end(): void
  now(): number
  /** Calls `work` after a while, again and again if it repeats. */
  startTimer(work: () => void, ms: number, repeats: boolean): number
  stopTimer(id: unknown): void
  onRejection(tell: (error: unknown) => void): void
  toBytes(text: string): Uint8Array
  toText(bytes: ArrayLike<number>, encoding?: 'base64'): string
  random(length: number): Uint8Array
  uuid(): string
  layOut(
    views: Measured[],
    measure: (index: number, width: number) => [width: number, height: number],
  ): Frame[]
  /** Without a network requests fail, and open sockets break off. */
  setOnline(isOnline: boolean): void
  request(request: Request): Promise<Answer | { error: string }>
  connect(url: string, tell: (event: SocketEvent) => void): { send(text: string): void; close(): void }
  pictureSize(uri: string): Promise<{ width: number; height: number } | null>
}

declare global {
  var machineOfPhone: Machine
}

export const machine = globalThis.machineOfPhone
export const { setup, complain } = machine
