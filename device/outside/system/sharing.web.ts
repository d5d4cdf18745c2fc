import { fileSystem } from '../../storage/system/files'
import { outside } from './outside'
import type { Sharing } from './sharing'

const TIME_TO_LEAVE_MS = 3000

const open = (address: string) => outside.open(address).then(() => true)

/** Resolves when the page is visible again, or after a while if it never left. */
const returned = () =>
  new Promise<true>((resolve) => {
    const check = () => {
      if (document.hidden) return
      document.removeEventListener('visibilitychange', check)
      resolve(true)
    }
    document.addEventListener('visibilitychange', check)
    setTimeout(check, TIME_TO_LEAVE_MS)
  })

export const sharing: Sharing = {
  native_share: ({ title, text }) => navigator.share({ title, text }).then(() => true),
  email: ({ title, text }) =>
    open(`mailto:?subject=${encodeURIComponent(title)}&body=${encodeURIComponent(text)}`),
  // "?&" is the one form that both Android and iOS read.
  sms: ({ text, e164 = '' }) =>
    open(`sms:${e164.replace(/[^\d+]/g, '')}?&body=${encodeURIComponent(text)}`).then(returned),
  whatsapp: ({ text }) => open(`https://wa.me/?text=${encodeURIComponent(text)}`),
  messenger: async () => false,
  async picture(localUrl) {
    const data = await fileSystem.read(localUrl)
    const file = new File([data], `tolvane.${data.type === 'image/png' ? 'png' : 'jpg'}`, { type: data.type })
    if (navigator.canShare?.({ files: [file] })) await navigator.share({ files: [file] })
    else
      Object.assign(document.createElement('a'), {
        href: await fileSystem.usableUrl(localUrl),
        download: file.name,
      }).click()
    return true
  },
}
