export type AppStateName = 'active' | 'inactive' | 'background'
export type Connection = 'wifi' | 'cell' | 'none' | 'unknown'
export type Orientation = 'PORTRAIT' | 'LANDSCAPE'

/** What the system tells the app unasked. Each `watch…` is called once and lasts for the run. */
export interface Signals {
  appState(): AppStateName
  watchAppState(onChange: (state: AppStateName) => void): void
  connection(): Promise<Connection>
  watchConnection(onChange: (connection: Connection) => void): void
  orientation(): Promise<Orientation>
  watchOrientation(onChange: (orientation: Orientation) => void): void
  lockToPortrait(isLocked: boolean): Promise<void>
  /** The height is null once the keyboard has gone. */
  watchKeyboard(onChange: (height: number | null) => void): void
  dismissKeyboard(): void
  /** `onPress` answers whether it consumed the press. */
  watchBackButton(onPress: () => boolean): void
  watchUnhandledErrors(onError: (error: unknown, endsApp: boolean) => void): void
  /** Reports an error that was caught as if nobody had caught it. */
  failWith(error: unknown): void
}

export const signals: Signals
