import { type ReactNode, useEffect, useState } from 'react'
import { Animated, type StyleProp, type ViewStyle } from 'react-native'
import { NATIVE_DRIVER } from '../ui/animation'

const FADE = { duration: 250, isInteraction: false, useNativeDriver: NATIVE_DRIVER }

/** Fades in and out. What has faded out is gone, also for the keyboard and for assistive technology. */
export function Fading({
  isShown,
  style,
  children,
}: {
  isShown: boolean
  style?: StyleProp<ViewStyle>
  children: ReactNode
}) {
  const [opacity] = useState(() => new Animated.Value(Number(isShown)))
  const [wasShown, setWasShown] = useState(isShown)
  useEffect(() => {
    if (isShown) setWasShown(true)
    const fade = Animated.timing(opacity, { ...FADE, toValue: Number(isShown) })
    fade.start(({ finished }) => finished && setWasShown(isShown))
    return () => fade.stop()
  }, [opacity, isShown])
  return (isShown || wasShown) && <Animated.View style={[style, { opacity }]}>{children}</Animated.View>
}
