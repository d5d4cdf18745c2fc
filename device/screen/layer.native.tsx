import { StyleSheet, View } from 'react-native'
import { useTapShield } from '../input/useTapShield'
import type { LayerProps } from './layer'

export function Layer({ inactive, hidden, children }: LayerProps) {
  useTapShield(!inactive)
  return (
    <View
      collapsable={false}
      aria-hidden={inactive}
      style={[
        StyleSheet.absoluteFill,
        { pointerEvents: inactive ? 'none' : 'box-none', opacity: hidden ? 0 : 1 },
      ]}
    >
      {children}
    </View>
  )
}
