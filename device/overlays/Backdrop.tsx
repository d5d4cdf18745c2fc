import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'

/**
 * The dimmed area beside a dialog. It answers the click, not the lifting of the finger: were it gone by then,
 * the browser would hand that click to whatever lies below.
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
