import { Component, type ReactNode } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import type { Subscription } from '../../../device/core/emitter'
import { uuid } from '../../../device/core/ids'
import { ignore } from '../../../device/core/settling'
import { Camera, type Segment } from '../../../device/media/camera'
import { type Photo, PhotoPicker } from '../../../device/media/photoPicker'
import { VideoCompositionModule } from '../../../device/media/videoComposition'
import { AppState } from '../../../device/phone/appState'
import { PermissionModule } from '../../../device/phone/permissions'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import shutterPicture from '../../img/generated/btn_camera.png'
import noCameraPicture from '../../img/generated/btn_no_camera.png'
import toPhotoPicture from '../../img/generated/btn_switch_take_photo.png'
import toVideoPicture from '../../img/generated/btn_switch_video.png'
import recordPicture from '../../img/generated/btn_video.png'
import confirmPicture from '../../img/generated/btn_video_confirm.png'
import tooShortPicture from '../../img/generated/btn_video_confirm_disabled.png'
import undoPicture from '../../img/generated/btn_video_undo.png'
import libraryIcon from '../../img/generated/ic_collections.png'
import emptyCameraPicture from '../../img/generated/ic_empty_camera.png'
import { alertAction } from '../../store/alerts/alertAction'
import { toastAction } from '../../store/alerts/toastAction'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { MAX_NUMBER_OF_SELL_ITEM_PAGE_SEEN_TO_SHOW_VIDEO_TOOLTIP } from '../../store/vocabulary/limits'
import { Button } from '../../ui/buttons/Button'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { Touchable, type TouchableBaseProps } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { CameraPage } from './CameraPage'
import { tagCameraEvent } from './cameraEvents'
import { HintBubble } from './HintBubble'
import {
  isFull,
  LEAST_CLIP_SECONDS,
  MOST_CLIP_SECONDS,
  SegmentBar,
  shareOfBar,
  totalSeconds,
} from './SegmentBar'
import { Viewfinder } from './Viewfinder'

const SHORTEST_PRESS_MS = 500
const HOLD_TIP_DELAY_MS = 1000
const SIDE_CONTROL = 54
const CENTRE_CONTROL = 76

const connector = connectTo(
  ({ app, permission }) => ({
    cameraPermission: permission.camera,
    canShowSwitchToVideoTooltip:
      app.numberOfSellItemPageSeen <= MAX_NUMBER_OF_SELL_ITEM_PAGE_SEEN_TO_SHOW_VIDEO_TOOLTIP,
  }),
  { alertAction, permissionAction, toastAction, events: { tagCameraEvent } },
)

export interface CameraOptions {
  backCamera?: boolean
  mfKeyHintText?: MessageKey
  videoEnabled?: boolean
  allowsMultiplePhotosSelection?: boolean
  numberOfPhotosCanBeAdded?: number
  etVia?: string
}

interface Props extends CameraOptions, ConnectedProps<typeof connector> {
  shouldRenderCamera: boolean
  overlayView?: ReactNode
  captureCallback(full: Photo, cropped: Photo): void
  chooseFromGalleryCallback(photos: Photo[]): void
  onVideoComposited(videoId: string): void
  onBackPress(): void
}

interface State {
  cameraMode: 'take_photo' | 'video'
  /** "failed": the camera is allowed, but there is none or it does not start. */
  session: 'starting' | 'running' | 'failed'
  checkedCameraPermissionOnce: boolean
  videos: Segment[]
  recordingSeconds: number
  tip: 'pressAndHold' | 'minDuration' | null
  mayOfferVideo: boolean
  thumbnail: string | null
  isPicking: boolean
  isJoining: boolean
}

function Control({
  picture,
  ...touchable
}: TouchableBaseProps & { picture: ImageSourcePropType; mfKeyLabel: MessageKey }) {
  return (
    <Touchable {...touchable}>
      {/* A long press on a picture would open the browser's menu. */}
      <View style={styles.untouchable}>
        <Icon source={picture} />
      </View>
    </Touchable>
  )
}

class CameraBody extends Component<Props, State> {
  override state: State = {
    cameraMode: 'take_photo',
    session: 'starting',
    checkedCameraPermissionOnce: false,
    videos: [],
    recordingSeconds: 0,
    tip: null,
    mayOfferVideo: true,
    thumbnail: null,
    isPicking: false,
    isJoining: false,
  }
  private subscriptions: Subscription[] = []
  private isCapturing = false
  private isDialogShowing = false
  private isGone = false
  /** When the record button went down; null while it is up. */
  private pressedAt: number | null = null
  private holdTipTimer?: ReturnType<typeof setTimeout>

  override componentDidMount() {
    this.isGone = false
    this.props.events.tagCameraEvent(TRACKING_EVENTS.EVENT_ENTER_CAMERA_PAGE, { via: this.props.etVia })
    this.subscriptions = [
      { remove: runAfterInteractions(this.checkPermission).cancel },
      AppState.addListener(
        'change',
        (state) => state === 'active' && !this.isDialogShowing && this.checkPermission(),
      ),
      Camera.addListener('camera_session_did_run', () => this.setState({ session: 'running' })),
      Camera.addListener('camera_session_did_fail', () => this.setState({ session: 'failed' })),
      Camera.addListener('onVideoCaptureProgress', this.onVideoCaptureProgress),
    ]
    PhotoPicker.getLatestPhoto().then((thumbnail) => this.setState({ thumbnail }))
  }

  override componentDidUpdate({ shouldRenderCamera }: Props) {
    if (shouldRenderCamera && !this.props.shouldRenderCamera) this.setState({ session: 'starting' })
  }

  override componentWillUnmount() {
    this.isGone = true
    for (const subscription of this.subscriptions) subscription.remove()
    clearTimeout(this.holdTipTimer)
  }

  private get hasCamera() {
    return (
      this.props.cameraPermission === PermissionModule.PERMISSION_GRANTED && this.state.session !== 'failed'
    )
  }

  private checkPermission = async () => {
    const { camera } = await this.props.permissionAction.checkIsCameraOrGalleryPermissionGranted()
    this.setState({ checkedCameraPermissionOnce: true })
    if (camera === PermissionModule.PERMISSION_NOT_KNOW) await this.askForCamera()
  }

  private async askForCamera() {
    this.isDialogShowing = true
    await this.props.permissionAction.requestCameraPermission()
    this.isDialogShowing = false
  }

  private onEnableCamera = () => {
    this.setState({ session: 'starting' })
    if (this.props.cameraPermission !== PermissionModule.PERMISSION_NEVER_ASK_AGAIN)
      return this.askForCamera()
    this.props.alertAction.settingsDontAllow({
      mfKeyTitle: 'permission.camera.request',
      positive: { callback: () => PermissionModule.goToApplicationSettings() },
    })
  }

  private showPicker = async () => {
    const { allowsMultiplePhotosSelection: multiple, numberOfPhotosCanBeAdded: maxFiles } = this.props
    this.setState({ isPicking: true })
    const photos = await PhotoPicker.show({ multiple, maxFiles })
    this.setState({ isPicking: false })
    if (!this.isGone) this.props.chooseFromGalleryCallback(photos)
  }

  private tellOfFailure = () => void this.props.toastAction.show({ mfKey: 'page.camera.toast.failed' })

  private dispatchCaptureAction = async () => {
    if (this.isCapturing) return
    this.isCapturing = true
    this.props.events.tagCameraEvent(TRACKING_EVENTS.EVENT_TOOK_PHOTO_IN_CAMERA_PAGE)
    const photo = await Camera.capture().catch(ignore)
    this.isCapturing = false
    if (this.isGone) return
    if (photo) this.props.captureCallback(photo.full, photo.cropped)
    else this.tellOfFailure()
  }

  /** Without the microphone the clip is silent. */
  private switchToVideo = async () => {
    this.props.events.tagCameraEvent(TRACKING_EVENTS.EVENT_ENTER_VIDEO_RECORDING_PAGE)
    const { microphone } = await this.props.permissionAction.checkIsMicrophonePermissionGranted()
    if (microphone === PermissionModule.PERMISSION_NOT_KNOW)
      await this.props.permissionAction.requestMicrophonePermission()
    clearTimeout(this.holdTipTimer)
    this.holdTipTimer = setTimeout(() => this.setState({ tip: 'pressAndHold' }), HOLD_TIP_DELAY_MS)
    this.setState({ cameraMode: 'video', mayOfferVideo: false })
  }

  private switchToPhoto = () => {
    clearTimeout(this.holdTipTimer)
    this.setState({ cameraMode: 'take_photo', tip: null })
    this.props.events.tagCameraEvent(TRACKING_EVENTS.EVENT_ENTER_CAMERA_PAGE)
  }

  private onPressInVideoBtn = () => {
    clearTimeout(this.holdTipTimer)
    this.setState({ tip: null, recordingSeconds: 0 })
    this.props.events.tagCameraEvent(TRACKING_EVENTS.EVENT_PRESSED_RECORDING_BUTTON_IN_VIDEO_PAGE)
    try {
      Camera.startCaptureVideo()
      this.pressedAt = Date.now()
    } catch {
      this.tellOfFailure()
    }
  }

  private onVideoCaptureProgress = (recordingSeconds: number) => {
    this.setState({ recordingSeconds })
    if (totalSeconds(this.state.videos) + recordingSeconds >= MOST_CLIP_SECONDS) this.onPressOutVideoBtn()
  }

  private onPressOutVideoBtn = async () => {
    if (this.pressedAt === null) return
    const wasHeld = Date.now() - this.pressedAt > SHORTEST_PRESS_MS
    this.pressedAt = null
    const segment = await Camera.stopCaptureVideo().catch(ignore)
    this.setState(({ videos: before }) => {
      const videos = segment && (wasHeld || isFull([...before, segment])) ? [...before, segment] : before
      const tip = totalSeconds(videos) < LEAST_CLIP_SECONDS ? 'minDuration' : null
      return { videos, recordingSeconds: 0, tip: videos === before ? 'pressAndHold' : tip }
    })
  }

  private undoVideo = () => this.setState(({ videos }) => ({ videos: videos.slice(0, -1), tip: null }))

  /** The segments stay, so that a person who comes back from the preview goes on with the same clip. */
  private compositeVideos = () => {
    const videoId = uuid()
    this.setState({ isJoining: true })
    VideoCompositionModule.compositeVideos(this.state.videos, videoId, (error) => {
      this.setState({ isJoining: false })
      if (error) this.tellOfFailure()
      else if (!this.isGone) this.props.onVideoComposited(videoId)
    })
  }

  private onTapInterceptView = () => {
    if (this.state.mayOfferVideo) this.setState({ mayOfferVideo: false })
    return false
  }

  private renderPicture() {
    const { backCamera = true, shouldRenderCamera, overlayView } = this.props
    const { checkedCameraPermissionOnce, cameraMode, session, tip } = this.state
    if (!checkedCameraPermissionOnce) return null
    if (!this.hasCamera) {
      return (
        <Touchable hasText style={styles.noCamera} onPress={this.onEnableCamera}>
          <Icon source={emptyCameraPicture} />
          <MFText
            mfKey={`page.camera.label.${session === 'failed' ? 'no_camera' : 'tap_to_enable_camera'}`}
            style={styles.noCameraText}
          />
        </Touchable>
      )
    }
    return (
      <>
        {shouldRenderCamera && <Viewfinder backCamera={backCamera} isVideoMode={cameraMode === 'video'} />}
        {overlayView}
        {tip === 'minDuration' && (
          <HintBubble
            mfKey="page.camera.label.record_at_least_to_here"
            style={styles.minDurationTip}
            arrowStyle={styles.atItsStart}
          />
        )}
      </>
    )
  }

  private renderLeftControl() {
    const { videos, thumbnail, isPicking } = this.state
    if (videos.length > 0)
      return <Control picture={undoPicture} mfKeyLabel="page.camera.button.undo" onPress={this.undoVideo} />
    return (
      <Touchable mfKeyLabel="page.camera.button.library" style={styles.library} onPress={this.showPicker}>
        {thumbnail ? (
          <CustomImage source={{ uri: thumbnail }} resizeMode="cover" style={StyleSheet.absoluteFill} />
        ) : (
          !isPicking && <Icon source={libraryIcon} />
        )}
        {isPicking && <LoadingIndicator colorOverride="white" />}
      </Touchable>
    )
  }

  private renderCentreControl() {
    const { cameraMode, session, videos } = this.state
    if (!this.hasCamera) return <Icon source={noCameraPicture} />
    const isStarting = session !== 'running'
    if (cameraMode === 'take_photo')
      return (
        <Control
          picture={shutterPicture}
          mfKeyLabel="page.camera.button.shutter"
          disabled={isStarting}
          onPress={this.dispatchCaptureAction}
        />
      )
    return (
      <Control
        picture={recordPicture}
        mfKeyLabel="page.camera.button.record"
        disabled={isStarting || isFull(videos)}
        style={isFull(videos) && styles.faint}
        // With a handler for it, a browser keeps its own menu from a long press.
        onLongPress={ignore}
        onPressIn={this.onPressInVideoBtn}
        onPressOut={this.onPressOutVideoBtn}
      />
    )
  }

  private renderRightControl() {
    const { cameraMode, videos, recordingSeconds } = this.state
    if (videos.length > 0) {
      const isLongEnough = totalSeconds(videos) > LEAST_CLIP_SECONDS && recordingSeconds === 0
      return (
        <Control
          picture={isLongEnough ? confirmPicture : tooShortPicture}
          mfKeyLabel="page.camera.button.confirm"
          disabled={!isLongEnough}
          onPress={this.compositeVideos}
        />
      )
    }
    if (!this.props.videoEnabled || !this.hasCamera) return <View style={styles.noControl} />
    return cameraMode === 'video' ? (
      <Control
        picture={toPhotoPicture}
        mfKeyLabel="page.camera.button.to_photo"
        disabled={recordingSeconds > 0}
        onPress={this.switchToPhoto}
      />
    ) : (
      <Control
        picture={toVideoPicture}
        mfKeyLabel="page.camera.button.to_video"
        onPress={this.switchToVideo}
      />
    )
  }

  private renderHints() {
    const { mfKeyHintText, videoEnabled, canShowSwitchToVideoTooltip } = this.props
    const { cameraMode, tip, mayOfferVideo } = this.state
    const holdTip = tip === 'pressAndHold' && 'page.camera.label.press_and_hold_to_record'
    const hint = mfKeyHintText && (cameraMode === 'video' ? holdTip : mfKeyHintText)
    return (
      <>
        {hint && <HintBubble mfKey={hint} style={styles.hint} />}
        {videoEnabled && canShowSwitchToVideoTooltip && mayOfferVideo && (
          <HintBubble
            mfKey="page.camera.label.record_a_quick_video"
            points="up"
            style={styles.videoTooltip}
            arrowStyle={styles.underSideControl}
          />
        )}
      </>
    )
  }

  private renderControls() {
    const { checkedCameraPermissionOnce, videos } = this.state
    if (checkedCameraPermissionOnce && !this.hasCamera && videos.length === 0) {
      const COUNT = this.props.allowsMultiplePhotosSelection ? 2 : 1
      return (
        <Button
          mfKey="page.camera.button.choose"
          mfArgs={{ COUNT }}
          style={styles.choose}
          onPress={this.showPicker}
        />
      )
    }
    return (
      <View style={styles.controls}>
        {this.renderLeftControl()}
        {this.renderCentreControl()}
        {this.renderRightControl()}
        {this.hasCamera && this.renderHints()}
      </View>
    )
  }

  override render() {
    const { cameraMode, videos, recordingSeconds, isJoining } = this.state
    return (
      <CameraPage
        wayOut="close"
        onLeave={this.props.onBackPress}
        picture={this.renderPicture()}
        cover={isJoining && <LoadingOverlay />}
        onStartShouldSetResponderCapture={this.onTapInterceptView}
      >
        {cameraMode === 'video' && <SegmentBar segments={videos} recordingSeconds={recordingSeconds} />}
        <View style={styles.middle}>{this.renderControls()}</View>
      </CameraPage>
    )
  }
}

/** The camera with its controls. It hands every result to its owner, and never navigates. */
export const CameraCaptureView = connector(CameraBody)

const styles = StyleSheet.create({
  untouchable: { pointerEvents: 'none' },
  noCamera: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.l,
    backgroundColor: '#141415',
    outlineOffset: -2,
  },
  noCameraText: { ...typography.body, color: color.onBrand },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  choose: { minWidth: 220 },
  controls: {
    width: 296,
    maxWidth: '90%',
    height: CENTRE_CONTROL,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    userSelect: 'none',
  },
  noControl: { width: SIDE_CONTROL },
  faint: { opacity: 0.2 },
  library: {
    width: SIDE_CONTROL,
    height: SIDE_CONTROL,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderWidth: 2,
    borderColor: color.onBrand,
    borderRadius: radius.card,
    backgroundColor: '#2C2C2E',
  },
  hint: { left: 0, right: 0, bottom: CENTRE_CONTROL + 15 },
  videoTooltip: { right: -10, top: CENTRE_CONTROL - 4, alignItems: 'flex-end' },
  underSideControl: { marginRight: SIDE_CONTROL / 2 + 2 },
  minDurationTip: {
    left: shareOfBar(LEAST_CLIP_SECONDS),
    bottom: space.xs,
    marginLeft: -32,
    alignItems: 'flex-start',
  },
  atItsStart: { marginLeft: 24 },
})
