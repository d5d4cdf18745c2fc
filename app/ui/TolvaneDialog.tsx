import { Component, type ReactNode, useEffect, useRef } from 'react'
import {
  Animated,
  KeyboardAvoidingView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { Backdrop } from '../../device/Backdrop'
import { Layer } from '../../device/layer'
import { trapFocus } from '../../device/screen'
import { type MessageKey, translate } from '../i18n/translate'
import { addBackButtonHandler, removeBackButtonHandler } from '../store/appAction'
import { store } from '../store/currentStore'
import { NATIVE_DRIVER } from './animation'

type Animation = Pick<Animated.CompositeAnimation, 'start' | 'stop'>

export interface DialogOptions {
  renderDialog(): ReactNode
  /** Names a dialog that shows no title. */
  mfKeyLabel?: MessageKey
  /** Of the full-screen container. Without it the dialog stands in the middle. */
  containerStyle?: StyleProp<ViewStyle>
  /** Moves the caller's own content; the host then leaves it alone. */
  createShowAnimation?(): Animation
  onShowAnimationStart?(): void
  onShowAnimationDidEnd?(): void
  createDismissAnimation?(): Animation
  /** Frees the host in place of a dismiss animation that is slow to settle. */
  createDummyEndAnimation?(): Animation
  onDismissAnimationStart?(): void
  onDismissAnimationDidEnd?(): void
  /** By back button, Escape, a tap beside the dialog or `cancel`; before it starts to leave. */
  onCancel?(): void
  onCancelDismissed?(): void
  /** Another dialog has taken its place. */
  onForceDismissByOther?(): void
  /** Only `dismiss` closes it. */
  noDismiss?: boolean
}

/** The text with this `id` names the dialog to assistive technology. */
export const DIALOG_TITLE_ID = 'dialog-title'

const OWN_ANIMATION_MS = 100
const OWN_OFFSET = 100

interface Held {
  key: number
  options: DialogOptions
  phase: 'entering' | 'shown' | 'leaving'
}

let host: TolvaneDialog | undefined

/** Draws one dialog at a time over its children, which are out of reach meanwhile. */
export class TolvaneDialog extends Component<{ children?: ReactNode }> {
  /** Answers false, and shows nothing, while another dialog is entering or leaving. */
  static show = (options: DialogOptions): boolean => host?.show(options) ?? false
  /** Resolves when the dialog has left. */
  static dismiss = async (): Promise<void> => host?.dismiss()
  static cancel = async (): Promise<void> => host?.cancel()
  static canDismiss = (): boolean => Boolean(host?.held && !host.held.options.noDismiss)

  // Not React state: a second call in the same tick must already see what the first one did.
  private held?: Held
  private shownCount = 0
  private entry?: Animation
  private presence = new Animated.Value(0)
  private ownMotion = {
    opacity: this.presence,
    transform: [
      { translateY: this.presence.interpolate({ inputRange: [0, 1], outputRange: [OWN_OFFSET, 0] }) },
    ],
  }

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

  private animatePresence(toValue: number) {
    return Animated.timing(this.presence, {
      toValue,
      duration: OWN_ANIMATION_MS,
      useNativeDriver: NATIVE_DRIVER,
    })
  }

  private show(options: DialogOptions) {
    const replaced = this.held
    if (replaced && replaced.phase !== 'shown') return false
    const held: Held = { key: ++this.shownCount, options, phase: 'entering' }
    this.hold(held)
    if (replaced) replaced.options.onForceDismissByOther?.()
    store.dispatch(addBackButtonHandler(this.onBackPress))

    this.presence.setValue(options.createShowAnimation ? 1 : 0)
    this.entry = options.createShowAnimation?.() ?? this.animatePresence(1)
    options.onShowAnimationStart?.()
    this.entry.start(({ finished }) => {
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

  private async dismiss() {
    const { held } = this
    if (!held || held.phase === 'leaving') return
    const { options } = held
    held.phase = 'leaving'
    this.forceUpdate()
    this.entry?.stop()
    store.dispatch(removeBackButtonHandler(this.onBackPress))

    const exit = options.createDismissAnimation?.() ?? this.animatePresence(0)
    const earlyEnd = options.createDismissAnimation && options.createDummyEndAnimation?.()
    options.onDismissAnimationStart?.()
    if (earlyEnd) exit.start(() => options.onDismissAnimationDidEnd?.())
    await new Promise((resolve) => (earlyEnd ?? exit).start(resolve))
    this.hold(undefined)
    if (!earlyEnd) options.onDismissAnimationDidEnd?.()
  }

  private onBackPress = () => {
    void this.cancel()
    return true
  }

  private renderHeld({ key, options, phase }: Held) {
    const isLeaving = phase === 'leaving'
    return (
      <Layer inactive={isLeaving}>
        {!isLeaving && <Backdrop style={styles.background} onPress={TolvaneDialog.cancel} />}
        <KeyboardAvoidingView behavior="padding" style={styles.fill}>
          <FocusKeeper key={key} isActive={!isLeaving} label={translate(options.mfKeyLabel)}>
            <Animated.View style={[styles.fill, options.containerStyle ?? styles.middle, this.ownMotion]}>
              {options.renderDialog()}
            </Animated.View>
          </FocusKeeper>
        </KeyboardAvoidingView>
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

function FocusKeeper({
  isActive,
  label,
  children,
}: {
  isActive: boolean
  label: string
  children: ReactNode
}) {
  const view = useRef<View>(null)
  useEffect(
    () => (isActive && view.current ? trapFocus(view.current, TolvaneDialog.cancel) : undefined),
    [isActive],
  )
  return (
    <View
      ref={view}
      role="dialog"
      aria-modal
      {...(label ? { 'aria-label': label } : { 'aria-labelledby': DIALOG_TITLE_ID })}
      tabIndex={-1}
      style={[styles.fill, styles.noFocusRing]}
    >
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  background: { backgroundColor: 'rgba(0, 0, 0, 0.4)' },
  fill: { flex: 1, pointerEvents: 'box-none' },
  middle: { justifyContent: 'center' },
  noFocusRing: { outlineStyle: 'solid', outlineWidth: 0 },
})
