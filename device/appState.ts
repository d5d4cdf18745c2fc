import { deviceEvents, facility } from './facility'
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
