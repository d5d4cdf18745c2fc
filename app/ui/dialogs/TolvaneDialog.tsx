import { Component, type ReactNode } from 'react'
import { Animated, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { Backdrop } from '../../../device/overlays/Backdrop'
import { FocusKeeper } from '../../../device/overlays/FocusKeeper'
import { beginInteraction } from '../../../device/screen/interactions'
import { Layer } from '../../../device/screen/layer'
import { addBackButtonHandler, removeBackButtonHandler } from '../../data/appLevel/appAction'
import { type MessageKey, translate } from '../../i18n/translate'
import { store } from '../../store/currentStore'
import { NATIVE_DRIVER } from '../animation'

type Animation = Pick<Animated.CompositeAnimation, 'start' | 'stop'>

export interface DialogOptions {
  renderDialog(): ReactNode
  /** Names a dialog that shows no title. */
  mfKeyLabel?: MessageKey
  /** The style of the full-screen container. Without it the dialog stands in the middle. */
  containerStyle?: StyleProp<ViewStyle>
  /** Moves the caller's own content; the host then leaves it alone. */
  createShowAnimation?(): Animation
  onShowAnimationStart?(): void
  onShowAnimationDidEnd?(): void
  createDismissAnimation?(): Animation
  /** When it ends the next dialog can show, even if the dismiss animation is still settling. */
  createDummyEndAnimation?(): Animation
  onDismissAnimationStart?(): void
  onDismissAnimationDidEnd?(): void
  /** Called before the dialog starts to leave by the back button, Escape, a tap beside it or `cancel`. */
  onCancel?(): void
  onCancelDismissed?(): void
  /** Runs when another dialog has taken the place of this one, or the person goes to another screen. */
  onForceDismissByOther?(): void
  /** Only `dismiss` closes it. */
  noDismiss?: boolean
}

/** The text with this `id` names the dialog to assistive technology. */
export const DIALOG_TITLE_ID = 'dialog-title'

const OWN_ANIMATION_MS = 100
const OWN_OFFSET = 100

const motionOf = (presence: Animated.Value) => ({
  opacity: presence,
  transform: [{ translateY: presence.interpolate({ inputRange: [0, 1], outputRange: [OWN_OFFSET, 0] }) }],
})

const animatePresence = (presence: Animated.Value, toValue: number) =>
  Animated.timing(presence, { toValue, duration: OWN_ANIMATION_MS, useNativeDriver: NATIVE_DRIVER })

interface Held {
  key: number
  options: DialogOptions
  phase: 'entering' | 'shown' | 'leaving'
  /** One for each dialog: the dialog before it unmounts later, and would stop the animation of a shared value. */
  presence: Animated.Value
  motion: ReturnType<typeof motionOf>
}

let host: TolvaneDialog | undefined

/** Draws one dialog at a time over its children, which are out of reach meanwhile. */
export class TolvaneDialog extends Component<{ children?: ReactNode }> {
  /** Waits for a dialog that is leaving. Returns false, and shows nothing, while another is on its way in. */
  static show = (options: DialogOptions): boolean => host?.show(options) ?? false
  /** Resolves when the dialog has left. */
  static dismiss = async (): Promise<void> => host?.dismiss()
  static cancel = async (): Promise<void> => host?.cancel()
  /** Closes the dialog for somebody who has asked for another screen, over which it would lie. */
  static giveWay = async (): Promise<void> => host?.giveWay()
  static canDismiss = (): boolean => Boolean(host?.held && !host.held.options.noDismiss)

  // Not React state: a second call in the same tick must already see what the first one did.
  private held?: Held
  /**
   * The dialog to show once the present one has left. The app takes taps again while that leaves, and a tap may ask for
   * another.
   */
  private next?: DialogOptions
  private shownCount = 0
  private entry?: Animation

  override componentDidMount() {
    host = this
  }

  override componentWillUnmount() {
    if (host === this) host = undefined
    store.dispatch(removeBackButtonHandler(this.onBackPress))
  }

  private hold(held: Held | undefined) {
    this.held = held
    this.forceUpdate()
  }

  private show(options: DialogOptions): boolean {
    const replaced = this.held
    if (replaced?.phase === 'leaving' && !this.next) {
      this.next = options
      return true
    }
    if (replaced && replaced.phase !== 'shown') return false
    const presence = new Animated.Value(options.createShowAnimation ? 1 : 0)
    const motion = motionOf(presence)
    const held: Held = { key: ++this.shownCount, options, phase: 'entering', presence, motion }
    this.hold(held)
    if (replaced) replaced.options.onForceDismissByOther?.()
    store.dispatch(addBackButtonHandler(this.onBackPress))

    this.entry = options.createShowAnimation?.() ?? animatePresence(presence, 1)
    options.onShowAnimationStart?.()
    const endInteraction = beginInteraction()
    this.entry.start(({ finished }) => {
      endInteraction()
      if (held.phase !== 'entering') return
      held.phase = 'shown'
      if (finished) options.onShowAnimationDidEnd?.()
    })
    return true
  }

  private async cancel() {
    const { held } = this
    if (!held || held.phase === 'leaving' || held.options.noDismiss) return
    held.options.onCancel?.()
    await this.dismiss()
    held.options.onCancelDismissed?.()
  }

  private async giveWay() {
    const { held } = this
    if (!held || held.phase === 'leaving' || held.options.noDismiss) return
    held.options.onForceDismissByOther?.()
    await this.dismiss()
  }

  private async dismiss() {
    const { held } = this
    if (!held || held.phase === 'leaving') return
    const { options } = held
    held.phase = 'leaving'
    this.forceUpdate()
    const endInteraction = beginInteraction()
    this.entry?.stop()
    store.dispatch(removeBackButtonHandler(this.onBackPress))

    const exit = options.createDismissAnimation?.() ?? animatePresence(held.presence, 0)
    const earlyEnd = options.createDismissAnimation && options.createDummyEndAnimation?.()
    options.onDismissAnimationStart?.()
    if (earlyEnd) exit.start(() => options.onDismissAnimationDidEnd?.())
    await new Promise((resolve) => (earlyEnd ?? exit).start(resolve))
    const { next } = this
    this.next = undefined
    this.hold(undefined)
    if (next) this.show(next)
    endInteraction()
    if (!earlyEnd) options.onDismissAnimationDidEnd?.()
  }

  private onBackPress = () => {
    void this.cancel()
    return true
  }

  private renderHeld({ key, options, phase, motion }: Held) {
    const isLeaving = phase === 'leaving'
    const name = options.mfKeyLabel
      ? { 'aria-label': translate(options.mfKeyLabel) }
      : { 'aria-labelledby': DIALOG_TITLE_ID }
    return (
      <Layer inactive={isLeaving}>
        {!isLeaving && <Backdrop style={styles.background} onPress={TolvaneDialog.cancel} />}

        <FocusKeeper
          key={key}
          {...name}
          isActive={!isLeaving}
          style={styles.fill}
          onEscape={TolvaneDialog.cancel}
        >
          <Animated.View style={[styles.fill, options.containerStyle ?? styles.middle, motion]}>
            {options.renderDialog()}
          </Animated.View>
        </FocusKeeper>
      </Layer>
    )
  }

  override render() {
    const { held } = this
    return (
      <>
        <Layer inactive={held !== undefined && held.phase !== 'leaving'}>{this.props.children}</Layer>
        {held && this.renderHeld(held)}
      </>
    )
  }
}

const styles = StyleSheet.create({
  background: { backgroundColor: 'rgba(0, 0, 0, 0.4)' },
  fill: { flex: 1, pointerEvents: 'box-none' },
  middle: { justifyContent: 'center' },
})
