import type { ImageSourcePropType, ImageStyle, StyleProp } from 'react-native'
import { Picture } from '../../../device/media/picture'

interface Props {
  source: ImageSourcePropType
  /** Side of the square that the picture is fitted into; without it, the picture's own size. */
  size?: number
  tintColor?: string
  style?: StyleProp<ImageStyle>
}

/** A picture of the app that only decorates: the text or the touchable beside it carries the name. */
export function Icon({ source, size, tintColor, style }: Props) {
  return (
    <Picture
      source={source}
      tintColor={tintColor}
      style={[size !== undefined && { width: size, height: size }, style]}
    />
  )
}
