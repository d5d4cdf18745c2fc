import { Component, type ReactNode } from 'react'
import { Animated, Easing, PanResponder, StyleSheet } from 'react-native'
import { FocusKeeper } from '../../../device/overlays/FocusKeeper'
import { Keyboard } from '../../../device/screen/keyboard'
import { Layer } from '../../../device/screen/layer'
import { mayMove } from '../../../device/screen/motion'
import { translate } from '../../i18n/translate'
import { getIsDrawerOpen } from '../../navigation/navigation'
import { navigationAction } from '../../navigation/navigationAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { NATIVE_DRIVER } from '../../ui/animation'
import { Touchable } from '../../ui/Touchable'
import { color } from '../../ui/theme'
import { DrawerContent } from './DrawerContent'

const WIDTH = 300
const SLIDE_MS = 220

const connector = connectTo((state) => ({ isOpen: getIsDrawerOpen(state) }), { navigationAction })

type Props = ConnectedProps<typeof connector> & { children: ReactNode }

class SideDrawer extends Component<Props, { isClosing: boolean }> {
  override state = { isClosing: false }

  private readonly openness = new Animated.Value(this.props.isOpen ? 1 : 0)
  private readonly translateX = this.openness.interpolate({
    inputRange: [0, 1],
    outputRange: [-WIDTH, 0],
    extrapolate: 'clamp',
  })

  private readonly swipe = PanResponder.create({
    onMoveShouldSetPanResponderCapture: (_, { dx, dy }) => -dx > 2 * Math.abs(dy) + 4,
    onPanResponderMove: (_, { dx }) => this.openness.setValue(1 + dx / WIDTH),
    onPanResponderRelease: (_, { dx, vx }) => (dx < -WIDTH / 3 || vx < -0.5 ? this.onClose() : this.settle()),
    onPanResponderTerminate: () => this.settle(),
  })

  override componentDidUpdate({ isOpen: wasOpen }: Props) {
    if (wasOpen === this.props.isOpen) return
    Keyboard.dismiss()
    this.setState({ isClosing: wasOpen })
    this.settle()
  }

  private settle() {
    Animated.timing(this.openness, {
      toValue: this.props.isOpen ? 1 : 0,
      duration: mayMove() ? SLIDE_MS : 0,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: NATIVE_DRIVER,
    }).start(({ finished }) => finished && this.setState({ isClosing: false }))
  }

  private onClose = () => this.props.navigationAction.closeDrawer()

  private renderDrawer() {
    return (
      <Layer inactive={!this.props.isOpen}>
        <FocusKeeper
          aria-label={translate('interface.menu')}
          isActive={this.props.isOpen}
          style={styles.fill}
          onEscape={this.onClose}
          {...this.swipe.panHandlers}
        >
          <Animated.View style={[styles.panel, { transform: [{ translateX: this.translateX }] }]}>
            <DrawerContent />
          </Animated.View>
          <Animated.View style={[styles.scrim, { opacity: this.openness }]}>
            <Touchable
              mfKeyLabel="interface.close_menu"
              feedback="none"
              style={styles.beside}
              onPress={this.onClose}
            />
          </Animated.View>
        </FocusKeeper>
      </Layer>
    )
  }

  override render() {
    const { isOpen, children } = this.props
    return (
      <>
        <Layer inactive={isOpen}>{children}</Layer>
        {(isOpen || this.state.isClosing) && this.renderDrawer()}
      </>
    )
  }
}

/** Slides the menu in over the tabs. */
export const Drawer = connector(SideDrawer)

const styles = StyleSheet.create({
  fill: { flex: 1 },
  panel: { flex: 1, zIndex: 1, width: WIDTH, backgroundColor: color.surface },
  scrim: { ...StyleSheet.absoluteFill, backgroundColor: color.scrim },
  beside: { flex: 1, marginLeft: WIDTH },
})
