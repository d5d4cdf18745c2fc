import { complain, machine } from './machine'

// What Node has and Hermes lacks.
const ABSENT = ['WebAssembly', 'SharedArrayBuffer', 'Atomics', 'FinalizationRegistry']
const ABSENT_IN_INTL = [
  'PluralRules',
  'RelativeTimeFormat',
  'ListFormat',
  'DisplayNames',
  'Locale',
  'Segmenter',
]

interface CallableModules {
  RCTDeviceEventEmitter(): { emit(name: string, ...values: unknown[]): void }
}

type Work = (...values: never[]) => unknown

/** The scope's own variables, as React Native's native side fills them. */
export const scope = globalThis as unknown as Record<string, unknown> & {
  ErrorUtils?: { reportFatalError(error: unknown): void }
  RN$AppRegistry: { runApplication(name: string, parameters: object, displayMode: number): void }
}

const textOf = (error: unknown) => String((error as Error)?.stack ?? error)

function fail(error: unknown) {
  if (scope.ErrorUtils) scope.ErrorUtils.reportFatalError(error)
  else complain('crash', textOf(error))
}

/** Runs the app's code as the native side does: an error that it does not catch ends the app. */
export const guarded =
  <Values extends unknown[]>(work: (...values: Values) => unknown) =>
  (...values: Values) => {
    try {
      work(...values)
    } catch (error) {
      fail(error)
    }
  }

export const later = (work: () => void, ms = 0) => machine.startTimer(guarded(work), ms, false)
export const pause = (ms: number) => new Promise<void>((resolve) => machine.startTimer(resolve, ms, false))

let modules: Partial<CallableModules> = {}

/** Tells the app's listeners of an event of the device. */
export const emitDevice = guarded((name: string, ...values: unknown[]) =>
  modules.RCTDeviceEventEmitter?.().emit(name, ...values),
)

export function installEngine() {
  for (const name of ABSENT) delete scope[name]
  for (const name of ABSENT_IN_INTL) delete (Intl as unknown as Record<string, unknown>)[name]

  const timer =
    (repeats: boolean) =>
    (work: Work, ms = 0, ...values: never[]) =>
      machine.startTimer(
        guarded(() => work(...values)),
        ms,
        repeats,
      )
  const frame = (work: (now: number) => void) => later(() => work(machine.now()), 16)
  let onUnhandled: ((id: number, error: unknown) => void) | undefined
  machine.onRejection((error) => {
    complain('unhandled promise', textOf(error))
    onUnhandled?.(0, error)
  })

  Object.assign(scope, {
    window: scope,
    global: scope,
    HermesInternal: {
      hasPromise: () => true,
      enablePromiseRejectionTracker(tracker: { onUnhandled: typeof onUnhandled }) {
        onUnhandled = tracker.onUnhandled
      },
      getRuntimeProperties: () => ({}),
    },
    TextEncoder: class {
      encode = (text = '') => Uint8Array.from(machine.toBytes(String(text)))
    },
    nativePerformanceNow: machine.now,
    nativeLoggingHook: machine.log,
    setTimeout: timer(false),
    setInterval: timer(true),
    clearTimeout: machine.stopTimer,
    clearInterval: machine.stopTimer,
    requestAnimationFrame: frame,
    cancelAnimationFrame: machine.stopTimer,
    RN$Bridgeless: true,
    // An error that nobody catches ends the app, as in a release. A development build would go on and show a report.
    RN$handleException(error: unknown, isFatal: boolean) {
      if (isFatal) {
        complain('crash', textOf(error))
        machine.end()
      }
      return isFatal
    },
    RN$registerCallableModule(name: keyof CallableModules, make: CallableModules['RCTDeviceEventEmitter']) {
      modules = { ...modules, [name]: make }
    },
  })
}
