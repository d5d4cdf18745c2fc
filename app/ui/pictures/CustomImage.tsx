import { type ReactNode, useEffect, useState } from 'react'
import {
  Image,
  type ImageSourcePropType,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { ignore } from '../../../device/core/settling'
import { TLNImageView, type TLNImageViewProps } from '../../../device/media/image'
import { ImageCache } from '../../../device/media/imageCache'
import type { MessageKey } from '../../i18n/translate'
import downloadIcon from '../../img/generated/download_img_icon.png'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { Touchable } from '../Touchable'
import { Icon } from './Icon'
import { convertUrlForImageOptimization } from './imageSources'

const WAITING_COLOR = '#E3E3E3'

export interface CustomImageProps extends TLNImageViewProps {
  /** Each of these two shows the picture whatever the person's setting for downloads says. */
  isLocalImage?: boolean
  fetchFromRemote?: boolean
  /** What stands in for a picture that may not load: a box to tap, else an empty box, else nothing. */
  tapToLoad?: boolean
  showPlaceHolder?: boolean
  placeholderColor?: string
  /** Keeps a picture of the app from bringing its own size, for a box that the layout sizes. */
  disableResolveWidthHeightFromAssetSource?: boolean
}

const connector = connectTo((state) => ({ imageCanFetchFromRemote: state.app.imageCanFetchFromRemote }))

/** Pictures of the app and files on the device cost no data, so only these addresses ever wait. */
function remoteAddressOf(source: ImageSourcePropType | null | undefined): string | undefined {
  const uri = source && typeof source === 'object' && 'uri' in source ? source.uri : undefined
  return uri && /^https?:/i.test(uri) ? uri : undefined
}

function ownSizeOf(source: ImageSourcePropType | null | undefined) {
  const resolved = typeof source === 'number' ? Image.resolveAssetSource(source) : source
  return resolved && !Array.isArray(resolved) ? { width: resolved.width, height: resolved.height } : null
}

interface TapToLoadProps {
  mfKeyLabel: MessageKey
  style?: StyleProp<ViewStyle>
  onPress(): void
  children?: ReactNode
}

/** Stands in for what the person's setting for downloads keeps from loading by itself. */
export const TapToLoad = ({ mfKeyLabel, style, onPress, children }: TapToLoadProps) => (
  <Touchable mfKeyLabel={mfKeyLabel} style={[style, styles.box]} onPress={() => onPress()}>
    {children}
    <View style={styles.middle}>
      <Icon source={downloadIcon} style={styles.icon} />
    </View>
  </Touchable>
)

function Picture({
  imageCanFetchFromRemote,
  isLocalImage,
  fetchFromRemote,
  tapToLoad = true,
  showPlaceHolder = true,
  placeholderColor = WAITING_COLOR,
  disableResolveWidthHeightFromAssetSource,
  ...imageProps
}: CustomImageProps & ConnectedProps<typeof connector>) {
  const { source, style, children } = imageProps
  const address = isLocalImage || fetchFromRemote ? undefined : remoteAddressOf(source)
  // The address that was tapped or found in the cache. Any other address starts from the beginning.
  const [releasedAddress, release] = useState<string>()
  const isWaiting = address !== undefined && address !== releasedAddress && !imageCanFetchFromRemote

  useEffect(() => {
    if (!isWaiting) return
    let isCurrent = true
    ImageCache.isInMemoryOrDiskCache(address).then((isCached) => {
      if (isCached && isCurrent) release(address)
    }, ignore)
    return () => {
      isCurrent = false
    }
  }, [address, isWaiting])

  if (!isWaiting) {
    const ownSize = disableResolveWidthHeightFromAssetSource ? null : ownSizeOf(source)
    return <TLNImageView {...imageProps} style={[ownSize, style]} />
  }
  if (tapToLoad) {
    return (
      <TapToLoad mfKeyLabel="interface.load_picture" style={style} onPress={() => release(address)}>
        {children}
      </TapToLoad>
    )
  }
  return showPlaceHolder ? <View style={[style, { backgroundColor: placeholderColor }]} /> : null
}

/** The view of every picture from the back end. It respects the person's setting for downloads. */
export const CustomImage = Object.assign(connector(Picture), { convertUrlForImageOptimization })

const styles = StyleSheet.create({
  box: { backgroundColor: WAITING_COLOR },
  middle: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  icon: { maxWidth: '70%', maxHeight: '70%' },
})
