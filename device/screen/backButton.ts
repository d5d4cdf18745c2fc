import type { Subscription } from '../core/emitter'
import { deviceState, facility } from '../core/facility'
import { signals } from '../phone/system/signals'

const listeners = deviceState(() => {
  const newestFirst: { handler: () => boolean }[] = []
  signals.watchBackButton(() => [...newestFirst].some(({ handler }) => handler()))
  return newestFirst
})

export const BackButton = facility('BackButton', {
  /** The handler answers true when it consumed the press. A press that nobody consumes leaves the app. */
  addListener(handler: () => boolean): Subscription {
    const list = listeners()
    const listener = { handler }
    list.unshift(listener)
    return {
      remove() {
        if (list.includes(listener)) list.splice(list.indexOf(listener), 1)
      },
    }
  },
})
