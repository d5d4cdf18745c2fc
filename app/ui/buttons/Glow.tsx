import { useEffect, useRef, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { GradientView } from '../../../device/screen/gradient'
import { useMayMove } from '../../../device/screen/motion'
import { loopAnimation, NATIVE_DRIVER } from '../animation'

const BAND_WIDTH = 90
const SWEEP_MS = 2000
const REST_MS = 5000

interface Props {
  borderRadius: number
  useNativeDriver?: boolean
}

/** A band of light that sweeps over its parent now and then. */
export function Glow({ borderRadius, useNativeDriver = true }: Props) {
  const offset = useRef(new Animated.Value(-BAND_WIDTH)).current
  const [width, setWidth] = useState(0)
  const mayMove = useMayMove()

  useEffect(() => {
    if (width === 0 || !mayMove) return
    const moveTo = (toValue: number, duration: number, delay = 0) =>
      Animated.timing(offset, {
        toValue,
        duration,
        delay,
        isInteraction: false,
        useNativeDriver: useNativeDriver && NATIVE_DRIVER,
      })
    const loop = loopAnimation(() =>
      Animated.sequence([moveTo(width, SWEEP_MS), moveTo(-BAND_WIDTH, 0, REST_MS)]),
    )
    loop.start()
    return loop.stop
  }, [offset, width, mayMove, useNativeDriver])

  return (
    <View
      style={[styles.layer, { borderRadius }]}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      <Animated.View style={[styles.band, { transform: [{ translateX: offset }] }]}>
        <GradientView
          style={StyleSheet.absoluteFill}
          colors={['rgba(255,255,255,0)', 'rgba(255,255,255,0.7)', 'rgba(255,255,255,0)']}
          locations={[0, 0.5, 1]}
          start={{ x: 0, y: 0.5 }}
          end={{ x: 1, y: 0.5 }}
        />
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', inset: 0, overflow: 'hidden', pointerEvents: 'none' },
  band: { width: BAND_WIDTH, height: '100%' },
})
