/*
 * Turns touches into a scale and a shift for one picture. The pan responder sends pinches and
 * drags to `onMove`, the `Touchable` sends taps to `onTap`, and both end in `zoomTo`, which limits
 * the wanted zoom, stores it and writes it to the animated values. Touches arrive as page
 * positions while a zoom counts from the centre of the box, so the box has to be measured before
 * they are converted. `zoom` holds the exact figures; the state holds only whether the picture is
 * enlarged.
 */
import { createRef, PureComponent } from 'react'
import {
  Animated,
  type GestureResponderEvent,
  Image,
  type ImageSourcePropType,
  PanResponder,
  Platform,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { ignore } from '../../../device/core/settling'
import { TLNImageView } from '../../../device/media/image'
import { NATIVE_DRIVER } from '../animation'
import { Touchable } from '../Touchable'
import { keepInBox, moveZoom, type Point, type Size, UNZOOMED, type Zoom } from './zoom'

const DOUBLE_TAP_MS = 250
const DOUBLE_TAP_SCALE = 2.5
/** A finger that has moved less is still tapping. */
const TAP_SLOP = 6
/** A browser reports the end of a drag with the mouse as a click, too. */
const CLICK_AFTER_DRAG_MS = 50

interface Props {
  source: ImageSourcePropType
  accessibilityLabel: string
  resizeMode?: 'contain' | 'cover'
  style?: StyleProp<ViewStyle>
  /** Once for each single tap, when no second one has followed. */
  onPress?(): void
}

/**
 * The midpoint of the first two fingers and their distance apart; `onMove` compares each with the
 * one before.
 */
interface Grip extends Point {
  fingers: number
  spread: number
}

export const uriOf = (source: ImageSourcePropType | undefined) =>
  typeof source === 'object' && 'uri' in source ? source.uri : undefined

/** Two fingers or a double tap zoom; one finger moves the enlarged picture. */
export class ZoomableImage extends PureComponent<Props, { isZoomed: boolean }> {
  override state = { isZoomed: false }
  private view = createRef<View>()
  private box: Size = { width: 1, height: 1 }
  private centre: Point = { x: 0, y: 0 }
  /**
   * Stays undefined for `cover`, for a picture without an address and until its size is known.
   */
  private picture?: Size
  private zoom = UNZOOMED
  private grip?: Grip
  private releasedAt = 0
  private singleTap?: ReturnType<typeof setTimeout>
  private values = { scale: new Animated.Value(1), x: new Animated.Value(0), y: new Animated.Value(0) }

  private gestures = PanResponder.create({
    // Measures at each start of a touch, as the view may have moved on screen without a new
    // layout. One finger is not claimed here, so it can still become a tap.
    onStartShouldSetPanResponderCapture: ({ nativeEvent }) => {
      this.measure()
      return nativeEvent.touches.length > 1
    },
    // A drag of 3 by 4 is 5 long and still a tap; one of 6 by 8 is 10 long and moves an enlarged
    // picture. At normal size one finger is left to the views around, such as a pager.
    onMoveShouldSetPanResponderCapture: ({ nativeEvent }, { dx, dy }) =>
      nativeEvent.touches.length > 1 || (this.state.isZoomed && Math.hypot(dx, dy) > TAP_SLOP),
    // Keeps a running gesture from being handed to a view that asks for it midway.
    onPanResponderTerminationRequest: () => false,
    onPanResponderGrant: (event) => this.onMove(event),
    onPanResponderMove: (event) => this.onMove(event),
    onPanResponderRelease: () => this.onRelease(),
    onPanResponderTerminate: () => this.onRelease(),
  })

  override componentWillUnmount() {
    clearTimeout(this.singleTap)
  }

  private measure = () =>
    this.view.current?.measureInWindow((x, y, width, height) => {
      this.box = { width, height }
      this.centre = { x: x + width / 2, y: y + height / 2 }
    })

  private fromCentre = ({ x, y }: Point) => ({ x: x - this.centre.x, y: y - this.centre.y })

  private onLoad = () => {
    const uri = uriOf(this.props.source)
    if (!uri || this.props.resizeMode === 'cover') return
    const keep = (width: number, height: number) => {
      this.picture = { width, height }
    }
    Image.getSize(uri, keep, ignore)
  }

  /**
   * Only a double tap animates. During a gesture the values are set at once, so that the picture
   * keeps up with the fingers.
   */
  private zoomTo(wanted: Zoom, animated: boolean) {
    this.zoom = keepInBox(wanted, this.box, this.picture)
    this.setState({ isZoomed: this.zoom.scale > 1 })
    for (const name of ['scale', 'x', 'y'] as const) {
      const toValue = this.zoom[name]
      if (animated)
        Animated.timing(this.values[name], { toValue, duration: 200, useNativeDriver: NATIVE_DRIVER }).start()
      else this.values[name].setValue(toValue)
    }
  }

  private onMove({ nativeEvent: { touches } }: GestureResponderEvent) {
    // With one finger `second` is `first`: the midpoint is that finger, and the distance of 0
    // becomes 1, which gives a factor of 1 and a pure shift.
    const [first, second = first] = touches
    if (!first || !second) return
    const before = this.grip
    const grip = {
      fingers: touches.length,
      x: (first.pageX + second.pageX) / 2,
      y: (first.pageY + second.pageY) / 2,
      spread: Math.hypot(first.pageX - second.pageX, first.pageY - second.pageY) || 1,
    }
    this.grip = grip
    // When a finger lands or lifts, the midpoint jumps, so that event only stores a new grip.
    // Otherwise fingers going from 100 to 150 apart enlarge by 1.5.
    if (before?.fingers === grip.fingers)
      this.zoomTo(
        moveZoom(this.zoom, this.fromCentre(before), this.fromCentre(grip), grip.spread / before.spread),
        false,
      )
  }

  private onRelease() {
    // Without this, the next gesture would be compared with the place where the last one ended.
    this.grip = undefined
    this.releasedAt = Date.now()
  }

  private onTap = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    if (Date.now() - this.releasedAt < CLICK_AFTER_DRAG_MS) return
    // The first tap only starts the timer. A second one before it fires cancels it and zooms, so
    // `onPress` runs `DOUBLE_TAP_MS` late and not at all for a double tap.
    if (this.singleTap === undefined) {
      this.singleTap = setTimeout(this.onSingleTap, DOUBLE_TAP_MS)
      return
    }
    clearTimeout(this.singleTap)
    this.singleTap = undefined
    // A press by keyboard has no place.
    const spot = pageX ? this.fromCentre({ x: pageX, y: pageY }) : UNZOOMED
    // `UNZOOMED` also serves as a point, the centre. A double tap 40 to the right of it asks for a
    // shift of 40 - 40 × 2.5 = -60, which keeps the tapped spot in place, before `zoomTo` applies
    // the limits.
    this.zoomTo(this.state.isZoomed ? UNZOOMED : moveZoom(UNZOOMED, spot, spot, DOUBLE_TAP_SCALE), true)
  }

  private onSingleTap = () => {
    this.singleTap = undefined
    this.props.onPress?.()
  }

  override render() {
    const { source, accessibilityLabel, resizeMode = 'contain', style } = this.props
    const { scale, x, y } = this.values
    // The browser may swipe a pager around the picture only for as long as that is not enlarged.
    const touches: object | false = Platform.OS === 'web' && {
      touchAction: this.state.isZoomed ? 'none' : 'pan-x',
    }
    return (
      <View
        ref={this.view}
        collapsable={false}
        {...this.gestures.panHandlers}
        style={[styles.box, style]}
        onLayout={this.measure}
      >
        <Touchable
          accessibilityLabel={accessibilityLabel}
          feedback="none"
          style={[styles.fill, touches]}
          onPress={this.onTap}
        >
          <Animated.View
            style={[
              styles.fill,
              styles.picture,
              { transform: [{ translateX: x }, { translateY: y }, { scale }] },
            ]}
          >
            <TLNImageView source={source} resizeMode={resizeMode} style={styles.fill} onLoad={this.onLoad} />
          </Animated.View>
        </Touchable>
      </View>
    )
  }
}

const styles = StyleSheet.create({
  box: { overflow: 'hidden' },
  fill: { flex: 1, outlineOffset: -2 },
  picture: { pointerEvents: 'none' },
})
