import { useEffect, useRef } from 'react'
import { View } from 'react-native'
import { useMayMove } from './motion'
import type { PulseProps } from './pulse'

export function Pulse({ to, ms, isStill, ...props }: PulseProps) {
  const view = useRef<View & HTMLElement>(null)
  const mayMove = useMayMove()
  useEffect(() => {
    if (isStill || !mayMove || !view.current?.animate) return
    const pulse = view.current.animate(
      { opacity: [1, to] },
      { duration: ms, easing: 'ease-in-out', direction: 'alternate', iterations: Infinity },
    )
    return () => pulse.cancel()
  }, [to, ms, isStill, mayMove])
  return <View ref={view} {...props} />
}
