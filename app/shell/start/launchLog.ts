import { addLaunchAppLog } from '../../data/appLevel/appAction'
import { store } from '../../store/currentStore'
import { crashReporter } from '../../store/tracking/crashReporter'

/** Notes a step of the start: for the report of a start that got stuck, and as a mark for profilers. */
export function logLaunch(line: string): void {
  performance.mark(line)
  store.dispatch(addLaunchAppLog(line))
}

/** For a step that the app can do without: its failure is reported, and the answer is then undefined. */
export async function reportingFailure<Result>(
  lineTag: string,
  work: () => Result | Promise<Result>,
): Promise<Result | undefined> {
  try {
    return await work()
  } catch (failure) {
    crashReporter.captureExceptionWithLineTag(failure, lineTag)
    return undefined
  }
}
