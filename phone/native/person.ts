import { machine, setup } from './machine'

interface SystemAlert {
  title?: string
  message?: string
  buttons: { text: string; press(): void }[]
}

/** What the phone has shown the person outside the app's own views. */
export const outside = {
  appState: 'active' as 'active' | 'background',
  alert: null as SystemAlert | null,
  notifications: [] as { identifier: string; content: Record<string, unknown> }[],
  /** Back was pressed where the app has nothing to go back from. */
  hasLeft: false,
}

const GRANTED = { status: 'granted', granted: true, canAskAgain: true, expires: 'never' }
const DENIED = { ...GRANTED, status: 'denied', granted: false }
const OPEN = { ...DENIED, status: 'undetermined' }

/** The two functions by which a module learns of a permission and asks for it. */
export const permission = (kind: string) => {
  const state = () => setup.permissions[kind]
  return {
    get: async () => ({ granted: GRANTED, denied: DENIED, open: OPEN })[state() ?? 'open'],
    async request() {
      setup.permissions[kind] = state() ?? 'granted'
      return state() === 'granted' ? GRANTED : DENIED
    },
  }
}

/** The phone's files, by address. */
export const files = new Map<string, Uint8Array>()

let filesMade = 0

export function newFile(name: string, content: ArrayLike<number> = setup.photo): string {
  const uri = `file:///data/cache/${++filesMade}-${name}`
  files.set(uri, Uint8Array.from(content))
  return uri
}

export async function download(url: string): Promise<Uint8Array> {
  const answer = await machine.request({ method: 'GET', url, headers: [] })
  if ('error' in answer) throw new Error(`Unable to download a file: ${answer.error}`)
  if (answer.status >= 300) throw new Error(`Unable to download a file: ${answer.status}`)
  return Uint8Array.from(answer.body)
}
