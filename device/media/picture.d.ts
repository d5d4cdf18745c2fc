import type { ReactNode } from 'react'
import type { ImageSourcePropType, ImageStyle, StyleProp } from 'react-native'

export interface PictureProps {
  /** One of the pictures that come with the app. */
  source: ImageSourcePropType
  tintColor?: string
  style?: StyleProp<ImageStyle>
}

/** Fits a picture into its box, which has the picture's own size by default. Silent to assistive technology. */
export function Picture(props: PictureProps): ReactNode
