import { addressBook, hasChosenContacts } from '../../contacts/system/addressBook.web'
import type { AskedKind, Consent, PermissionState } from './consent'

type BrowserState = 'granted' | 'denied' | 'prompt' | 'default'

const STATES: Record<BrowserState, PermissionState> = {
  granted: 'PERMISSION_GRANTED',
  denied: 'PERMISSION_NEVER_ASK_AGAIN',
  prompt: 'PERMISSION_NOT_KNOW',
  default: 'PERMISSION_NOT_KNOW',
}

/** What the person has answered, since some browsers go on saying "prompt", or say nothing. */
const lastAnswers: Partial<Record<AskedKind, BrowserState>> = {}

async function query(name: PermissionName) {
  return (await navigator.permissions?.query({ name }).catch(() => undefined))?.state ?? 'prompt'
}

const askForPosition = () =>
  new Promise<BrowserState>((resolve) =>
    navigator.geolocation.getCurrentPosition(
      () => resolve('granted'),
      (error) => resolve(error.code === error.PERMISSION_DENIED ? 'denied' : 'granted'),
      // The browser counts this time from the person's answer, and only that answer matters here, not the position.
      { maximumAge: Number.POSITIVE_INFINITY, timeout: 1000 },
    ),
  )

const UNAVAILABLE = ['NotFoundError', 'NotReadableError']

const recorder = (name: PermissionName, wanted: MediaStreamConstraints) => ({
  check: async () => (navigator.mediaDevices ? query(name) : 'denied'),
  async ask(): Promise<BrowserState> {
    try {
      for (const track of (await navigator.mediaDevices.getUserMedia(wanted)).getTracks()) track.stop()
      return 'granted'
    } catch (error) {
      // A camera or microphone that is missing or busy has not been refused, and no setting would bring it.
      return error instanceof DOMException && UNAVAILABLE.includes(error.name) ? 'granted' : 'denied'
    }
  },
})

const QUESTIONS: Record<AskedKind, Record<'check' | 'ask', () => Promise<BrowserState>>> = {
  location: {
    check: async () => (navigator.geolocation ? query('geolocation') : 'denied'),
    ask: askForPosition,
  },
  camera: recorder('camera', { video: true }),
  microphone: recorder('microphone', { audio: true }),
  // Choosing contacts counts as allowing them. Without any the state is "default", not "prompt": for that `check` would
  // give the last answer, which may be from before a logout.
  contact: {
    check: async () => ((await hasChosenContacts()) ? 'granted' : 'default'),
    ask: async () => ((await addressBook.add()) ? 'granted' : 'default'),
  },
  pushNotification: {
    // Without notifications there is no setting that the person could be led to.
    check: async () => ('Notification' in window ? Notification.permission : 'granted'),
    ask: () => Notification.requestPermission(),
  },
}

export const consent: Consent = {
  async check(kind) {
    const state = await QUESTIONS[kind].check()
    return STATES[state === 'prompt' ? (lastAnswers[kind] ?? state) : state]
  },
  async ask(kind) {
    const answer = await QUESTIONS[kind].ask()
    lastAnswers[kind] = answer
    return STATES[answer] === 'PERMISSION_NOT_KNOW' ? 'PERMISSION_DENIED' : STATES[answer]
  },
  openSettings: async () => false,
}
