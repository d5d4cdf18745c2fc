import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { color } from '../theme'
import { LoadingIndicator } from './LoadingIndicator'

/** Covers its parent, and keeps touches from it, while something blocking runs. */
export function LoadingOverlay({ children }: { children?: ReactNode }) {
  return (
    <View style={styles.overlay} onStartShouldSetResponder={() => true}>
      {children ?? <LoadingIndicator colorOverride="white" />}
    </View>
  )
}

const styles = StyleSheet.create({
  overlay: {
    position: 'absolute',
    inset: 0,
    zIndex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: color.scrim,
  },
})
