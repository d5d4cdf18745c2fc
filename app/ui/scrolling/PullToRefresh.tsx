import { Component } from 'react'
import {
  ActivityIndicator,
  Animated,
  PanResponder,
  Platform,
  RefreshControl,
  type RefreshControlProps,
  StyleSheet,
  View,
} from 'react-native'
import { translate } from '../../i18n/translate'
import iconRefresh from '../../img/generated/ic_pull_to_refresh.png'
import { NATIVE_DRIVER } from '../animation'
import { Icon } from '../pictures/Icon'
import { color, shadow } from '../theme'

interface Props extends Pick<RefreshControlProps, 'style' | 'children'> {
  refreshing: boolean
  onRefresh(): void
  /** Whether the list stands at its start: only then is a drag downwards a pull. */
  isAtTop(): boolean
}

const DISC = 40
/** How far the disc must have come for letting go to refresh. It waits there while the list loads. */
const ARMED = 64
const FURTHEST = 96
/** The disc follows the finger at this share of its way. */
const GIVE = 0.5
const SLOP = 8

/** Browsers have no refresh control, so the gesture is our own. It follows a mouse as well as a finger. */
class BrowserPull extends Component<Props, { isPulling: boolean }> {
  override state = { isPulling: false }
  private readonly pulled = new Animated.Value(this.props.refreshing ? ARMED : 0)
  private startedAtTop = false

  private readonly gesture = PanResponder.create({
    onStartShouldSetPanResponderCapture: () => {
      this.startedAtTop = this.props.isAtTop()
      return false
    },
    onMoveShouldSetPanResponderCapture: (_, { dx, dy }) =>
      this.startedAtTop && this.props.isAtTop() && !this.props.refreshing && dy > SLOP + Math.abs(dx),
    onPanResponderGrant: () => this.setState({ isPulling: true }),
    onPanResponderMove: (_, { dy }) => this.pulled.setValue(Math.min(Math.max(dy * GIVE, 0), FURTHEST)),
    onPanResponderTerminationRequest: () => false,
    onPanResponderTerminate: () => this.setState({ isPulling: false }),
    onPanResponderRelease: (_, { dy }) => {
      if (dy * GIVE >= ARMED) this.props.onRefresh()
      this.setState({ isPulling: false })
    },
  })

  override componentDidUpdate(before: Props, { isPulling: wasPulling }: { isPulling: boolean }) {
    const { refreshing } = this.props
    if (this.state.isPulling || (!wasPulling && refreshing === before.refreshing)) return
    const toValue = refreshing ? ARMED : 0
    Animated.timing(this.pulled, { toValue, duration: 200, useNativeDriver: NATIVE_DRIVER }).start()
  }

  override render() {
    const { refreshing, style, children } = this.props
    const upToArmed = (outputRange: number[] | string[]) =>
      this.pulled.interpolate({ inputRange: [0, ARMED], outputRange, extrapolate: 'clamp' })
    return (
      <View style={[styles.frame, style]} {...this.gesture.panHandlers}>
        {children}
        {/* Takes the release of the mouse, which would otherwise click what the pull began on. */}
        {this.state.isPulling && <View style={StyleSheet.absoluteFill} />}
        <Animated.View
          style={[styles.disc, { opacity: upToArmed([0, 1]), transform: [{ translateY: this.pulled }] }]}
        >
          {refreshing ? (
            <ActivityIndicator aria-label={translate('interface.loading')} color={color.brand} />
          ) : (
            <Animated.View style={{ transform: [{ rotate: upToArmed(['-270deg', '0deg']) }] }}>
              <Icon source={iconRefresh} />
            </Animated.View>
          )}
        </Animated.View>
      </View>
    )
  }
}

/** For the `refreshControl` of a scroll view or a list, which puts itself inside. */
export function PullToRefresh({ isAtTop, ...control }: Props) {
  if (Platform.OS === 'web') return <BrowserPull isAtTop={isAtTop} {...control} />
  return <RefreshControl colors={[color.brand]} {...control} />
}

const styles = StyleSheet.create({
  frame: { flex: 1, overflow: 'hidden', userSelect: 'none' },
  disc: {
    ...shadow,
    position: 'absolute',
    top: -DISC,
    alignSelf: 'center',
    width: DISC,
    height: DISC,
    borderRadius: DISC / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: color.surface,
    pointerEvents: 'none',
  },
})
