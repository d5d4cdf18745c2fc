import { useEffect, useState } from 'react'
import { AccessibilityInfo } from 'react-native'

/** False for a person who has asked the system for less motion, and until that is known. */
export function useMayMove() {
  const [mayMove, setMayMove] = useState(false)
  useEffect(() => void AccessibilityInfo.isReduceMotionEnabled().then((is) => setMayMove(!is)), [])
  return mayMove
}
