import { isWebAddress } from '../../core/address'
import { settings } from '../../core/settings'
import { launchAddress, takeAddress } from './launchAddress'
import type { Outside } from './outside'

declare global {
  interface Window {
    launchQueue?: { setConsumer(consumer: (launch: { targetURL?: string }) => void): void }
  }
  interface CredentialRequestOptions {
    otp?: { transport: ['sms'] }
  }
}

/** A page that closes may still have a message on its way. */
const LAST_MESSAGE_MS = 1000
const CLOSED_CHECK_MS = 250
/** The last page of a visit sends its address on this channel when it has lost its tie to the window that opened it. */
const VISITS_CHANNEL = 'visits'

const needsTap = () => new DOMException('The browser wants a tap first', 'NotAllowedError')

/** The link handlers know the public root, not the address that happens to serve this page. */
const asLink = ({ origin, pathname, search, hash }: URL) =>
  (settings().universalLinkRootUrl || `${origin}/`) + pathname.slice(1) + search + hash

function openWindow(url: string, features?: string) {
  const opened = window.open(url, '_blank', features)
  if (!opened) throw needsTap()
  return opened
}

/** For insecure addresses, where browsers offer no clipboard interface. */
function copyBySelection(text: string) {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  field.style.cssText = 'position:fixed;opacity:0'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (!isCopied) throw needsTap()
}

let smsReading: AbortController | undefined

export const outside: Outside = {
  launchLink: async () => asLink(launchAddress()),
  watchLinks(onLink) {
    addEventListener('hashchange', () => location.hash && onLink(asLink(takeAddress())))
    let launch: string | undefined = launchAddress().href
    window.launchQueue?.setConsumer(({ targetURL }) => {
      // The queue begins with the link that started the app.
      if (targetURL && targetURL !== launch) onLink(asLink(new URL(targetURL)))
      launch = undefined
    })
  },
  forgetLink() {
    launchAddress()
    history.replaceState(history.state, '', '/')
  },
  openableForm: async (_address, webForm) => webForm,
  async open(address) {
    if (isWebAddress(address)) return outside.showPage(address)
    location.href = address
  },
  async showPage(url) {
    // With the feature "noopener" the browser would not tell whether it has blocked the tab.
    openWindow(url).opener = null
  },
  visit: ({ url, isSignIn, trusted, endsAt, onGlance }) =>
    new Promise((resolve) => {
      const origins = [location.origin, ...trusted.filter(isWebAddress).map((root) => new URL(root).origin)]
      const page = openWindow(url, isSignIn ? 'popup,width=440,height=640' : undefined)
      const listening = new AbortController()
      const { signal } = listening

      const end = (address: string | null) => {
        listening.abort()
        clearInterval(closedCheck)
        answers.close()
        resolve(address)
      }
      const afterLastMessage = (work: () => void) =>
        setTimeout(() => signal.aborted || work(), LAST_MESSAGE_MS)
      // A page of another site may cut its tie to this one, and seems closed from then on. It counts as closed only
      // once the person is back here.
      const isClosed = () => page.closed && !document.hidden && document.hasFocus()
      const closedCheck = setInterval(() => isClosed() && afterLastMessage(() => end(null)), CLOSED_CHECK_MS)

      const onMessage = ({ source, origin, data }: MessageEvent) => {
        if (source !== page || !origins.includes(origin)) return
        if (typeof data?.url !== 'string' || !endsAt(data.url)) return
        end(data.url)
        page.close()
      }
      addEventListener('message', onMessage, { signal })
      const answers = new BroadcastChannel(VISITS_CHANNEL)
      answers.onmessage = ({ data }) => {
        if (!page.closed || typeof data?.url !== 'string' || !endsAt(data.url)) return
        answers.postMessage('taken')
        end(data.url)
      }
      const onLook = () => document.hidden || afterLastMessage(() => page.closed || onGlance?.())
      document.addEventListener('visibilitychange', onLook, { signal })
    }),
  isInStore: () => settings().storeUrl !== '',
  async openStore(purpose) {
    if (purpose === 'review') return outside.showPage(settings().storeUrl)
    await fetch('/', { cache: 'reload' }).finally(() => location.reload())
  },
  copy: async (text) => (navigator.clipboard ? navigator.clipboard.writeText(text) : copyBySelection(text)),
  shareTargets: async () => ({
    facebook: true,
    whatsapp: true,
    twitter: true,
    email: true,
    sms: true,
    messenger: false,
    instagram:
      navigator.canShare?.({ files: [new File([], 'picture.jpg', { type: 'image/jpeg' })] }) ?? false,
    nativeShare: 'share' in navigator,
  }),
  async readSmsCode() {
    if (!('OTPCredential' in window)) return null
    smsReading?.abort()
    smsReading = new AbortController()
    const answer = await navigator.credentials.get({ otp: { transport: ['sms'] }, signal: smsReading.signal })
    return answer && 'code' in answer ? String(answer.code) : null
  },
}
