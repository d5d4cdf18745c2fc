import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import type * as Declared from './image'

const FITS = { cover: 'cover', contain: 'contain', stretch: 'fill', center: 'scale-down' } as const

export const TLNImageView: typeof Declared.TLNImageView = (props) => {
  const { source, style, resizeMode = 'cover', blurRadius, onLoad, onError, children, ...box } = props
  return (
    <View {...box} style={[styles.box, style]}>
      <Image
        {...{ source, blurRadius, onLoad, onError }}
        recyclingKey={source && typeof source === 'object' && 'uri' in source ? source.uri : undefined}
        contentFit={FITS[resizeMode]}
        style={StyleSheet.absoluteFill}
      />
      {children}
    </View>
  )
}

const styles = StyleSheet.create({ box: { overflow: 'hidden' } })
