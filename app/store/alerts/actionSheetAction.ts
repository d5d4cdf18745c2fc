import { DialogModule, SystemActionSheet } from '../../../device/overlays/dialogs'
import { TolvaneApplication } from '../../../device/phone/application'
import { platform } from '../../../device/phone/platform'
import { type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import type { Thunk } from '../action'
import { pressed } from '../pressed'

export interface ActionSheetItem {
  mfKey: MessageKey
  mfArgs?: MessageArgs
  callback?: (index: number) => unknown
}

export interface ActionSheetOptions {
  mfKeyTitle?: MessageKey
  mfArgsTitle?: MessageArgs
  /** Used only without a key. */
  preformattedTitle?: string
  items: readonly ActionSheetItem[]
  /** Makes a difference on iOS only. */
  destructiveButtonIndex?: number
  /** Gets a tick, where the items are the values of one setting. */
  chosenIndex?: number
}

const show =
  ({
    mfKeyTitle,
    mfArgsTitle,
    preformattedTitle = '',
    items,
    destructiveButtonIndex = -1,
    chosenIndex,
  }: ActionSheetOptions): Thunk =>
  () => {
    const title = mfKeyTitle ? translate(mfKeyTitle, mfArgsTitle) : preformattedTitle
    const labels = items.map(({ mfKey, mfArgs }) => translate(mfKey, mfArgs))
    const choose = (index: number) => pressed(items[index]?.callback?.(index))
    if (platform.OS === 'ios') {
      const options = [...labels, translate('verb.cancel')]
      SystemActionSheet.show(
        {
          title: title || undefined,
          options,
          cancelButtonIndex: labels.length,
          destructiveButtonIndex,
          chosenButtonIndex: chosenIndex,
        },
        choose,
      )
    } else {
      DialogModule.show({ title, items: labels, chosen: chosenIndex }, (_name, index) => choose(index))
    }
  }

const dismiss = (): Thunk => () => {
  if (platform.OS === 'ios') TolvaneApplication.dismissActionSheet()
  else DialogModule.dismiss()
}

/** A list of choices. */
export const actionSheetAction = { show, dismiss }
