import { DialogModule, SystemAlert } from '../../../device/overlays/dialogs'
import { platform } from '../../../device/phone/platform'
import { type MessageArgs, type MessageKey, textOf, translate } from '../../i18n/translate'
import type { Thunk } from '../action'
import { pressed } from '../pressed'

export interface AlertButton {
  mfKey: MessageKey
  mfArgs?: MessageArgs
  callback?: () => unknown
  /** Makes a difference on iOS only. */
  style?: 'default' | 'cancel' | 'destructive'
  /** Stands out in place of the positive one. */
  isPreferred?: boolean
}

export interface AlertText {
  mfKeyTitle?: MessageKey
  mfArgsTitle?: MessageArgs
  preformattedTitle?: string
  mfKeyContent?: MessageKey
  mfArgsContent?: MessageArgs
  preformattedContent?: string
  /** The alert may be closed without pressing a button. */
  cancelable?: boolean
}

export interface AlertOptions<Button = AlertButton> extends AlertText {
  positive?: Button
  negative?: Button
}

/** The buttons of an Android alert, which are filled from the right. */
const SLOTS = ['buttonPositive', 'buttonNegative', 'buttonNeutral'] as const

function showAlert(options: AlertText, offered: (AlertButton | undefined)[]): void {
  const buttons = offered
    .filter((button) => button !== undefined)
    .map(({ mfKey, mfArgs, callback, ...look }) => ({
      text: translate(mfKey, mfArgs),
      onPress: () => pressed(callback?.()),
      ...look,
    }))
  if (buttons.length === 0) return

  const title = textOf({
    mfKey: options.mfKeyTitle,
    mfArgs: options.mfArgsTitle,
    preformatted: options.preformattedTitle,
  })
  const message = textOf({
    mfKey: options.mfKeyContent,
    mfArgs: options.mfArgsContent,
    preformatted: options.preformattedContent,
  })
  const { cancelable = false } = options
  if (platform.OS === 'ios') {
    SystemAlert.alert(title, message, buttons, { cancelable })
    return
  }

  const [positive, negative, neutral] = buttons.reverse()
  const labels = {
    buttonPositive: positive?.text,
    buttonNegative: negative?.text,
    buttonNeutral: neutral?.text,
  }
  const preferred = SLOTS[buttons.findIndex(({ isPreferred }) => isPreferred)]
  DialogModule.alert({ title, message, cancelable, preferred, ...labels }, (pressed) => {
    if (pressed === DialogModule.buttonPositive) positive?.onPress()
    if (pressed === DialogModule.buttonNegative) negative?.onPress()
    if (pressed === DialogModule.buttonNeutral) neutral?.onPress()
  })
}

const three =
  (options: AlertOptions & { neutral?: AlertButton }): Thunk =>
  () =>
    showAlert(options, [options.neutral, options.negative, options.positive])

const two = (options: AlertOptions): Thunk => three({ ...options, neutral: undefined })

const labelled =
  (positiveKey: MessageKey, negativeKey: MessageKey) =>
  (options: AlertOptions<Omit<AlertButton, 'mfKey'>>): Thunk =>
    two({
      ...options,
      positive: { ...options.positive, mfKey: positiveKey },
      negative: { ...options.negative, mfKey: negativeKey },
    })

const ok =
  ({ callback, ...text }: AlertText & Pick<AlertButton, 'callback'>): Thunk =>
  () =>
    showAlert(text, [{ mfKey: 'adverb.ok', callback }])

/** System alerts, worded by message keys. Nothing waits for the answer: each button has its callback. */
export const alertAction = {
  three,
  two,
  ok,
  allowDontAllow: labelled('verb.allow', 'verb.dont_allow'),
  settingsDontAllow: labelled('permission.label.go_to_settings', 'verb.dont_allow'),
  settingsCancel: labelled('permission.label.go_to_settings', 'verb.cancel'),
}
