import { emitter, type Subscription } from '../core/emitter'
import { deviceState } from '../core/facility'
import { BackButton } from '../screen/backButton'

export interface DialogButton {
  text: string
  role: 'main' | 'plain' | 'cancel' | 'destructive'
  /** In a list with a present choice: whether it is this one. */
  isChosen?: boolean
  onPress?: () => void
}

export interface Dialog {
  id: number
  kind: 'alert' | 'list' | 'sheet'
  title?: string | null
  message?: string | null
  buttons: DialogButton[]
  /** Whether a tap outside, Escape and the back button close it. */
  cancelable: boolean
  onDismiss?: () => void
}

export interface Toast {
  id: number
  text: string
  /** Points from the top, or one of the two usual places. */
  place: number | 'middle' | 'bottom'
}

export const TOAST_MS = 2000

/** What `DeviceOverlay` draws. `shown` is replaced, never changed. */
export const overlay = deviceState(() => {
  const shown: { dialogs: Dialog[]; toast?: Toast } = { dialogs: [] }
  return {
    shown,
    lastId: 0,
    events: emitter<{ change: [] }>(),
    backListeners: new Map<Dialog, Subscription>(),
  }
})

function show(changes: Partial<ReturnType<typeof overlay>['shown']>, state = overlay()) {
  state.shown = { ...state.shown, ...changes }
  state.events.emit('change')
}

export function openDialog(content: Omit<Dialog, 'id'>) {
  const dialog = { ...content, id: ++overlay().lastId }
  const onBack = () => {
    dismissDialog(dialog)
    return true
  }
  overlay().backListeners.set(dialog, BackButton.addListener(onBack))
  show({ dialogs: [...overlay().shown.dialogs, dialog] })
}

/** False when it was closed already, so that a double tap answers once. */
export function closeDialog(dialog: Dialog) {
  const { shown, backListeners } = overlay()
  backListeners.get(dialog)?.remove()
  if (!backListeners.delete(dialog)) return false
  show({ dialogs: shown.dialogs.filter((other) => other !== dialog) })
  return true
}

export function pressButton(dialog: Dialog, button: DialogButton) {
  if (closeDialog(dialog)) button.onPress?.()
}

export function dismissDialog(dialog: Dialog) {
  if (dialog.cancelable && closeDialog(dialog)) dialog.onDismiss?.()
}

/** A new toast takes the place of the last one. */
export function openToast(text: string, place: Toast['place']) {
  const state = overlay()
  const toast = { id: ++state.lastId, text, place }
  show({ toast })
  setTimeout(() => state.shown.toast === toast && show({ toast: undefined }, state), TOAST_MS)
}
