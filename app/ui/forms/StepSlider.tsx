import { Component } from 'react'
import {
  type AccessibilityActionEvent,
  type GestureResponderEvent,
  type LayoutChangeEvent,
  StyleSheet,
  View,
} from 'react-native'
import { color, radius, shadow, TOUCH_TARGET } from '../theme'

interface Props {
  /** The values are 0 to `steps - 1`. */
  steps: number
  value: number
  label: string
  /** What the value stands for, in words. */
  valueText: string
  /** Makes the track a band of these colours, from left to right. */
  trackColors?: readonly string[]
  onValueChange(value: number): void
}

const THUMB = 28
const DOT = 8
const STEP_OF_KEY: Partial<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowDown: -1,
  ArrowRight: 1,
  ArrowUp: 1,
  Home: -Infinity,
  End: Infinity,
}
const ACTIONS = [{ name: 'increment' }, { name: 'decrement' }]

/** One of a few values along a line of dots, chosen by finger, mouse or arrow keys. */
export class StepSlider extends Component<Props> {
  private width = 0
  /** Where on the screen the track begins; known from the touch that holds it. */
  private left = 0

  private moveTo(step: number) {
    const value = Math.min(Math.max(Math.round(step), 0), this.props.steps - 1)
    if (value !== this.props.value) this.props.onValueChange(value)
  }

  private onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    this.width = nativeEvent.layout.width
  }

  private onGrab = (event: GestureResponderEvent) => {
    this.left = event.nativeEvent.pageX - event.nativeEvent.locationX + THUMB / 2
    this.onDrag(event)
  }

  private onDrag = ({ nativeEvent }: GestureResponderEvent) =>
    this.moveTo(((nativeEvent.pageX - this.left) / (this.width - THUMB)) * (this.props.steps - 1))

  private onAction = ({ nativeEvent }: AccessibilityActionEvent) =>
    this.moveTo(this.props.value + (nativeEvent.actionName === 'increment' ? 1 : -1))

  private readonly keys = {
    onKeyDown: (event: { key?: string; preventDefault(): void }) => {
      const step = STEP_OF_KEY[event.key ?? '']
      if (!step) return
      event.preventDefault()
      this.moveTo(this.props.value + step)
    },
  }

  private shareOf(step: number) {
    return `${(100 * step) / (this.props.steps - 1)}%` as const
  }

  private renderDots() {
    const { steps, value } = this.props
    return (
      <View style={styles.track}>
        <View style={[styles.passed, styles.fill, { width: this.shareOf(value) }]} />
        {Array.from({ length: steps }, (_, step) => step).map((step) => (
          <View
            key={step}
            style={[styles.dot, step <= value && styles.passed, { left: this.shareOf(step) }]}
          />
        ))}
        <View style={[styles.thumb, { left: this.shareOf(value) }]} />
      </View>
    )
  }

  private renderBand(colors: readonly string[]) {
    const { value } = this.props
    return (
      <View style={styles.track}>
        <View style={styles.band}>
          {colors.map((backgroundColor) => (
            <View key={backgroundColor} style={{ flex: 1, backgroundColor }} />
          ))}
        </View>
        <View
          style={[styles.thumb, styles.swatch, { left: this.shareOf(value), backgroundColor: colors[value] }]}
        />
      </View>
    )
  }

  override render() {
    const { steps, value, label, valueText, trackColors } = this.props
    return (
      <View
        {...this.keys}
        accessible
        role="slider"
        tabIndex={0}
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={steps - 1}
        aria-valuenow={value}
        aria-valuetext={valueText}
        accessibilityActions={ACTIONS}
        style={styles.slider}
        onAccessibilityAction={this.onAction}
        onLayout={this.onLayout}
        onStartShouldSetResponder={() => true}
        onResponderTerminationRequest={() => false}
        onResponderGrant={this.onGrab}
        onResponderMove={this.onDrag}
      >
        {trackColors ? this.renderBand(trackColors) : this.renderDots()}
      </View>
    )
  }
}

const disc = (side: number) =>
  ({
    position: 'absolute',
    width: side,
    height: side,
    marginLeft: -side / 2,
    borderRadius: side / 2,
  }) as const

/** Styles of the browser that React Native's types don't know. */
const keepsGestures: object = { touchAction: 'none', userSelect: 'none' }

const styles = StyleSheet.create({
  slider: {
    ...keepsGestures,
    height: TOUCH_TARGET,
    justifyContent: 'center',
    paddingHorizontal: THUMB / 2,
    borderRadius: radius.control,
    outlineColor: color.focus,
    cursor: 'pointer',
  },
  track: { height: 2, justifyContent: 'center', backgroundColor: color.border, pointerEvents: 'none' },
  fill: { height: 2 },
  band: {
    position: 'absolute',
    left: -THUMB / 2,
    right: -THUMB / 2,
    height: 16,
    flexDirection: 'row',
    overflow: 'hidden',
    borderRadius: 8,
    borderWidth: 1,
    borderColor: color.border,
  },
  swatch: { borderWidth: 4 },
  dot: { ...disc(DOT), backgroundColor: color.border },
  passed: { backgroundColor: color.brand },
  thumb: {
    ...disc(THUMB),
    ...shadow,
    borderWidth: 8,
    borderColor: color.surface,
    backgroundColor: color.brand,
  },
})
