import type { ReactNode } from 'react'
import type { ImageSourcePropType, ImageStyle, StyleProp, ViewProps } from 'react-native'

export interface TLNImageViewProps extends Omit<ViewProps, 'style'> {
  source?: ImageSourcePropType | null
  /** Gives the size: the picture fills this box. */
  style?: StyleProp<ImageStyle> | ViewProps['style']
  resizeMode?: 'cover' | 'contain' | 'stretch' | 'center'
  blurRadius?: number
  onLoad?(): void
  /** Stands in the middle while the picture cannot be loaded. */
  fallback?: ReactNode
}

/** A picture, local or remote, with its children over it. */
export function TLNImageView(props: TLNImageViewProps): ReactNode
