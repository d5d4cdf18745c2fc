import { deviceState, facility } from '../core/facility'
import { ignore, once } from '../core/settling'
import { type Position, type PositionError, type PositionOptions, positioning } from './system/positioning'

export type { Position, PositionError, PositionOptions }

const watches = deviceState(() => ({ lastId: 0, ends: new Map<number, () => void>() }))

export const Geolocation = facility('Geolocation', {
  /** Calls one of the two callbacks, once. */
  getCurrentPosition(
    success: (position: Position) => void,
    failure: (error: PositionError) => void = ignore,
    options: PositionOptions = {},
  ) {
    const settle = once((answer: Position | PositionError) =>
      'coords' in answer ? success(answer) : failure(answer),
    )
    positioning.current(settle, settle, options)
  },
  watchPosition(
    success: (position: Position) => void,
    failure: (error: PositionError) => void = ignore,
    options: PositionOptions = {},
  ) {
    const id = ++watches().lastId
    watches().ends.set(id, positioning.watch(success, failure, options))
    return id
  },
  clearWatch(id: number) {
    watches().ends.get(id)?.()
    watches().ends.delete(id)
  },
})
