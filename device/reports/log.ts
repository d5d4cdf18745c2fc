import { deviceState, facility } from '../core/facility'
import { redact } from './redact'

const KEPT_LINES = 500

export const loggedLines = deviceState((): string[] => [])

export const LogModule = facility('LogModule', {
  log(line: string) {
    const lines = loggedLines()
    if (lines.push(redact(line)) > KEPT_LINES) lines.shift()
    if (__DEV__) console.log(lines.at(-1))
  },
})
