import { Component } from 'react'
import { Animated, type GestureResponderEvent, StyleSheet, View } from 'react-native'
import type { Subscription } from '../../../device/core/emitter'
import { Camera, CameraView, type FlashMode } from '../../../device/media/camera'
import { AppState } from '../../../device/phone/appState'
import flashAuto from '../../img/generated/ic_camera_flash_auto.png'
import flashOff from '../../img/generated/ic_camera_flash_off.png'
import flashOn from '../../img/generated/ic_camera_flash_on.png'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { NATIVE_DRIVER } from '../../ui/animation'
import { IconButton } from '../../ui/buttons/IconButton'
import { space } from '../../ui/theme'

const FOCUS_FRAME = 81
const FOCUS_RESET_MS = 5000
const FLASH_ICONS = { auto: flashAuto, on: flashOn, off: flashOff }

interface Props {
  backCamera: boolean
  isVideoMode: boolean
}

interface State {
  supportedFlashModes: FlashMode[]
  selectedFlashMode: number
  hasTorch: boolean
  isVideoTorchOn: boolean
  focusPoint?: { x: number; y: number }
}

/** The live picture with its light and its focus. The torch goes out with it. */
export class Viewfinder extends Component<Props, State> {
  override state: State = {
    supportedFlashModes: [],
    selectedFlashMode: -1,
    hasTorch: false,
    isVideoTorchOn: false,
  }
  private readonly focusing = new Animated.Value(0)
  private size = { width: 1, height: 1 }
  private subscriptions: Subscription[] = []
  private focusReset?: ReturnType<typeof setTimeout>

  override componentDidMount() {
    this.subscriptions = [
      Camera.addListener('supportedFlashModesIdentified', this.onFlashModes),
      Camera.addListener('supportedTorchModesIdentified', (modes) =>
        this.setState({ hasTorch: modes.includes('on') }),
      ),
      Camera.addListener('camera_session_did_run', () => CameraView.setIsVideoMode(this.props.isVideoMode)),
      Camera.addListener('cameraFocusFinished', this.onFocusFinished),
      AppState.addListener('change', (state) => state === 'background' && this.setTorch(false)),
    ]
  }

  override componentDidUpdate({ isVideoMode }: Props) {
    if (isVideoMode === this.props.isVideoMode) return
    this.setTorch(false)
    CameraView.setIsVideoMode(this.props.isVideoMode)
  }

  override componentWillUnmount() {
    for (const subscription of this.subscriptions) subscription.remove()
    clearTimeout(this.focusReset)
  }

  private setTorch(isVideoTorchOn: boolean) {
    this.setState({ isVideoTorchOn })
    Camera.setTorch(isVideoTorchOn)
  }

  private selectFlashMode(supportedFlashModes: FlashMode[], selectedFlashMode: number) {
    this.setState({ supportedFlashModes, selectedFlashMode })
    const mode = supportedFlashModes[selectedFlashMode]
    if (mode) Camera.setFlashMode(mode)
  }

  private onFlashModes = async (modes: FlashMode[]) => {
    const stored = (await storage.getCameraLastSelectedFlashMode()) ?? 0
    this.selectFlashMode(modes, stored in modes ? stored : 0)
  }

  private onFlashModeButtonPress = () => {
    const { supportedFlashModes: modes, selectedFlashMode, isVideoTorchOn } = this.state
    if (this.props.isVideoMode) return this.setTorch(!isVideoTorchOn)
    const next = (selectedFlashMode + 1) % modes.length
    this.selectFlashMode(modes, next)
    inBackground(() => storage.setCameraLastSelectedFlashMode(next))
  }

  private onTouchStart = ({ nativeEvent: { locationX: x, locationY: y } }: GestureResponderEvent) => {
    this.focusing.setValue(0)
    this.setState({ focusPoint: { x, y } })
  }

  private onTouchEnd = () => {
    const { focusPoint } = this.state
    if (focusPoint) Camera.setFocus(this.size.width, this.size.height, focusPoint.x, focusPoint.y)
  }

  private hideFocus = () => this.setState({ focusPoint: undefined })

  private onFocusFinished = ({ success }: { success: boolean }) => {
    if (!success) return this.hideFocus()
    Animated.timing(this.focusing, { toValue: 1, duration: 300, useNativeDriver: NATIVE_DRIVER }).start()
    clearTimeout(this.focusReset)
    this.focusReset = setTimeout(() => {
      Camera.resetFocus()
      this.hideFocus()
    }, FOCUS_RESET_MS)
  }

  private renderFocusFrame({ x, y }: { x: number; y: number }) {
    const from = (start: number, end: number) =>
      this.focusing.interpolate({ inputRange: [0, 1], outputRange: [start, end] })
    const place = { left: x - FOCUS_FRAME / 2, top: y - FOCUS_FRAME / 2 }
    return (
      <Animated.View
        style={[styles.focusFrame, place, { opacity: from(1, 0.2), transform: [{ scale: from(1.5, 1) }] }]}
      />
    )
  }

  private renderFlashButton() {
    const { supportedFlashModes, selectedFlashMode, hasTorch, isVideoTorchOn } = this.state
    const torch = isVideoTorchOn ? 'on' : 'off'
    const mode = this.props.isVideoMode ? hasTorch && torch : supportedFlashModes[selectedFlashMode]
    if (!mode) return null
    return (
      <IconButton
        source={FLASH_ICONS[mode]}
        mfKeyLabel={`page.camera.button.flash_${mode}`}
        style={styles.flash}
        onPress={this.onFlashModeButtonPress}
      />
    )
  }

  override render() {
    const { focusPoint } = this.state
    return (
      <View style={StyleSheet.absoluteFill}>
        <CameraView
          backCamera={this.props.backCamera}
          style={StyleSheet.absoluteFill}
          onLayout={({ nativeEvent }) => {
            this.size = nativeEvent.layout
          }}
          onStartShouldSetResponder={() => true}
          onResponderGrant={this.onTouchStart}
          onResponderRelease={this.onTouchEnd}
          onResponderTerminate={this.hideFocus}
        />
        {focusPoint && this.renderFocusFrame(focusPoint)}
        {this.renderFlashButton()}
      </View>
    )
  }
}

const styles = StyleSheet.create({
  focusFrame: {
    position: 'absolute',
    width: FOCUS_FRAME,
    height: FOCUS_FRAME,
    borderWidth: 1,
    borderColor: '#FFD60A',
    pointerEvents: 'none',
  },
  flash: { position: 'absolute', right: space.s, bottom: space.s },
})
