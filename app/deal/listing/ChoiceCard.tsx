import type { Ref } from 'react'
import { type ImageSourcePropType, StyleSheet, type View } from 'react-native'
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
  /** Nothing was chosen where something must be. */
  isMissed?: boolean
  ref?: Ref<View>
  onPress(): void
}

/** One of a few choices that stand side by side in a sheet, inside a view with the role "radiogroup". */
export function ChoiceCard({ icon, mfKey, isChosen, isMissed, ref, onPress }: Props) {
  return (
    <Touchable
      hasText
      ref={ref}
      role="radio"
      aria-checked={isChosen}
      style={[styles.card, isChosen && styles.chosen, isMissed && styles.missed]}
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
  missed: { borderColor: color.danger, boxShadow: `0 0 0 1px ${color.danger}` },
  label: { ...typography.small, fontWeight: 'bold', textAlign: 'center' },
  mark: { position: 'absolute', top: space.s, right: space.s, width: 20, height: 20 },
})
