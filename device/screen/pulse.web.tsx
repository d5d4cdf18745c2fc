import { useEffect, useRef } from 'react'
import { View } from 'react-native'
import type { PulseProps } from './pulse'

export function Pulse({ to, ms, isStill, ...props }: PulseProps) {
  const view = useRef<View & HTMLElement>(null)
  useEffect(() => {
    if (isStill || !view.current?.animate || matchMedia('(prefers-reduced-motion)').matches) return
    const pulse = view.current.animate(
      { opacity: [1, to] },
      { duration: ms, easing: 'ease-in-out', direction: 'alternate', iterations: Infinity },
    )
    return () => pulse.cancel()
  }, [to, ms, isStill])
  return <View ref={view} {...props} />
}
