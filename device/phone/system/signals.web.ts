import type { Connection, Signals } from './signals'

declare global {
  interface Navigator {
    connection?: EventTarget & { type?: string }
  }
  interface ScreenOrientation {
    lock(orientation: 'portrait'): Promise<void>
  }
}

/** The bars of a browser come and go too, but they are lower than this. */
const LOWEST_KEYBOARD = 120

function connection(): Connection {
  if (!navigator.onLine) return 'none'
  return navigator.connection?.type === 'cellular' ? 'cell' : 'wifi'
}

let wasWideAtStart: boolean | undefined

/** Does not go by the present size of the window, which the keyboard shrinks. */
export function orientationNow() {
  // The wide screen of a computer shows the app in an upright column.
  if (!globalThis.navigator?.maxTouchPoints) return 'PORTRAIT'
  wasWideAtStart ??= innerWidth > innerHeight
  const isWide = screen.orientation ? screen.orientation.type.startsWith('landscape') : wasWideAtStart
  return isWide ? 'LANDSCAPE' : 'PORTRAIT'
}

const isTyping = () => document.activeElement?.matches('input, textarea') ?? false

export const signals: Signals = {
  appState: () => (document.hidden ? 'background' : 'active'),
  watchAppState(onChange) {
    document.addEventListener('visibilitychange', () => onChange(signals.appState()))
    addEventListener('pageshow', () => onChange(signals.appState()))
    addEventListener('pagehide', () => onChange('background'))
  },
  connection: async () => connection(),
  watchConnection(onChange) {
    const report = () => onChange(connection())
    addEventListener('online', report)
    addEventListener('offline', report)
    navigator.connection?.addEventListener('change', report)
  },
  orientation: async () => orientationNow(),
  watchOrientation: (onChange) =>
    screen.orientation?.addEventListener('change', () => onChange(orientationNow())),
  lockToPortrait: async (isLocked) =>
    isLocked ? screen.orientation.lock('portrait') : screen.orientation.unlock(),
  watchKeyboard(onChange) {
    // A computer's window may also become lower while somebody types. Some computers have a touch screen, too.
    if (!matchMedia('(pointer: coarse)').matches) return
    const viewport = window.visualViewport
    if (!viewport) {
      addEventListener('focusin', () => onChange(isTyping() ? 0 : null))
      addEventListener('focusout', () => onChange(null))
      return
    }
    const heightNow = () => Math.round(viewport.height * viewport.scale)
    let fullHeight = heightNow()
    // A split screen is low without a keyboard, and stays so when nobody types.
    const report = () => {
      const covered = fullHeight - heightNow()
      onChange(isTyping() && covered > LOWEST_KEYBOARD ? covered : null)
    }
    viewport.addEventListener('resize', () => {
      if (!isTyping() || heightNow() > fullHeight) fullHeight = heightNow()
      report()
    })
    // "Send" has the focus for a moment, and gives it back to the message box.
    for (const change of ['focusin', 'focusout']) addEventListener(change, () => setTimeout(report))
  },
  dismissKeyboard() {
    if (isTyping() && document.activeElement instanceof HTMLElement) document.activeElement.blur()
  },
  watchBackButton(onPress) {
    // A guard entry in the history catches "back". Browsers skip entries that were made without a tap.
    let isGuarded = Boolean(history.state?.isBackGuard)
    const guard = () => {
      if (!history.state?.isBackGuard) history.pushState({ isBackGuard: true }, '')
      isGuarded = true
    }
    addEventListener('click', guard, true)
    addEventListener('keydown', guard, true)
    // Escape goes back too, but never out of the app. On the document, so that a dialog's trap hears it first.
    const onKey = ({ key, repeat, isComposing }: KeyboardEvent) =>
      key === 'Escape' && !repeat && !isComposing && onPress()
    document.addEventListener('keydown', onKey, true)
    addEventListener('popstate', () => {
      // A link to a fragment moves through the history as well, but forwards.
      const isBack = isGuarded && !history.state?.isBackGuard && !location.hash
      isGuarded = Boolean(history.state?.isBackGuard)
      if (!isBack) return
      // Going forwards leads to the same guard: a new one, made without a tap, would let the next press leave the app.
      if (onPress()) history.forward()
      else history.back()
    })
  },
  watchUnhandledErrors(onError) {
    addEventListener('error', (event) => onError(event.error ?? event.message, false))
    addEventListener('unhandledrejection', (event) => onError(event.reason, false))
  },
  failWith: (error) => reportError(error),
}
