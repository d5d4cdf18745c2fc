import { Component, createRef, type ReactNode } from 'react'
import {
  Animated,
  type GestureResponderEvent,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type ViewStyle,
} from 'react-native'

const LONG_PRESS_MS = 300
/** A finger that goes further than this before the long press means to scroll. */
const STILL_POINTS = 8

export interface DragItem {
  key: string | number
  /** The sortable items stand before all others. */
  sortable: boolean
}

interface Props<Item> {
  items: readonly Item[]
  /** From the start of one item to the start of the next. */
  itemWidth: number
  renderItem(item: Item): ReactNode
  didFinishReorder(items: Item[]): void
  didStartDragging?(): void
  didEndDragging?(): void
  contentContainerStyle?: StyleProp<ViewStyle>
}

interface State {
  drag: { from: number; to: number } | null
}

/** A row of equally wide items. After a long press, one can be dragged to another place. */
export class DragReorderScrollView<Item extends DragItem> extends Component<Props<Item>, State> {
  override state: State = { drag: null }
  private readonly scrollView = createRef<ScrollView>()
  private readonly offset = new Animated.Value(0)
  private startX = 0
  private longPress?: ReturnType<typeof setTimeout>

  override componentWillUnmount() {
    clearTimeout(this.longPress)
  }

  scrollTo(x: number) {
    this.scrollView.current?.scrollTo({ x, animated: true })
  }

  private onPress(index: number, { nativeEvent }: GestureResponderEvent) {
    this.startX = nativeEvent.pageX
    this.longPress = setTimeout(() => {
      this.offset.setValue(0)
      this.setState({ drag: { from: index, to: index } })
      this.props.didStartDragging?.()
    }, LONG_PRESS_MS)
  }

  private onMove = ({ nativeEvent }: GestureResponderEvent) => {
    const { drag } = this.state
    const { items, itemWidth } = this.props
    const dx = nativeEvent.pageX - this.startX
    if (!drag) return void (Math.abs(dx) > STILL_POINTS && clearTimeout(this.longPress))
    this.offset.setValue(dx)
    const last = items.findLastIndex(({ sortable }) => sortable)
    const to = Math.max(0, Math.min(last, drag.from + Math.round(dx / itemWidth)))
    if (to !== drag.to) this.setState({ drag: { ...drag, to } })
  }

  private onEnd = () => {
    clearTimeout(this.longPress)
    const { drag } = this.state
    if (!drag) return
    this.setState({ drag: null })
    this.props.didEndDragging?.()
    if (drag.to === drag.from) return
    const items = [...this.props.items]
    items.splice(drag.to, 0, ...items.splice(drag.from, 1))
    this.props.didFinishReorder(items)
  }

  /** The dragged item follows the finger, and those that it has passed step aside. */
  private movementOf(index: number) {
    const { drag } = this.state
    if (!drag) return null
    if (index === drag.from)
      return { zIndex: 1, opacity: 0.9, transform: [{ translateX: this.offset }, { scale: 1.08 }] }
    const isPassed = index >= Math.min(drag.from, drag.to) && index <= Math.max(drag.from, drag.to)
    return isPassed && { transform: [{ translateX: Math.sign(drag.from - drag.to) * this.props.itemWidth }] }
  }

  override render() {
    const { items, itemWidth, renderItem, contentContainerStyle } = this.props
    return (
      <ScrollView
        ref={this.scrollView}
        horizontal
        bounces={false}
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        scrollEnabled={!this.state.drag}
        style={styles.row}
        contentContainerStyle={contentContainerStyle}
      >
        {items.map((item, index) => (
          <Animated.View
            key={item.key}
            style={[{ width: itemWidth }, this.movementOf(index)]}
            onStartShouldSetResponder={() => item.sortable}
            onResponderGrant={(event) => this.onPress(index, event)}
            onResponderMove={this.onMove}
            onResponderTerminationRequest={() => !this.state.drag}
            onResponderRelease={this.onEnd}
            onResponderTerminate={this.onEnd}
          >
            {renderItem(item)}
          </Animated.View>
        ))}
      </ScrollView>
    )
  }
}

const styles = StyleSheet.create({ row: { flexGrow: 0, userSelect: 'none' } as ViewStyle })
