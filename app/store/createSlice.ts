import type { Deliveries, PlainAction } from './action'
import { ActionTypes } from './actionTypes'

export type Slice<State> = (state: State | undefined, action: PlainAction) => State

export type SliceHandlers<State> = {
  [T in keyof Deliveries]?: (state: State, payload: Deliveries[T][0], meta: Deliveries[T][1]) => State
}

interface SliceOptions {
  /** The slice returns to its initial state whenever the app root mounts. */
  resets?: boolean
}

/** Builds a slice reducer from a table of pure handlers. */
export function createSlice<State>(
  initialState: State,
  handlers: SliceHandlers<NoInfer<State>>,
  { resets = false }: SliceOptions = {},
): Slice<State> {
  // `action` and `asyncAction` checked that each type travels with the payload that its handler expects.
  const table = handlers as Record<string, (state: State, payload: unknown, meta: unknown) => State>
  return (state = initialState, { type, payload, meta }) => {
    if (resets && type === ActionTypes.STORE_RESET_TO_DEFAULT_STATE) return initialState
    const handler = table[type]
    return handler ? handler(state, payload, meta) : state
  }
}
