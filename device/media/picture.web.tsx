// The library's `Image` makes three elements and draws them three times, and a screen has dozens of pictures.
import type { CSSProperties } from 'react'
import { type ImageURISource, View } from 'react-native'
import type { PictureProps } from './picture'

const FITTED: CSSProperties = {
  position: 'absolute',
  width: '100%',
  height: '100%',
  objectFit: 'contain',
  pointerEvents: 'none',
}

export function Picture({ source, tintColor, style }: PictureProps) {
  const { uri, width, height } = source as ImageURISource
  return (
    <View aria-hidden style={[{ width, height, overflow: 'hidden' }, style]}>
      {tintColor ? (
        <div style={{ ...FITTED, background: tintColor, mask: `url("${uri}") center / contain no-repeat` }} />
      ) : (
        <img alt="" loading="lazy" src={uri} style={FITTED} />
      )}
    </View>
  )
}
