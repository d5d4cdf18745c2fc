import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageRef } from '../../i18n/translate'
import iconMore from '../../img/generated/icon_chevron_down.png'
import { Icon } from '../pictures/Icon'
import { Touchable } from '../Touchable'
import { color, radius, space } from '../theme'

interface Props extends MessageRef {
  selected: boolean
  /** "checkbox" where several chips can be chosen at once. */
  role?: 'radio' | 'checkbox'
  /** The other choices are put away, and a press brings them back. */
  isFolded?: boolean
  onPress: () => void
}

/** One choice among several that flow in rows. */
export function Chip({ selected, role = 'radio', isFolded, onPress, ...label }: Props) {
  return (
    <Touchable
      hasText
      role={role}
      aria-checked={selected}
      testID={label.mfKey}
      style={styles.slot}
      onPress={() => onPress()}
    >
      <View style={[styles.chip, selected && styles.selectedChip]}>
        <MFText {...label} style={[styles.label, selected && styles.selectedLabel]} />
        {isFolded && <Icon source={iconMore} size={14} tintColor={color.brandText} />}
      </View>
    </Touchable>
  )
}

const styles = StyleSheet.create({
  slot: { height: 40, paddingVertical: 3, paddingRight: 3, marginRight: space.xs, borderRadius: 20 },
  chip: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    paddingHorizontal: 10,
    borderRadius: radius.chip,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: color.surface,
  },
  // The doubled outline tells the choice without colour, and without moving the other chips.
  selectedChip: {
    backgroundColor: color.brandSoft,
    borderColor: color.brand,
    boxShadow: `inset 0 0 0 1px ${color.brand}`,
  },
  label: { fontSize: 12, color: color.text, textAlign: 'center' },
  selectedLabel: { color: color.brandText },
})
