import { useEffect, useState, useSyncExternalStore } from 'react'
import { Animated, Easing, Image, type ImageSourcePropType, Platform, StyleSheet, View } from 'react-native'
import { useMayMove } from '../screen/motion'
import { setStatusBar } from '../screen/system/statusBar'
import { FIRST_LOOK, type SplashLook, splash, TRANSITION_MS } from './splashState'
import { hideSystemSplash } from './system/systemSplash'

/**
 * As large as the mark in the still pictures of public/index.html and app.config.ts, from which this splash takes over.
 */
const MARK_SIDE = 96
const RING_SIDE = 440
const RING_MS = 2400
const RING_STARTS = [0, 1 / 3, 2 / 3]
const MAP_MS = 600
/** The still picture serves until something moves, but no longer than this: it would cover an alert. */
const LONGEST_STILL_MS = 800

const useNativeDriver = Platform.OS !== 'web'

interface Props {
  label: string
  colour: string
  /** Stands on the colour. */
  mark: ImageSourcePropType
  /** Stands on the map. */
  mapMark: ImageSourcePropType
}

const subscribe = (onChange: () => void) => splash().events.addListener('change', onChange).remove

/** Draws the splash over its parent: the mark, a radar around it, the map, and the closing. */
export function SplashOverlay(props: Props) {
  const look = useSyncExternalStore(subscribe, () => splash().look)
  const [isOverdue, setOverdue] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setOverdue, LONGEST_STILL_MS, true)
    return () => clearTimeout(timer)
  }, [])
  const isStill = look === FIRST_LOOK && !isOverdue
  return isStill || look.phase === 'gone' ? null : <Splash {...props} {...look} />
}

/** A value that glides to its target whenever that changes. */
function useGlide(target: number, duration: number, start = 0) {
  const [value] = useState(() => new Animated.Value(start))
  useEffect(() => {
    const easing = Easing.inOut(Easing.cubic)
    const glide = Animated.timing(value, { toValue: target, duration, easing, useNativeDriver })
    glide.start()
    return glide.stop
  }, [value, target, duration])
  return value
}

const between = (value: Animated.Value, from: number, to: number) =>
  value.interpolate({ inputRange: [0, 1], outputRange: [from, to] })

function Splash({ label, colour, mark, mapMark, phase, hasRadar, mapUrl }: Props & SplashLook) {
  const [isMapLoaded, setMapLoaded] = useState(false)
  const mayMove = useMayMove()
  const isClosing = phase === 'fadeOut' || phase === 'zoomOut'
  const opacity = useGlide(
    isClosing ? 0 : 1,
    TRANSITION_MS[isClosing ? phase : 'fadeIn'],
    phase === 'fadeIn' ? 0 : 1,
  )
  const zoom = useGlide(phase === 'zoomOut' && mayMove ? 1 : 0, TRANSITION_MS.zoomOut)
  const map = useGlide(isMapLoaded ? 1 : 0, MAP_MS)

  useEffect(() => {
    setStatusBar({ style: 'light', colour })
    return () => {
      hideSystemSplash()
      setStatusBar({ style: 'dark', colour: '#FFFFFF' })
    }
  }, [colour])

  // On the map the mark is a pin, whose tip stands on the middle.
  const pin = [{ translateY: between(map, 0, -0.32 * MARK_SIDE) }, { scale: between(map, 1, 0.7) }]
  return (
    <Animated.View
      role="progressbar"
      aria-label={label}
      style={[styles.splash, { backgroundColor: colour, opacity }]}
    >
      <Animated.View style={[styles.centred, { transform: [{ scale: between(zoom, 1, 1.6) }] }]}>
        {hasRadar && mayMove && !isClosing && <Radar colour="#FFFFFF" />}
        {mapUrl && (
          <Animated.View style={[styles.centred, { opacity: map }]}>
            <Image source={{ uri: mapUrl }} style={styles.fill} onLoad={() => setMapLoaded(true)} />
            {mayMove && <Radar colour={colour} />}
          </Animated.View>
        )}
        <Animated.View style={[styles.mark, { transform: pin }]}>
          <Image source={mark} style={styles.fill} fadeDuration={0} onLoadEnd={hideSystemSplash} />
          <Animated.Image source={mapMark} style={[styles.fill, { opacity: map }]} />
        </Animated.View>
      </Animated.View>
    </Animated.View>
  )
}

const Radar = ({ colour }: { colour: string }) =>
  RING_STARTS.map((start) => <Ring key={start} colour={colour} delay={start * RING_MS} />)

function Ring({ colour, delay }: { colour: string; delay: number }) {
  const [spread] = useState(() => new Animated.Value(0))
  useEffect(() => {
    const easing = Easing.out(Easing.quad)
    const wave = Animated.timing(spread, { toValue: 1, duration: RING_MS, easing, useNativeDriver })
    const waves = Animated.sequence([Animated.delay(delay), Animated.loop(wave)])
    waves.start()
    return waves.stop
  }, [spread, delay])

  const opacity = spread.interpolate({ inputRange: [0, 0.15, 1], outputRange: [0, 0.9, 0] })
  return (
    <Animated.View
      style={[
        styles.ring,
        { borderColor: colour, opacity, transform: [{ scale: between(spread, 0.05, 1) }] },
      ]}
    >
      <View style={[styles.fill, styles.ringGround, { backgroundColor: colour }]} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  splash: { position: 'absolute', inset: 0, overflow: 'hidden', zIndex: 900 },
  centred: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center' },
  fill: { position: 'absolute', width: '100%', height: '100%' },
  mark: { width: MARK_SIDE, height: MARK_SIDE },
  ring: {
    position: 'absolute',
    width: RING_SIDE,
    height: RING_SIDE,
    borderRadius: RING_SIDE / 2,
    borderWidth: 2,
  },
  ringGround: { borderRadius: RING_SIDE / 2, opacity: 0.25 },
})
