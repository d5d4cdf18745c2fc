import type { RootState } from './currentStore'

/**
 * What each action type carries. The file that owns a type adds its entry:
 *
 *     declare module './action' {
 *       interface Actions {
 *         [ActionTypes.BLOCK_USER]: { payload: { typelessId: string } }
 *         [ActionTypes.PIN_RATINGS]: { result: void; meta: { ratingTypedIds: TypedId<'rating'>[] } }
 *         [ActionTypes.CLEAR_SEARCH]: Signal
 *       }
 *     }
 *
 * An entry with `result` is dispatched with a promise and reaches the slices as `pending(type)`, then
 * `fulfilled(type)` or `rejected(type)`.
 */
export interface Actions {
  STORE_RESET_TO_DEFAULT_STATE: Signal
  LOGOUT: { result: unknown }
}

/** An action that carries nothing but its type. */
export type Signal = { payload?: undefined }

type AsyncType = { [T in keyof Actions]: Actions[T] extends { result: unknown } ? T : never }[keyof Actions]
type PlainType = Exclude<keyof Actions, AsyncType>
type PayloadOf<T extends keyof Actions> = Actions[T] extends { payload: infer P } ? P : undefined
type ResultOf<T extends keyof Actions> = Actions[T] extends { result: infer R } ? R : never
type MetaOf<T extends keyof Actions> = Actions[T] extends { meta: infer M } ? M : undefined
type MetaArgument<T extends keyof Actions> = Actions[T] extends { meta: infer M } ? [meta: M] : []

/** Payload and meta of every type, as the slices receive them. */
export type Deliveries = { [T in PlainType]: [PayloadOf<T>, MetaOf<T>] } & {
  [T in AsyncType as `${T}_PENDING`]: [undefined, MetaOf<T>]
} & { [T in AsyncType as `${T}_FULFILLED`]: [ResultOf<T>, MetaOf<T>] } & {
  [T in AsyncType as `${T}_REJECTED`]: [unknown, MetaOf<T>]
}

export type PlainAction = { type: string; payload?: unknown; meta?: unknown }
export type Thunk<Result = void> = (dispatch: Dispatch, getState: () => RootState) => Result
export type AsyncThunk<Result = void> = Thunk<Promise<Result>>

export interface Dispatch {
  <Result>(thunk: Thunk<Result>): Result
  (action: PlainAction): PlainAction
}

export function action<T extends PlainType>(
  type: T,
  ...carried: Actions[T] extends { payload: infer P }
    ? [payload: P, ...MetaArgument<T>]
    : Actions[T] extends { meta: infer M }
      ? [payload: undefined, meta: M]
      : []
): PlainAction
export function action(type: string, payload?: unknown, meta?: unknown): PlainAction {
  return { type, payload, meta }
}

/** Tells the slices that the work has begun and how it ended, and answers its result. */
export const asyncAction =
  <T extends AsyncType, Result extends ResultOf<T>>(
    type: T,
    work: Promise<Result>,
    ...[meta]: MetaArgument<T>
  ): AsyncThunk<Result> =>
  async (dispatch) => {
    dispatch({ type: pending(type), meta })
    try {
      const payload = await work
      dispatch({ type: fulfilled(type), payload, meta })
      return payload
    } catch (payload) {
      dispatch({ type: rejected(type), payload, meta })
      throw payload
    }
  }

export const pending = <T extends string>(type: T) => `${type}_PENDING` as const
export const fulfilled = <T extends string>(type: T) => `${type}_FULFILLED` as const
export const rejected = <T extends string>(type: T) => `${type}_REJECTED` as const
