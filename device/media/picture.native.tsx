import { Image } from 'react-native'
import type { PictureProps } from './picture'

export const Picture = (props: PictureProps) => (
  <Image aria-hidden resizeMode="contain" fadeDuration={0} {...props} />
)
