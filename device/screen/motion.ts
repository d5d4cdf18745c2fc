import { useSyncExternalStore } from 'react'
import { AccessibilityInfo } from 'react-native'
import { deviceState } from '../core/facility'

const preference = deviceState(() => {
  const current = { mayMove: false, listeners: new Set<() => void>() }
  const onReduced = (isReduced: boolean) => {
    current.mayMove = !isReduced
    for (const listener of current.listeners) listener()
  }
  void AccessibilityInfo.isReduceMotionEnabled().then(onReduced)
  AccessibilityInfo.addEventListener('reduceMotionChanged', onReduced)
  return current
})

/** False for a person who has asked the system for less motion, and until that is known. */
export const mayMove = () => preference().mayMove

function subscribe(listener: () => void) {
  const { listeners } = preference()
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const useMayMove = () => useSyncExternalStore(subscribe, mayMove)
