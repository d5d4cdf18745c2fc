import { Component, type ReactNode } from 'react'
import { Animated, type ImageSourcePropType, PanResponder, StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import { NATIVE_DRIVER } from '../../ui/animation'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'

const BUTTON_WIDTH = 80
/** A finger must have gone this far sideways before the row follows it. */
const SWIPE_FROM = 10
const SLIDE_MS = 160

export interface SwipeButton {
  mfKey: MessageKey
  icon: ImageSourcePropType
  ground: string
  onPress(): void
}

interface Props {
  buttons: readonly SwipeButton[]
  isOpen: boolean
  onOpenChange(isOpen: boolean): void
  onPress(): void
  children: ReactNode
}

/** A row with buttons behind it, which a swipe, a long press or a context click uncovers. */
export class SwipeRow extends Component<Props, { isMoving: boolean }> {
  override state = { isMoving: false }
  private readonly shift = new Animated.Value(0)

  private readonly pan = PanResponder.create({
    onMoveShouldSetPanResponderCapture: (_, { dx, dy }) =>
      (this.props.isOpen ? dx : -dx) > Math.max(SWIPE_FROM, 2 * Math.abs(dy)),
    onPanResponderTerminationRequest: () => false,
    onPanResponderGrant: () => this.setState({ isMoving: true }),
    onPanResponderMove: (_, { dx }) =>
      this.shift.setValue(Math.min(0, Math.max(-this.width, this.restingShift + dx))),
    onPanResponderRelease: (_, { dx }) => {
      if ((this.props.isOpen ? dx : -dx) > BUTTON_WIDTH / 3) this.props.onOpenChange(!this.props.isOpen)
      else this.settle()
    },
    onPanResponderTerminate: () => this.settle(),
  })

  override componentDidUpdate(before: Props) {
    if (before.isOpen !== this.props.isOpen) this.settle()
  }

  private get width() {
    return this.props.buttons.length * BUTTON_WIDTH
  }

  private get restingShift() {
    return this.props.isOpen ? -this.width : 0
  }

  private settle() {
    this.setState({ isMoving: true })
    Animated.timing(this.shift, {
      toValue: this.restingShift,
      duration: SLIDE_MS,
      useNativeDriver: NATIVE_DRIVER,
    }).start(({ finished }) => finished && this.setState({ isMoving: false }))
  }

  private open = () => this.props.onOpenChange(true)

  private readonly contextClick = {
    onContextMenu: (event: { preventDefault(): void }) => {
      event.preventDefault()
      this.open()
    },
  }

  private onPress = () => {
    // A mouse ends its drag with a click.
    if (this.state.isMoving) return
    return this.props.isOpen ? this.props.onOpenChange(false) : this.props.onPress()
  }

  private renderButton = ({ mfKey, icon, ground, onPress }: SwipeButton) => {
    const press = () => {
      this.props.onOpenChange(false)
      return onPress()
    }
    return (
      <Touchable key={mfKey} hasText style={[styles.button, { backgroundColor: ground }]} onPress={press}>
        <Icon source={icon} tintColor={color.onBrand} />
        <MFText mfKey={mfKey} numberOfLines={1} style={styles.label} />
      </Touchable>
    )
  }

  override render() {
    const { buttons, isOpen, children } = this.props
    return (
      <View style={styles.row} {...this.pan.panHandlers}>
        <Animated.View style={[styles.front, { transform: [{ translateX: this.shift }] }]}>
          <Touchable
            hasText
            feedback="highlight"
            {...this.contextClick}
            style={styles.face}
            onPress={this.onPress}
            onLongPress={this.open}
          >
            {children}
          </Touchable>
        </Animated.View>
        {(isOpen || this.state.isMoving) && <View style={styles.back}>{buttons.map(this.renderButton)}</View>}
      </View>
    )
  }
}

const styles = StyleSheet.create({
  row: { overflow: 'hidden', userSelect: 'none' },
  front: { zIndex: 1, backgroundColor: color.surface },
  face: { outlineOffset: -2 },
  back: { position: 'absolute', top: 0, right: 0, bottom: 0, flexDirection: 'row' },
  button: {
    width: BUTTON_WIDTH,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    outlineOffset: -2,
  },
  label: { ...typography.caption, color: color.onBrand },
})
