import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

interface Props {
  bar: ReactNode
  children: ReactNode
}

/**
 * A view with a bar at its foot. The bar comes first in the order of focus, since Tab would not get past an endless
 * list.
 */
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
