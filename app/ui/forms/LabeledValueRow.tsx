import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import chevron from '../../img/generated/icon_chevron_right.png'
import { Icon } from '../pictures/Icon'
import { Touchable } from '../Touchable'
import { space } from '../theme'
import { type FormFieldProps, formStyles, optionalSuffix, ValidationMark } from './formRows'

interface Props extends FormFieldProps {
  mfKeyLabel: MessageKey
  mfKeyValue?: MessageKey
  preformattedValue?: string | null
  onPress?: () => void
  style?: StyleProp<ViewStyle>
}

/** A form row that shows a chosen value and opens its picker. */
export function LabeledValueRow({
  mfKeyLabel,
  mfKeyValue,
  preformattedValue,
  onPress,
  style,
  ...field
}: Props) {
  const suffix = optionalSuffix(field, Boolean(mfKeyValue || preformattedValue))
  return (
    <Touchable hasText testID={mfKeyLabel} style={[style, styles.row]} onPress={() => onPress?.()}>
      <MFText mfKey={mfKeyLabel} mfKeySuffix={suffix} style={[formStyles.label, styles.label]} />
      <MFText mfKey={mfKeyValue} preformatted={preformattedValue} style={[formStyles.value, styles.value]} />
      <ValidationMark {...field} />
      <Icon source={chevron} style={styles.chevron} />
    </Touchable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingTop: space.l,
    paddingRight: space.l,
    paddingBottom: space.l,
  },
  label: { flexShrink: 1 },
  chevron: { marginLeft: space.s },
  value: { flex: 1, marginLeft: space.s, textAlign: 'right' },
})
