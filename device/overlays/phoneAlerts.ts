import { Alert } from 'react-native'
import { deviceState } from '../core/facility'
import { AppState } from '../phone/appState'
import type { Dialog } from './overlayState'

type PhoneAlert = Omit<Dialog, 'id' | 'kind'>

interface Alerts {
  /** In the order in which they came. The last one is shown first. */
  unanswered: PhoneAlert[]
  shown?: PhoneAlert
}

/** Android shows two lines of a title, and cuts off the rest. */
const LONGEST_TITLE = 50

const alerts = deviceState((): Alerts => {
  AppState.addListener('change', showLatest)
  return { unanswered: [] }
})

function showLatest() {
  const state = alerts()
  const alert = state.unanswered.at(-1)
  // React Native loses an alert that comes while the system or another app is in front.
  if (!alert || alert === state.shown || AppState.currentState !== 'active') return
  state.shown = alert
  const answer = (work?: () => void) => () => {
    if (state.unanswered.at(-1) !== alert) return
    state.unanswered.pop()
    showLatest()
    work?.()
  }
  const title = alert.title ?? ''
  const isLong = title.length > LONGEST_TITLE
  Alert.alert(
    isLong ? '' : title,
    (isLong ? [title, alert.message].filter(Boolean).join('\n\n') : alert.message) ?? undefined,
    alert.buttons.map(({ text, onPress }) => ({ text, onPress: answer(onPress) })),
    { cancelable: alert.cancelable, onDismiss: answer(alert.onDismiss) },
  )
}

/** Android throws an alert away for the next one. Somebody may be waiting for its answer, so it comes back. */
export function openPhoneAlert(alert: PhoneAlert) {
  alerts().unanswered.push(alert)
  showLatest()
}
