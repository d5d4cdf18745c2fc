import { StyleSheet, View } from 'react-native'
import { color, space } from '../theme'
import { Button } from './Button'
import type { PrimaryButtonProps } from './PrimaryButton'

/** A page's main action, in a bar at its foot. */
export const BottomButton = (props: PrimaryButtonProps) => (
  <View style={styles.bar}>
    <Button {...props} />
  </View>
)

const styles = StyleSheet.create({
  bar: {
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderTopWidth: 1,
    borderColor: color.hairline,
    backgroundColor: color.surface,
  },
})
