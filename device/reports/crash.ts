import { parseAddress } from '../core/address'
import { deviceState, facility } from '../core/facility'
import { uuid } from '../core/ids'
import { settings } from '../core/settings'
import { ignore } from '../core/settling'
import { signals } from '../phone/system/signals'
import { lastWords } from '../storage/system/storage'
import { redact } from './redact'

const state = deviceState((): { dsn?: string; context: object; isInstalled?: boolean } => ({ context: {} }))

const LONGEST_TEXT = 1500

/** The back end takes no long reports, and what has gone wrong stands at the beginning. */
const shortened = (report: unknown) =>
  JSON.parse(
    JSON.stringify(report, (_, value) => (typeof value === 'string' ? value.slice(0, LONGEST_TEXT) : value)),
  )

/** A DSN reads `https://<key>@<host>/<project>`. */
async function sendToService(dsn: string, report: unknown) {
  const { scheme, host: account, path } = parseAddress(dsn)
  const [, key, host] = /^([^:@]*)[^@]*@(.+)$/.exec(account) ?? []
  const store = path.replace(/\/([^/]+)\/?$/, '/api/$1/store/')
  await fetch(`${scheme}://${host}${store}?sentry_version=7&sentry_key=${key}`, {
    method: 'POST',
    body: JSON.stringify(report),
  })
}

const reportOf = (members: object, extra?: object) =>
  shortened(
    redact({
      event_id: uuid().replace(/-/g, ''),
      timestamp: Date.now() / 1000,
      platform: 'javascript',
      ...members,
      extra: { ...state().context, ...extra },
    }),
  )

function reportOfException(value: unknown, extra?: object) {
  const error = value instanceof Error ? value : undefined
  const text = error?.message ?? (typeof value === 'string' ? value : JSON.stringify(redact(value)))
  return reportOf(
    { level: 'error', exception: { values: [{ type: error?.name ?? 'Error', value: text }] } },
    { stack: error?.stack, ...extra },
  )
}

async function send(report: unknown) {
  const { dsn } = state()
  if (dsn === undefined || settings().disableCrashReports) return
  await (dsn ? sendToService(dsn, report) : settings().call('crash', { method: 'POST', body: report }))
}

const captureException = (value: unknown, { extra }: { extra?: object } = {}) =>
  void send(reportOfException(value, extra)).catch(ignore)

function onUnhandledError(error: unknown, endsApp: boolean) {
  if (!endsApp) captureException(error)
  else if (!settings().disableCrashReports) lastWords.write(JSON.stringify(reportOfException(error)))
}

/** What ended the last run. It is kept until it has arrived. */
async function sendLastWords() {
  const text = await lastWords.read()
  if (!text) return
  await send(JSON.parse(text))
  lastWords.forget()
}

export const crashClient = facility('crashClient', {
  /** Nothing is sent before this. Without a DSN the reports go to the app's own back end. */
  configure(dsn = settings().getSentryEndPoint) {
    state().dsn = dsn
    sendLastWords().catch(ignore)
  },
  /** From now on errors that nobody caught are reported too. */
  install() {
    if (!state().isInstalled) signals.watchUnhandledErrors(onUnhandledError)
    state().isInstalled = true
  },
  setContext(members: object) {
    Object.assign(state().context, members)
  },
  captureException,
  captureMessage: (message: string, { level = 'info' }: { level?: string } = {}) =>
    void send(reportOf({ message, level })).catch(ignore),
  wrap:
    <Args extends unknown[], Result>(work: (...args: Args) => Result) =>
    (...args: Args) => {
      try {
        return work(...args)
      } catch (error) {
        captureException(error)
        throw error
      }
    },
})
