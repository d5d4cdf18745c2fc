import { settings } from '../core/settings'
import { afterTap, ToastModule } from '../overlays/dialogs'
import { outside } from './system/outside'

/** Resolves with whether the text is on the clipboard. */
export const copyTextWithoutToast = async (text: string) =>
  (await afterTap(() => outside.copy(text).then(() => true)).catch(() => false)) ?? false

export async function copyText(text: string) {
  const isCopied = await copyTextWithoutToast(text)
  if (isCopied) ToastModule.shortToast(settings().text('device.copied'))
  return isCopied
}
