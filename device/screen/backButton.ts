import type { Subscription } from '../core/emitter'
import { deviceState, facility } from '../core/facility'
import { SHIELD_MS } from '../input/doubleTap'
import { signals } from '../phone/system/signals'

const listeners = deviceState(() => {
  const newestFirst: { handler: () => boolean }[] = []
  let lastPressAt = 0
  signals.watchBackButton(() => {
    // So soon after the last press nobody can have seen what it did.
    if (Date.now() - lastPressAt < SHIELD_MS) return true
    lastPressAt = Date.now()
    return [...newestFirst].some(({ handler }) => handler())
  })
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
