import { useLayoutEffect } from 'react'
import { shieldLastTap } from './tapShield'

/** Shields the spot of the last tap whenever a part of the screen becomes active or ceases to be. */
export function useTapShield(isActive: boolean): void {
  useLayoutEffect(() => {
    if (!isActive) return
    shieldLastTap()
    return shieldLastTap
  }, [isActive])
}
