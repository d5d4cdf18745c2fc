import { useSyncExternalStore } from 'react'
import { deviceEvents, facility } from '../core/facility'
import { type AppStateName, signals } from './system/signals'

export type { AppStateName }

const events = deviceEvents<{ change: [state: AppStateName] }>(({ emit }) => {
  let last = signals.appState()
  signals.watchAppState((state) => {
    if (state === last) return
    last = state
    emit('change', state)
  })
})

export const AppState = facility('AppState', {
  get currentState() {
    return signals.appState()
  },
  addListener: events.addListener,
})

const subscribe = (onChange: () => void) => events.addListener('change', onChange).remove

export const useIsInFront = () => useSyncExternalStore(subscribe, () => signals.appState() === 'active')
