import { deviceInformation } from '../../../device/phone/platform'
import { crashClient } from '../../../device/reports/crash'
import { LogModule } from '../../../device/reports/log'
import { redact } from '../../../device/reports/redact'
import { appConfig } from '../../config/appConfig'
import { inBackground } from '../inBackground'
import { storage } from '../storage/storage'

type Members = Record<string, unknown>

function attempt(describe: () => string | undefined): string | undefined {
  try {
    return describe()
  } catch {
    return undefined
  }
}

/** Several texts for a thrown value, which may be anything: between them they make any value readable. */
const representationsOf = (value: unknown) => ({
  reprStringConstructor: attempt(() => String(value)),
  reprToString: attempt(() => value?.toString()),
  // `redact` knows secrets by the names of their members, so it must run before those become one text.
  reprJson: attempt(() => JSON.stringify(redact(value))),
  reprTypeOf: typeof value,
  reprObjectToString: Object.prototype.toString.call(value),
})

function capture(exception: unknown, value: unknown, members: Members): void {
  const representations = representationsOf(value)
  const extra = { ...members, ...representations }
  const line =
    attempt(() => JSON.stringify(redact({ anything: value, ...extra }))) ?? JSON.stringify(representations)
  LogModule.log(line)
  inBackground(() => crashClient.captureException(exception, { extra }))
}

export const crashReporter = {
  /** Called once at the start. Until it has finished, captures reach the log only. */
  async install(): Promise<void> {
    if (appConfig.disableCrashReports) return
    crashClient.install()
    const [app_version, app_build_number, device_model, device_system_version] = await Promise.all([
      deviceInformation.getAppVersion(),
      deviceInformation.getBuildNumber(),
      deviceInformation.getModel(),
      deviceInformation.getSystemVersion(),
    ])
    crashClient.configure(appConfig.getSentryEndPoint)
    crashClient.setContext({ app_version, app_build_number, device_model, device_system_version })
    try {
      crashClient.setContext({ app_versions_history: await storage.getAppVersionsHistory() })
    } catch {
      console.warn('Crash reports go without the history of app versions')
    }
  },

  /** `lineTag` names the place, as "<Component>#<method>#<step>"; reports are grouped by it. */
  captureExceptionWithLineTag: (value: unknown, lineTag: string, extra: Members = {}) =>
    capture(lineTag, value, { ...extra, lineTag }),

  captureExceptionWithAnything: (value: unknown, extra: Members = {}) => capture(value, value, extra),

  sendLog: (message: string, options: { level: 'info' | 'warning' | 'error' }) =>
    inBackground(() => crashClient.captureMessage(message, options)),

  /** Adds to the context of every later report. */
  setExtraContext: (members: Members) => crashClient.setContext(members),
}
