import { ToastModule } from '../../../device/overlays/dialogs'
import { platform } from '../../../device/phone/platform'
import { type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import type { Thunk } from '../action'

export interface ToastOptions {
  mfKey: MessageKey
  mfArgs?: MessageArgs
  preset?: 'center'
  x?: number
  y?: number
}

const show =
  ({ mfKey, mfArgs, preset, x, y }: ToastOptions): Thunk =>
  (_dispatch, getState) => {
    const text = translate(mfKey, mfArgs)
    const isIOS = platform.OS === 'ios'
    if (x !== undefined) ToastModule.showToastWithPosition(text, x, y)
    else if (y !== undefined && isIOS) ToastModule.showToastWithPosition(text, getState().device.width / 2, y)
    else if (y !== undefined) ToastModule.showToastWithYPosition(text, y)
    else if (!isIOS) ToastModule.shortToast(text)
    else if (preset === 'center') ToastModule.showShortCenter(text)
    else ToastModule.showToast(text)
  }

export const toastAction = { show }
