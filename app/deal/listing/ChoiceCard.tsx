import { type ImageSourcePropType, StyleSheet } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import { SelectionIcon } from '../../ui/forms/SelectionIcon'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'

interface Props {
  icon: ImageSourcePropType
  mfKey: MessageKey
  isChosen: boolean
  onPress(): void
}

/** One of a few choices that stand side by side in a sheet, inside a view with the role "radiogroup". */
export function ChoiceCard({ icon, mfKey, isChosen, onPress }: Props) {
  return (
    <Touchable
      hasText
      role="radio"
      aria-checked={isChosen}
      style={[styles.card, isChosen && styles.chosen]}
      onPress={onPress}
    >
      <Icon source={icon} />
      <MFText mfKey={mfKey} style={styles.label} />
      <SelectionIcon selected={isChosen} style={styles.mark} />
    </Touchable>
  )
}

const styles = StyleSheet.create({
  card: {
    flex: 1,
    alignItems: 'center',
    gap: space.xs,
    paddingVertical: space.m,
    paddingHorizontal: space.xs,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.card,
  },
  chosen: { borderColor: color.brand, backgroundColor: color.brandSoft },
  label: { ...typography.small, fontWeight: 'bold', textAlign: 'center' },
  mark: { position: 'absolute', top: space.s, right: space.s, width: 20, height: 20 },
})
