import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { ignore } from '../../../device/core/settling'
import { VideoPlayer } from '../../../device/media/video'
import { VideoCompositionModule, type VideoThumbnail } from '../../../device/media/videoComposition'
import { PermissionModule } from '../../../device/phone/permissions'
import soundPicture from '../../img/generated/btn_video_mute.png'
import mutedPicture from '../../img/generated/btn_video_muted.png'
import rotatePicture from '../../img/generated/btn_video_rotate.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { toastAction } from '../../store/alerts/toastAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Button } from '../../ui/buttons/Button'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { space } from '../../ui/theme'
import { CameraPage } from './CameraPage'
import { tagCameraEvent } from './cameraEvents'

declare module '../../navigation/routes' {
  interface RouteParams {
    VideoPreviewPage: {
      /** A clip of this device, which can be turned and muted. */
      videoId?: string
      /** An uploaded clip, which is only shown. */
      videoUrl?: string
      showEditedVideo?: boolean
      onThumbnailGenerated?(thumbnail: VideoThumbnail): void
    }
  }
}

const connector = connectTo(null, { toastAction, events: { tagCameraEvent } })

type Props = ConnectedProps<typeof connector> & ScreenProps<'VideoPreviewPage'>

interface State {
  url?: string
  rotateDeg: number
  isMute: boolean
  hasMicrophonePermission: boolean
  isEditing: boolean
}

class VideoPreview extends Component<Props, State> {
  override state: State = {
    url: this.props.videoUrl,
    rotateDeg: 0,
    isMute: false,
    hasMicrophonePermission: false,
    isEditing: false,
  }

  override async componentDidMount() {
    const { videoId, showEditedVideo } = this.props
    this.props.events.tagCameraEvent(TRACKING_EVENTS.EVENT_ENTER_VIDEO_PREVIEW_PAGE)
    if (!videoId) return
    const { getEditedVideoPath, getCompositedVideoPath } = VideoCompositionModule
    const [url, { microphone }] = await Promise.all([
      (showEditedVideo ? getEditedVideoPath : getCompositedVideoPath)(videoId).catch(ignore),
      PermissionModule.checkIsMicrophonePermissionGranted(),
    ])
    this.setState({ url, hasMicrophonePermission: microphone === PermissionModule.PERMISSION_GRANTED })
  }

  private onRotate = () =>
    this.setState(({ rotateDeg }) => ({ rotateDeg: rotateDeg > 90 ? rotateDeg - 90 : rotateDeg + 270 }))

  private onContinue(videoId: string) {
    const { rotateDeg, isMute } = this.state
    this.setState({ isEditing: true })
    VideoCompositionModule.editVideo(
      videoId,
      rotateDeg,
      isMute,
      Boolean(this.props.showEditedVideo),
      (thumbnail) => {
        if (!thumbnail) {
          this.setState({ isEditing: false })
          return this.props.toastAction.show({ mfKey: 'page.camera.toast.failed' })
        }
        this.props.onThumbnailGenerated?.(thumbnail)
        this.props.navigationAction.popToTop()
      },
    )
  }

  private renderControls(videoId: string) {
    const { isMute, hasMicrophonePermission, isEditing } = this.state
    return (
      <>
        <View style={styles.tools}>
          <Touchable mfKeyLabel="page.camera.button.rotate" disabled={isEditing} onPress={this.onRotate}>
            <Icon source={rotatePicture} />
          </Touchable>
          {hasMicrophonePermission && (
            <Touchable
              role="switch"
              aria-checked={isMute}
              mfKeyLabel="page.camera.button.mute"
              disabled={isEditing}
              onPress={() => this.setState({ isMute: !isMute })}
            >
              <Icon source={isMute ? mutedPicture : soundPicture} />
            </Touchable>
          )}
        </View>
        <Button
          mfKey="verb.continue"
          isLoading={isEditing}
          style={styles.continue}
          onPress={() => this.onContinue(videoId)}
        />
      </>
    )
  }

  override render() {
    const { videoId, isScreenActive, navigationAction } = this.props
    const { url, rotateDeg, isMute, isEditing } = this.state
    const turned = { flex: 1, transform: [{ rotate: `${rotateDeg}deg` }] }
    return (
      <CameraPage
        wayOut="back"
        mfKeyTitle="noun.preview"
        onLeave={() => isEditing || navigationAction.pop()}
        picture={
          url && (
            <VideoPlayer
              source={{ uri: url }}
              repeat
              muted={isMute}
              paused={!isScreenActive}
              style={turned}
            />
          )
        }
        cover={isEditing && <BackButtonBlock />}
      >
        {videoId && this.renderControls(videoId)}
      </CameraPage>
    )
  }
}

export const VideoPreviewPage = connector(VideoPreview)

const styles = StyleSheet.create({
  tools: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 64 },
  continue: { margin: space.l, marginTop: 0 },
})
