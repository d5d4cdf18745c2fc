import { Platform } from 'react-native'
import { facility } from '../core/facility'
import { settings } from '../core/settings'
import { closeDialog, type Dialog, type DialogButton, openDialog, openToast, overlay } from './overlayState'
import { openPhoneAlert } from './phoneAlerts'
import { showSystemToast } from './system/toast'

export { DeviceOverlay } from './DeviceOverlay'

type Text = string | null | undefined

const isPhone = () => Platform.OS !== 'web'

/** The buttons stand in Android's order: neutral, negative, positive. */
function openAlert(alert: Omit<Dialog, 'id' | 'kind'>) {
  const buttons: DialogButton[] =
    alert.buttons.length > 0
      ? alert.buttons
      : [{ text: settings().text('adverb.ok'), role: 'main', onPress: alert.onDismiss }]
  if (isPhone()) openPhoneAlert({ ...alert, buttons })
  else openDialog({ ...alert, kind: 'alert', buttons })
}

function dismissAll(kind: Dialog['kind']) {
  for (const dialog of overlay().shown.dialogs) {
    if (dialog.kind === kind && closeDialog(dialog)) dialog.onDismiss?.()
  }
}

const ANSWERS = { buttonNeutral: -3, buttonNegative: -2, buttonPositive: -1, dismissed: 'dismissed' } as const
const ROLES = [
  ['buttonNeutral', 'plain'],
  ['buttonNegative', 'cancel'],
  ['buttonPositive', 'plain'],
] as const

export type AlertAnswer = (typeof ANSWERS)[keyof typeof ANSWERS]

export type AlertOptions = Partial<Record<'title' | 'message' | (typeof ROLES)[number][0], Text>> & {
  cancelable?: boolean
  /** The one that stands out: the positive one unless given. Phones draw all alike. */
  preferred?: (typeof ROLES)[number][0]
}

export const DialogModule = facility('DialogModule', {
  ...ANSWERS,
  /** Calls back once, with the constant of the pressed button or with `dismissed`. */
  alert(options: AlertOptions, callback?: (answer: AlertAnswer) => void) {
    const { preferred = 'buttonPositive' } = options
    openAlert({
      title: options.title,
      message: options.message,
      cancelable: options.cancelable ?? true,
      onDismiss: () => callback?.(ANSWERS.dismissed),
      buttons: ROLES.flatMap(([name, role]) => {
        const text = options[name]
        if (!text) return []
        return [{ text, role: name === preferred ? 'main' : role, onPress: () => callback?.(ANSWERS[name]) }]
      }),
    })
  },
  /** A list to choose from, with a tick at what holds at present. Nothing is called back when nothing is chosen. */
  show(
    { title, items, chosen }: { title?: Text; items: readonly string[]; chosen?: number },
    callback: (event: 'itemsCallbackSingleChoice', index: number) => void,
  ) {
    const buttons = items.map(
      (text, index): DialogButton => ({
        text,
        role: 'plain',
        isChosen: chosen === undefined ? undefined : index === chosen,
        onPress: () => callback('itemsCallbackSingleChoice', index),
      }),
    )
    openDialog({ kind: 'list', title, buttons, cancelable: true })
  },
  dismiss: () => dismissAll('list'),
})

export interface SystemAlertButton {
  text: string
  onPress?: () => void
  style?: 'default' | 'cancel' | 'destructive'
  /** Makes this the main button, in place of the last one that does not cancel. */
  isPreferred?: boolean
}

export const SystemAlert = facility('SystemAlert', {
  alert(
    title: Text,
    message?: Text,
    buttons: readonly SystemAlertButton[] = [],
    { cancelable = false, onDismiss }: { cancelable?: boolean; onDismiss?: () => void } = {},
  ) {
    const main =
      buttons.find(({ isPreferred }) => isPreferred) ?? buttons.findLast(({ style }) => style !== 'cancel')
    const roleOf = (button: SystemAlertButton) => {
      if (button.style === 'cancel' || button.style === 'destructive') return button.style
      return button === main ? 'main' : 'plain'
    }
    openAlert({
      title,
      message,
      cancelable,
      onDismiss,
      buttons: buttons.map((button) => ({ ...button, role: roleOf(button) })),
    })
  },
})

export interface ActionSheetOptions {
  title?: Text
  options: readonly string[]
  cancelButtonIndex?: number
  destructiveButtonIndex?: number
  chosenButtonIndex?: number
}

export const SystemActionSheet = facility('SystemActionSheet', {
  /** Closing it without a choice counts as pressing the cancel button. */
  show(
    {
      title,
      options,
      cancelButtonIndex = -1,
      destructiveButtonIndex = -1,
      chosenButtonIndex: chosen,
    }: ActionSheetOptions,
    callback: (index: number) => void,
  ) {
    const roles = { [destructiveButtonIndex]: 'destructive', [cancelButtonIndex]: 'cancel' } as const
    const buttons = options.map(
      (text, index): DialogButton => ({
        text,
        role: roles[index] ?? 'plain',
        isChosen: chosen === undefined || index === cancelButtonIndex ? undefined : index === chosen,
        onPress: () => callback(index),
      }),
    )
    const onDismiss = buttons[cancelButtonIndex]?.onPress
    openDialog({ kind: 'sheet', title, buttons, cancelable: onDismiss !== undefined, onDismiss })
  },
})

export const dismissActionSheet = () => dismissAll('sheet')

export const ToastModule = facility('ToastModule', {
  /** Toasts always stand in the middle between left and right. */
  showToastWithPosition: (text: string, _x?: number | null, y?: number | null) =>
    openToast(text, y ?? 'middle'),
  showToastWithYPosition: (text: string, y?: number | null) => openToast(text, y ?? 'middle'),
  showShortCenter: (text: string) => openToast(text, 'middle'),
  showToast: (text: string) => openToast(text, 'bottom'),
  shortToast: (text: string) => {
    if (!showSystemToast(text)) openToast(text, 'bottom')
  },
})

const wantsTap = (error: unknown) =>
  typeof error === 'object' && error !== null && 'name' in error && error.name === 'NotAllowedError'

/**
 * Browsers allow new windows, sharing and the clipboard only shortly after a tap. When the work is refused
 * for that, the person is offered a button that runs it again. Resolves with nothing when they decline.
 */
export async function afterTap<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
  try {
    return await work()
  } catch (error) {
    if (!wantsTap(error)) throw error
  }
  const { text } = settings()
  return new Promise((resolve) =>
    SystemActionSheet.show(
      { options: [text('verb.continue'), text('verb.cancel')], cancelButtonIndex: 1 },
      (index) => resolve(index === 0 ? work() : undefined),
    ),
  )
}
