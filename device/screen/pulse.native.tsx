import { useEffect, useState } from 'react'
import { Animated } from 'react-native'
import { useMayMove } from './motion'
import type { PulseProps } from './pulse'

export function Pulse({ to, ms, isStill, style, ...props }: PulseProps) {
  const [opacity] = useState(() => new Animated.Value(1))
  const mayMove = useMayMove()
  useEffect(() => {
    if (isStill || !mayMove) return
    const fadeTo = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: ms, isInteraction: false, useNativeDriver: true })
    const pulse = Animated.loop(Animated.sequence([fadeTo(to), fadeTo(1)]))
    pulse.start()
    return pulse.stop
  }, [opacity, to, ms, isStill, mayMove])
  return <Animated.View {...props} style={[style, { opacity }]} />
}
