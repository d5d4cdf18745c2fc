import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

interface Props {
  bar: ReactNode
  children: ReactNode
}

/** A view over the bar at its foot. The bar comes first: no key would reach it behind an endless list. */
export const OverBar = ({ bar, children }: Props) => (
  <View style={styles.bottomUp}>
    {bar}
    <View style={styles.fill}>{children}</View>
  </View>
)

const styles = StyleSheet.create({
  bottomUp: { flex: 1, flexDirection: 'column-reverse' },
  fill: { flex: 1 },
})
