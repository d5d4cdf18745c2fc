import { Component, type ReactNode } from 'react'
import { Animated, Easing, PanResponder, StyleSheet, View } from 'react-native'
import { deviceInformation } from '../../../device/phone/platform'
import { beginInteraction } from '../../../device/screen/interactions'
import { Layer } from '../../../device/screen/layer'
import { mayMove } from '../../../device/screen/motion'
import { NavigationTypes } from '../../navigation/navigation'
import { navigationEventEmitter } from '../../navigation/navigationEvents'
import { action } from '../../store/action'
import { store } from '../../store/currentStore'
import { NAVIGATION_PAN_RESPONDER_RELEASE } from '../../store/eventNames'
import { NATIVE_DRIVER } from '../../ui/animation'
import { color } from '../../ui/theme'

const TRANSITION_MS = 250
/**
 * By this time a slide has gone nine tenths of its way. Input is let through again, so that nobody waits for the rest.
 */
const NEARLY_THERE_MS = 135
/** A back swipe starts this close to the left edge. */
const SWIPE_EDGE = 32
/** Points a millisecond; a swipe this fast counts however short it is. */
const FLING_SPEED = 0.5

interface Keyed {
  key: string
}

interface Props<Item> {
  /** From bottom to top. */
  items: readonly Item[]
  from: 'right' | 'bottom'
  renderItem(item: Item, index: number): ReactNode
  /** Lets a swipe from the left edge take the top item away. */
  onSwipeBack?: () => void
}

/** The one item that is on its way. `progress` runs from 0, outside the window, to 1, in place. */
interface Movement<Item> {
  kind: 'entering' | 'leaving' | 'dragged'
  item: Item
  progress: Animated.Value
}

interface State<Item> {
  items: readonly Item[]
  movement: Movement<Item> | null
  /** The last movement that has let input through again. */
  nearlyThere?: Movement<Item>
}

/** Draws items over each other and slides the top one in or out when it changes. Covered items stay mounted. */
export class SlidingStack<Item extends Keyed> extends Component<Props<Item>, State<Item>> {
  override state: State<Item> = { items: this.props.items, movement: null }

  static getDerivedStateFromProps({ items }: Props<Keyed>, state: State<Keyed>): State<Keyed> {
    const [before, now] = [state.items.at(-1), items.at(-1)]
    if (!before || !now || before.key === now.key) return { ...state, items }
    if (items.some(({ key }) => key === before.key))
      return { items, movement: { kind: 'entering', item: now, progress: new Animated.Value(0) } }
    if (!state.items.some(({ key }) => key === now.key)) return { items, movement: null }
    const progress = state.movement?.item.key === before.key ? state.movement.progress : new Animated.Value(1)
    return { items, movement: { kind: 'leaving', item: before, progress } }
  }

  override componentDidUpdate(_: Props<Item>, before: State<Item>) {
    const { movement } = this.state
    if (movement === before.movement) return
    before.movement?.progress.stopAnimation()
    if (movement && movement.kind !== 'dragged') this.animate(movement)
  }

  override componentWillUnmount() {
    this.state.movement?.progress.stopAnimation()
  }

  private animate(movement: Movement<Item>) {
    const endInteraction = beginInteraction()
    store.dispatch(action(NavigationTypes.TRANSITION_START))
    let isHolding = true
    const letInputThrough = () => {
      if (isHolding) store.dispatch(action(NavigationTypes.TRANSITION_END))
      isHolding = false
    }
    const timer = setTimeout(() => {
      letInputThrough()
      this.setState({ nearlyThere: movement })
    }, NEARLY_THERE_MS)
    const toValue = movement.kind === 'entering' ? 1 : 0
    // With reduced motion the item is in place at once. Input still has to wait, or a double tap would go back twice.
    if (!mayMove()) movement.progress.setValue(toValue)
    Animated.timing(movement.progress, {
      toValue,
      duration: TRANSITION_MS,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: NATIVE_DRIVER,
    }).start(() => {
      clearTimeout(timer)
      endInteraction()
      letInputThrough()
      this.setState((state) => (state.movement === movement ? { movement: null } : null))
    })
  }

  private get isSliding() {
    const { movement, nearlyThere } = this.state
    return movement !== null && movement.kind !== 'dragged' && movement !== nearlyThere
  }

  private readonly swipe = PanResponder.create({
    onMoveShouldSetPanResponderCapture: (_, { dx, dy, moveX }) =>
      Boolean(this.props.onSwipeBack) &&
      this.props.items.length > 1 &&
      !this.isSliding &&
      moveX - dx < SWIPE_EDGE &&
      dx > 2 * Math.abs(dy) + 4,
    onPanResponderGrant: () => {
      const item = this.props.items.at(-1)
      if (item) this.setState({ movement: { kind: 'dragged', item, progress: new Animated.Value(1) } })
    },
    onPanResponderMove: (_, { dx }) =>
      this.state.movement?.progress.setValue(Math.min(1, 1 - dx / this.distance)),
    onPanResponderRelease: (_, { dx, vx }) => this.onSwipeEnd(dx > this.distance / 2 || vx > FLING_SPEED),
    // A mouse selects the text that it is dragged across, which would end the swipe.
    onPanResponderTerminationRequest: () => false,
    onPanResponderTerminate: () => this.onSwipeEnd(false),
  })

  private onSwipeEnd(isFarEnough: boolean) {
    navigationEventEmitter.emit(NAVIGATION_PAN_RESPONDER_RELEASE)
    if (isFarEnough) this.props.onSwipeBack?.()
    // Unless the item has gone by now, it slides back into place.
    this.setState(({ movement }) =>
      movement?.kind === 'dragged' ? { movement: { ...movement, kind: 'entering' } } : null,
    )
  }

  private get distance() {
    return deviceInformation.getWindow()[this.props.from === 'right' ? 'width' : 'height']
  }

  private slide({ progress }: Movement<Item>) {
    const offset = progress.interpolate({ inputRange: [0, 1], outputRange: [this.distance, 0] })
    return { transform: [this.props.from === 'right' ? { translateX: offset } : { translateY: offset }] }
  }

  override render() {
    const { items, movement } = this.state
    const drawn = movement?.kind === 'leaving' ? [...items, movement.item] : items
    const firstVisible = drawn.length - (movement ? 2 : 1)
    return (
      <View style={styles.stack} {...this.swipe.panHandlers}>
        {drawn.map((item, index) => (
          <Layer key={item.key} inactive={index !== items.length - 1} hidden={index < firstVisible}>
            <Animated.View
              style={[styles.card, item.key === movement?.item.key && [styles.lifted, this.slide(movement)]]}
            >
              {this.props.renderItem(item, index)}
            </Animated.View>
          </Layer>
        ))}
        {/* Going back does nothing during a slide, so no control may look as if it took the tap. */}
        {this.isSliding && <View collapsable={false} style={StyleSheet.absoluteFill} />}
      </View>
    )
  }
}

const styles = StyleSheet.create({
  stack: { flex: 1 },
  card: { flex: 1, backgroundColor: color.surface },
  lifted: { boxShadow: '0 0 16px rgba(0, 0, 0, 0.18)' },
})
