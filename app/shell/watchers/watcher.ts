import type { Subscription } from '../../../device/core/emitter'
import type { AsyncThunk } from '../../store/action'
import type { AppStore, RootState } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'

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

/**
 * Refreshes lists, each as soon as it is idle: a page that is under way refuses a refresh, and may be older than the
 * reason for it.
 */
export function refresher<List>(
  store: AppStore,
  isFetching: (list: List) => boolean,
  fetchAnew: (list: List) => AsyncThunk<unknown>,
) {
  const outdated = new Set<List>()
  function refreshIdleLists() {
    for (const list of outdated) {
      if (isFetching(list)) continue
      outdated.delete(list)
      inBackground(() => store.dispatch(fetchAnew(list)))
    }
  }
  return {
    stop: store.subscribe(refreshIdleLists),
    refresh(lists: readonly List[]) {
      for (const list of lists) outdated.add(list)
      refreshIdleLists()
    },
  }
}
