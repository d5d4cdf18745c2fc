import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import type * as Declared from './image'
import { useLoadFailure } from './useLoadFailure'

const FITS = { cover: 'cover', contain: 'contain', stretch: 'fill', center: 'scale-down' } as const

export const TLNImageView: typeof Declared.TLNImageView = (props) => {
  const { source, style, resizeMode = 'cover', blurRadius, onLoad, fallback, children, ...box } = props
  const uri = source && typeof source === 'object' && 'uri' in source ? source.uri : undefined
  const [hasFailed, onError] = useLoadFailure(uri)
  return (
    <View {...box} style={[styles.box, style]}>
      {hasFailed ? (
        <View style={styles.fallback}>{fallback}</View>
      ) : (
        <Image
          {...{ source, blurRadius, onLoad, onError }}
          recyclingKey={uri}
          contentFit={FITS[resizeMode]}
          style={StyleSheet.absoluteFill}
        />
      )}
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { overflow: 'hidden' },
  fallback: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center' },
})
