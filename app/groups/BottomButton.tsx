import { StyleSheet, View } from 'react-native'
import { SafeArea } from '../../device/screen/screen'
import { Button } from '../ui/buttons/Button'
import type { PrimaryButtonProps } from '../ui/buttons/PrimaryButton'
import { color, space } from '../ui/theme'

/** A page's main action, in a bar at its foot. */
export const BottomButton = (props: PrimaryButtonProps) => (
  <SafeArea mode="bottomOnly" style={styles.bar}>
    <View style={styles.room}>
      <Button {...props} />
    </View>
  </SafeArea>
)

const styles = StyleSheet.create({
  bar: { borderTopWidth: 1, borderColor: color.hairline, backgroundColor: color.surface },
  room: { paddingHorizontal: space.l, paddingVertical: space.m },
})
