import { Component } from 'react'
import {
  type GestureResponderEvent,
  PanResponder,
  type PanResponderGestureState,
  StyleSheet,
  View,
} from 'react-native'
import { LOOKS } from './looks'
import type { MapSurfaceProps } from './mapSurface'
import {
  type Camera,
  type Coordinate,
  cameraOn,
  dragged,
  isSameView,
  offsetOf,
  pointsPerMetre,
  regionOf,
} from './regions'

/** A finger that has moved less is still tapping. */
const TAP_SLOP = 6
const ORIGIN = { latitude: 0, longitude: 0 }

/** Where the grid's lines cross a side, so that one of them would run through `anchor`. */
function linesAlong(length: number, anchor: number): number[] {
  const first = (anchor + length / 2) % LOOKS.gridStep
  return Array.from(
    { length: Math.ceil(length / LOOKS.gridStep) + 1 },
    (_, line) => first + line * LOOKS.gridStep,
  )
}

/** A map that needs no network: a grid with the circles and the person's own position on it. */
export class PlainMap extends Component<MapSurfaceProps, { camera: Camera }> {
  override state = { camera: cameraOn(this.props.region, this.props.size) }
  private grip?: { fingers: number; x: number; y: number; spread: number }

  private gestures = PanResponder.create({
    onStartShouldSetPanResponder: () => true,
    onPanResponderGrant: (event) => this.onMove(event),
    onPanResponderMove: (event) => this.onMove(event),
    onPanResponderRelease: (_, gesture) => this.onRelease(gesture),
    onPanResponderTerminationRequest: () => false,
  })

  override componentDidUpdate(before: MapSurfaceProps) {
    const { region, size } = this.props
    const camera = cameraOn(region, size)
    if (!isSameView(camera, cameraOn(before.region, size))) this.setState({ camera })
  }

  private report = (event: 'onRegionChange' | 'onRegionChangeComplete') =>
    this.props[event]?.(regionOf(this.state.camera, this.props.size))

  private onMove({ nativeEvent: { touches } }: GestureResponderEvent) {
    const [first, second = first] = touches
    if (!first || !second) return
    const { liteMode, scrollEnabled = true, zoomEnabled = true } = this.props
    const before = this.grip
    const grip = {
      fingers: touches.length,
      x: scrollEnabled ? (first.pageX + second.pageX) / 2 : 0,
      y: scrollEnabled ? (first.pageY + second.pageY) / 2 : 0,
      spread: (zoomEnabled && Math.hypot(first.pageX - second.pageX, first.pageY - second.pageY)) || 1,
    }
    this.grip = grip
    if (liteMode || before?.fingers !== grip.fingers) return
    this.setState(
      ({ camera }) => ({
        camera: dragged(camera, grip.x - before.x, grip.y - before.y, grip.spread / before.spread),
      }),
      () => this.report('onRegionChange'),
    )
  }

  private onRelease({ dx, dy }: PanResponderGestureState) {
    if (this.grip?.fingers === 1 && Math.hypot(dx, dy) < TAP_SLOP) this.props.onPress?.()
    this.grip = undefined
    this.report('onRegionChangeComplete')
  }

  private discAt(place: Coordinate, radius: number) {
    const { x, y } = offsetOf(place, this.state.camera)
    const { width, height } = this.props.size
    const corner = { left: width / 2 + x - radius, top: height / 2 + y - radius }
    return { ...corner, width: 2 * radius, height: 2 * radius, borderRadius: radius }
  }

  override render() {
    const { size, circles, ownPosition, liteMode, onPress } = this.props
    const { camera } = this.state
    const anchor = offsetOf(ORIGIN, camera)
    return (
      <View style={StyleSheet.absoluteFill} {...((!liteMode || onPress) && this.gestures.panHandlers)}>
        <View style={styles.drawing}>
          {linesAlong(size.width, anchor.x).map((left) => (
            <View key={left} style={[styles.line, { left, width: 1, height: '100%' }]} />
          ))}
          {linesAlong(size.height, anchor.y).map((top) => (
            <View key={top} style={[styles.line, { top, height: 1, width: '100%' }]} />
          ))}
          {circles.map(({ center, radius, strokeWidth = 1, fillColor }) => (
            <View
              key={`${center.latitude} ${center.longitude} ${radius}`}
              style={[
                styles.circle,
                this.discAt(center, radius * pointsPerMetre(center, camera)),
                { borderWidth: Math.round(strokeWidth), backgroundColor: fillColor },
              ]}
            />
          ))}
          {ownPosition && (
            <View style={[styles.ownPosition, this.discAt(ownPosition, LOOKS.ownPositionRadius)]} />
          )}
        </View>
      </View>
    )
  }
}

const styles = StyleSheet.create({
  drawing: { flex: 1, pointerEvents: 'none' },
  line: { position: 'absolute', backgroundColor: LOOKS.gridLine },
  circle: { position: 'absolute', borderColor: LOOKS.circleEdge },
  ownPosition: {
    position: 'absolute',
    borderWidth: 2,
    borderColor: 'white',
    backgroundColor: LOOKS.ownPosition,
  },
})
