import { useLayoutEffect } from 'react'
import { shieldLastTap } from './tapShield'

/** For a part of the screen that takes taps while it is active: its coming and its going both shield the last tap. */
export function useTapShield(isActive: boolean): void {
  useLayoutEffect(() => {
    if (!isActive) return
    shieldLastTap()
    return shieldLastTap
  }, [isActive])
}
