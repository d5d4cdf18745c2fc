import { useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { type MessageRef, textOf } from '../../i18n/translate'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'

interface Props {
  items: readonly MessageRef[]
  initialSelectedIndex?: number
  style?: StyleProp<ViewStyle>
  onItemPress(index: number): void
}

/** A row of choices of which one holds. */
export function SegmentedControl({ items, initialSelectedIndex = 0, style, onItemPress }: Props) {
  const [selectedIndex, select] = useState(initialSelectedIndex)
  if (items.length === 0) return null
  return (
    <View role="radiogroup" style={[styles.row, style]}>
      {items.map((item, index) => (
        <Touchable
          key={textOf(item)}
          hasText
          role="radio"
          aria-checked={index === selectedIndex}
          style={[styles.item, index > 0 && styles.separated, index === selectedIndex && styles.selected]}
          onPress={() => {
            select(index)
            onItemPress(index)
          }}
        >
          <MFText {...item} style={[styles.text, index === selectedIndex && styles.selectedText]} />
        </Touchable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    overflow: 'hidden',
    borderWidth: 1,
    borderColor: color.brand,
    borderRadius: radius.control,
    backgroundColor: color.surface,
  },
  item: { flex: 1, alignItems: 'center', paddingVertical: space.s, outlineOffset: -2 },
  separated: { borderLeftWidth: 1, borderColor: color.brand },
  selected: { backgroundColor: color.brand },
  text: { ...typography.small, textAlign: 'center', color: color.brandText },
  selectedText: { color: color.onBrand, fontWeight: 'bold' },
})
