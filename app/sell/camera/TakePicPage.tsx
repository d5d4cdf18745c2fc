import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Photo } from '../../../device/media/photoPicker'
import type { VideoThumbnail } from '../../../device/media/videoComposition'
import { deviceInfo } from '../../../device/phone/platform'
import { OrientationModule } from '../../../device/screen/orientation'
import circlePicture from '../../img/generated/camera_overlay.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { pressed } from '../../store/pressed'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { space } from '../../ui/theme'
import { CameraCaptureView, type CameraOptions } from './CameraCaptureView'
import { CameraPage } from './CameraPage'
import { tagCameraEvent } from './cameraEvents'

export type TakenPicture = Photo & { isFromLibrary: boolean }

declare module '../../navigation/routes' {
  interface RouteParams {
    TakePicPage: CameraOptions & {
      circleOverlay?: boolean
      /** The opener shows the picture itself, and the page stays open. */
      noInplacePreview?: boolean
      /** The page closes by itself afterwards. */
      nextPressedCallback?(picture: TakenPicture): unknown
      onMultiplePhotosSelected?(pictures: TakenPicture[]): void
      onCapture?(full: Photo, cropped: Photo, onBackFromExternal: () => void): void
      onChooseFromGallery?(photo: Photo, onBackFromExternal: () => void): void
      onVideoThumbnailGenerated?(thumbnail: VideoThumbnail): void
      /** Runs in place of closing the page. */
      onBackPress?(): void
      /** Called after the page was closed without a picture. */
      backPressedCallback?(): void
    }
  }
}

const connector = connectTo(null, { events: { tagCameraEvent } })

type Props = ConnectedProps<typeof connector> & Omit<ScreenProps<'TakePicPage'>, 'setRouteParam'>

const turnsFreely = () => deviceInfo.isIOS && deviceInfo.isTablet

class TakePic extends Component<Props, { croppedImage?: Photo }> {
  override state: { croppedImage?: Photo } = {}

  override componentDidMount() {
    if (turnsFreely()) OrientationModule.lockToPortrait()
  }

  override componentWillUnmount() {
    if (turnsFreely()) OrientationModule.unlockAllOrientations()
  }

  private finish(handOver: () => unknown) {
    // The page can still be pressed while it slides away.
    if (!this.props.isInFront()) return
    pressed(handOver())
    this.props.navigationAction.pop()
  }

  private nextPressed(photo: Photo, isFromLibrary: boolean) {
    this.finish(() => this.props.nextPressedCallback?.({ ...photo, isFromLibrary }))
  }

  private backToCamera = () => this.setState({ croppedImage: undefined })

  private capture = (full: Photo, cropped: Photo) => {
    this.props.events.tagCameraEvent(TRACKING_EVENTS.EVENT_ENTER_PHOTO_PREVIEW_PAGE)
    if (!this.props.noInplacePreview) this.setState({ croppedImage: cropped })
    this.props.onCapture?.(full, cropped, this.backToCamera)
  }

  private chooseFromGallery = (photos: Photo[]) => {
    const [photo] = photos
    if (!photo) return
    if (photos.length > 1)
      return this.finish(() =>
        this.props.onMultiplePhotosSelected?.(photos.map((picked) => ({ ...picked, isFromLibrary: true }))),
      )
    if (!this.props.noInplacePreview) this.nextPressed(photo, true)
    this.props.onChooseFromGallery?.(photo, this.backToCamera)
  }

  private onVideoComposited = (videoId: string) =>
    this.props.navigationAction.push(PAGE_NAMES.VIDEO_PREVIEW_PAGE, {
      videoId,
      onThumbnailGenerated: this.props.onVideoThumbnailGenerated,
    })

  private onBackPress = () => {
    if (this.state.croppedImage) return this.backToCamera()
    if (this.props.onBackPress) return this.props.onBackPress()
    this.props.navigationAction.pop()
    this.props.backPressedCallback?.()
  }

  private renderOverlay() {
    return (
      this.props.circleOverlay && (
        <View style={styles.overlay}>
          <Icon source={circlePicture} style={styles.whole} />
        </View>
      )
    )
  }

  private renderPreview(photo: Photo) {
    const picture = (
      <>
        <CustomImage source={{ uri: photo.url }} resizeMode="contain" style={styles.whole} />
        {this.renderOverlay()}
      </>
    )
    return (
      <CameraPage wayOut="back" onLeave={this.onBackPress} picture={picture}>
        <Button mfKey="adjective.next" style={styles.next} onPress={() => this.nextPressed(photo, false)} />
      </CameraPage>
    )
  }

  override render() {
    const { isScreenActive, ...options } = this.props
    const { croppedImage } = this.state
    return (
      <>
        {croppedImage ? (
          this.renderPreview(croppedImage)
        ) : (
          <CameraCaptureView
            {...options}
            shouldRenderCamera={isScreenActive}
            overlayView={this.renderOverlay()}
            captureCallback={this.capture}
            chooseFromGalleryCallback={this.chooseFromGallery}
            onVideoComposited={this.onVideoComposited}
            onBackPress={this.onBackPress}
          />
        )}
        <BackButtonBlock onPress={this.onBackPress} />
      </>
    )
  }
}

/** The one page for getting a picture. It keeps nothing: every result goes to a callback of its opener. */
export const TakePicPage = connector(TakePic)

const styles = StyleSheet.create({
  overlay: { position: 'absolute', inset: 0, pointerEvents: 'none' },
  whole: { width: '100%', height: '100%' },
  next: { margin: space.l, marginTop: 'auto' },
})
