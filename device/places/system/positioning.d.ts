export interface Position {
  coords: { latitude: number; longitude: number }
}

/** 1 denied, 2 unavailable, 3 timed out, 4 play services missing, 5 switched off in the settings. */
export interface PositionError {
  code: number
}

export interface PositionOptions {
  maximumAge?: number
  timeout?: number
}

type Locate<Result> = (
  success: (position: Position) => void,
  failure: (error: PositionError) => void,
  options: PositionOptions,
) => Result

export interface Positioning {
  current: Locate<void>
  /** Returns the function that ends the watch. */
  watch: Locate<() => void>
  /** The system's own address look-up; null where there is none, or it knows nothing. */
  addressAt(point: import('../geo').Point): Promise<import('../geo').DetailedLocation | null>
}

export const positioning: Positioning
