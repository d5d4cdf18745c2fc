import { eventBus } from './eventBus'
import { ACTION_PRESS_FAILED } from './eventNames'

/** Takes what the handler of a press answers. When that is a promise and fails, the person hears of it. */
export function pressed<Outcome>(outcome: Outcome): Outcome {
  if (outcome instanceof Promise) void outcome.catch((failure) => eventBus.emit(ACTION_PRESS_FAILED, failure))
  return outcome
}
