import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'

/**
 * The dimmed area beside a dialog. It closes the dialog on the click, not when the finger lifts: if it were gone by
 * then, the browser would hand the click to what lies below.
 */
export function Backdrop({ style, onPress }: { style: StyleProp<ViewStyle>; onPress(): void }) {
  return (
    <Pressable
      testID="backdrop"
      accessible={false}
      tabIndex={-1}
      style={[styles.backdrop, style]}
      onPress={() => onPress()}
    />
  )
}

const styles = StyleSheet.create({
  backdrop: { position: 'absolute', inset: 0, cursor: 'auto', outlineStyle: 'solid', outlineWidth: 0 },
})
