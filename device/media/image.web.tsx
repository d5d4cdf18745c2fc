import { Image, StyleSheet, View } from 'react-native'
import type * as Declared from './image'
import { loadedPictures } from './system/pictureCache.web'
import { useLoadFailure } from './useLoadFailure'
import { useUsableUrl } from './useUsableUrl'

const FITS = { cover: 'cover', contain: 'contain', stretch: 'fill', center: 'scale-down' } as const

export const TLNImageView: typeof Declared.TLNImageView = (props) => {
  const { source, style, resizeMode = 'cover', blurRadius, onLoad, fallback, children, ...box } = props
  const uri = source && typeof source === 'object' && 'uri' in source ? source.uri : undefined
  const src = useUsableUrl(uri)
  const [hasFailed, onError] = useLoadFailure(src)
  const isNamed = Boolean(box.accessibilityLabel ?? box['aria-label'])
  const filter = blurRadius ? `blur(${blurRadius}px)` : undefined

  return (
    <View role={isNamed ? 'img' : undefined} {...box} style={[styles.box, style]}>
      {hasFailed && <View style={styles.fallback}>{fallback}</View>}
      {src && !hasFailed ? (
        <img
          key={src}
          src={src}
          alt=""
          decoding="async"
          draggable={false}
          style={{
            position: 'absolute',
            inset: 0,
            width: '100%',
            height: '100%',
            objectFit: FITS[resizeMode],
            filter,
          }}
          onLoad={() => {
            loadedPictures.add(src)
            onLoad?.()
          }}
          onError={onError}
        />
      ) : null}
      {source && uri === undefined ? (
        <Image {...{ source, resizeMode, blurRadius, onLoad }} style={styles.picture} />
      ) : null}
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { overflow: 'hidden' },
  fallback: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center' },
  picture: { position: 'absolute', inset: 0, width: '100%', height: '100%' },
})
