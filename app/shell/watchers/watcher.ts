import type { Subscription } from '../../../device/core/emitter'
import type { AppStore, RootState } from '../../store/currentStore'

export type Stop = () => void

/** Starts to follow one source of events on behalf of the whole app, and answers how to stop. */
export type Watcher = (store: AppStore) => Stop

export const stopAll =
  (...running: (Subscription | Stop)[]): Stop =>
  () => {
    for (const one of running) 'remove' in one ? one.remove() : one()
  }

/** Calls `onValue` with the selected value now, and again whenever it changes. */
export function observe<Value>(
  store: AppStore,
  select: (state: RootState) => Value,
  onValue: (value: Value) => void,
): Stop {
  let last = select(store.getState())
  const stop = store.subscribe(() => {
    const value = select(store.getState())
    if (value === last) return
    last = value
    onValue(value)
  })
  onValue(last)
  return stop
}
