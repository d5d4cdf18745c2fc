import { type ReactNode, useState } from 'react'
import { Animated, PanResponder, Platform, StyleSheet, View } from 'react-native'
import { NATIVE_DRIVER } from '../../ui/animation'

const MAX_ZOOM = 3

function createPinch() {
  const scale = new Animated.Value(1)
  const shift = new Animated.ValueXY()
  let firstSpread = 0
  const springBack = () => {
    firstSpread = 0
    const spring = { overshootClamping: true, useNativeDriver: NATIVE_DRIVER }
    Animated.spring(scale, { ...spring, toValue: 1 }).start()
    Animated.spring(shift, { ...spring, toValue: { x: 0, y: 0 } }).start()
  }
  const { panHandlers } = PanResponder.create({
    onStartShouldSetPanResponderCapture: ({ nativeEvent }) => nativeEvent.touches.length > 1,
    onPanResponderTerminationRequest: () => false,
    onPanResponderMove({ nativeEvent: { touches } }, { dx, dy }) {
      const [one, other] = [touches[0], touches[1]]
      if (!one || !other) return
      const spread = Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY)
      firstSpread ||= spread
      scale.setValue(Math.min(Math.max(spread / firstSpread, 1), MAX_ZOOM))
      shift.setValue({ x: dx, y: dy })
    },
    onPanResponderRelease: springBack,
    onPanResponderTerminate: springBack,
  })
  return { panHandlers, transform: [...shift.getTranslateTransform(), { scale }] }
}

/** Two fingers enlarge and move the content for as long as they are down. It fills its parent. */
export function PinchToZoom({ children }: { children: ReactNode }) {
  const [{ panHandlers, transform }] = useState(createPinch)
  return (
    <View {...panHandlers} style={styles.frame}>
      <Animated.View style={[StyleSheet.absoluteFill, { transform }]}>{children}</Animated.View>
    </View>
  )
}

// A pinch must not enlarge the page as well. React Native's types do not know this browser style.
const keepPinchInBrowser: object | false = Platform.OS === 'web' && { touchAction: 'pan-x pan-y' }

const styles = StyleSheet.create({ frame: { position: 'absolute', inset: 0, ...keepPinchInBrowser } })
