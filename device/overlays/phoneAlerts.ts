import { Alert } from 'react-native'
import { deviceState } from '../core/facility'
import type { Dialog } from './overlayState'

type PhoneAlert = Omit<Dialog, 'id' | 'kind'>

/** The one that shows is last. */
const unanswered = deviceState((): PhoneAlert[] => [])

function showLast() {
  const alerts = unanswered()
  const alert = alerts.at(-1)
  if (!alert) return
  const answer = (work?: () => void) => () => {
    if (alerts.at(-1) !== alert) return
    alerts.pop()
    showLast()
    work?.()
  }
  Alert.alert(
    alert.title ?? '',
    alert.message ?? undefined,
    alert.buttons.map(({ text, onPress }) => ({ text, onPress: answer(onPress) })),
    { cancelable: alert.cancelable, onDismiss: answer(alert.onDismiss) },
  )
}

/** Android throws an alert away for the next one. Somebody may be waiting for its answer, so it comes back. */
export function openPhoneAlert(alert: PhoneAlert) {
  unanswered().push(alert)
  showLast()
}
