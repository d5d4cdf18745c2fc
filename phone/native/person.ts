import { emitDevice, pause } from './engine'
import { machine, type Notification, setup } from './machine'

interface SystemAlert {
  title?: string
  message?: string
  buttons: { text: string; press(): void }[]
  cancelable: boolean
  dismiss(): void
}

/** What the phone has shown the person outside the app's own views. */
export const outside = {
  appState: 'active' as 'active' | 'background',
  alert: null as SystemAlert | null,
  notifications: [] as Notification[],
  /** What the phone's screen reader has said. */
  announced: [] as string[],
  /** The page that the app has opened in the browser. */
  page: null as string | null,
  /** Back was pressed where the app has nothing to go back from. */
  hasLeft: false,
}

export function changeAppState(appState: typeof outside.appState) {
  outside.appState = appState
  emitDevice('appStateDidChange', { app_state: appState })
}

/** Pauses the app while the person answers, as it is whenever the system asks something. */
export async function inFrontOfApp<Answer>(answer: () => Answer) {
  changeAppState('background')
  await pause(100)
  changeAppState('active')
  return answer()
}

const GRANTED = { status: 'granted', granted: true, canAskAgain: true, expires: 'never' }
const OPEN = { ...GRANTED, status: 'undetermined', granted: false }
const REFUSED = { ...OPEN, status: 'denied', canAskAgain: false }
const ANSWERS = { granted: GRANTED, refused: REFUSED, 'refused once': { ...REFUSED, canAskAgain: true } }

/** The two functions by which a module learns of a permission and asks for it. */
export const permission = (kind: string) => {
  const state = () => setup.permissions[kind]
  const get = async () => ANSWERS[state() as keyof typeof ANSWERS] ?? OPEN
  const decide = () => {
    const refusal = state() ? 'refused' : 'refused once'
    setup.permissions[kind] = setup.refuses.includes(kind) ? refusal : 'granted'
  }
  return {
    get,
    async request() {
      if (state() !== 'granted' && state() !== 'refused') await inFrontOfApp(decide)
      return get()
    },
  }
}

export function newFile(name: string, content: ArrayLike<number> = setup.photo): string {
  const uri = `file:///data/cache/${machine.uuid()}-${name}`
  setup.files.set(uri, Uint8Array.from(content))
  return uri
}

export async function download(url: string): Promise<Uint8Array> {
  const answer = await machine.request({ method: 'GET', url, headers: [] })
  if ('error' in answer) throw new Error(`Unable to download a file: ${answer.error}`)
  if (answer.status >= 300) throw new Error(`Unable to download a file: ${answer.status}`)
  return Uint8Array.from(answer.body)
}
