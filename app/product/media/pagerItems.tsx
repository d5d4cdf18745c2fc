import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSelector } from 'react-redux'
import { VideoPlayer } from '../../../device/media/video'
import { useMayMove } from '../../../device/screen/motion'
import { changeSetting } from '../../data/appLevel/appAction'
import iconPlay from '../../img/generated/ic_cell_video.png'
import iconMuted from '../../img/generated/ic_item_sound_off.png'
import iconSound from '../../img/generated/ic_item_sound_on.png'
import { type RootState, store } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { IconButton } from '../../ui/buttons/IconButton'
import { CustomImage, TapToLoad } from '../../ui/pictures/CustomImage'
import { convertUrlForImageOptimization } from '../../ui/pictures/imageSources'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { color, space } from '../../ui/theme'
import { PinchToZoom } from './PinchToZoom'
import { withDoubleTap } from './withDoubleTap'

interface ItemProps {
  uri: string
  accessibilityLabel: string
  onDoubleTap(): void
}

type VideoProps = ItemProps & { thumbnail: string; shouldPlay: boolean }

const Photo = ({ uri }: { uri: string }) => (
  <CustomImage source={{ uri: convertUrlForImageOptimization(uri) }} style={styles.fill} />
)

const TappablePhoto = withDoubleTap(Photo)
const TappableVideo = withDoubleTap(VideoPlayer)

export function ProductImagePagerItem(photo: ItemProps & { onPress(): void }) {
  return (
    <PinchToZoom>
      <TappablePhoto {...photo} />
    </PinchToZoom>
  )
}

/** A looping clip, which like a picture waits for a tap where the person's setting for downloads says so. */
export function ProductVideoPagerItem(props: VideoProps) {
  const mayLoad = useSelector(({ app }: RootState) => app.imageCanFetchFromRemote)
  const [isReleased, release] = useState(false)
  if (mayLoad || isReleased) return <Clip {...props} wasTapped={isReleased} />
  return <TapToLoad mfKeyLabel="interface.load_video" style={styles.fill} onPress={() => release(true)} />
}

/**
 * Plays by itself, unless the person wants less motion: then it waits for a tap. Muting one clip mutes all that follow.
 */
function Clip({ uri, thumbnail, shouldPlay, wasTapped, ...taps }: VideoProps & { wasTapped: boolean }) {
  const muted = useSelector(({ app }: RootState) => app.videoMuted)
  const [isLoaded, setLoaded] = useState(false)
  const [isStarted, setStarted] = useState(wasTapped)
  const isWaiting = !useMayMove() && !isStarted
  const isPlaying = shouldPlay && !isWaiting
  const toggleSound = () => inBackground(() => store.dispatch(changeSetting('videoMuted', !muted)))
  return (
    <>
      <TappableVideo
        {...taps}
        repeat
        source={{ uri }}
        muted={muted || !isPlaying}
        paused={!isPlaying}
        style={styles.fill}
        onLoadStart={() => setLoaded(false)}
        onLoad={() => setLoaded(true)}
      />
      {!isLoaded && (
        <View style={styles.waiting}>
          <Photo uri={thumbnail} />
          <LoadingIndicator colorOverride={color.onBrand} />
        </View>
      )}
      {isWaiting && isLoaded && (
        <IconButton
          source={iconPlay}
          mfKeyLabel="page.sell_item.button.play"
          feedback="fade"
          style={styles.play}
          onPress={() => setStarted(true)}
        />
      )}
      <IconButton
        source={muted ? iconMuted : iconSound}
        mfKeyLabel={muted ? 'interface.unmute' : 'interface.mute'}
        feedback="fade"
        style={styles.sound}
        onPress={toggleSound}
      />
    </>
  )
}

const styles = StyleSheet.create({
  fill: { position: 'absolute', inset: 0 },
  waiting: { position: 'absolute', inset: 0, justifyContent: 'center', pointerEvents: 'none' },
  play: { position: 'absolute', inset: 0, margin: 'auto' },
  sound: { position: 'absolute', left: space.xs, bottom: space.xs },
})
