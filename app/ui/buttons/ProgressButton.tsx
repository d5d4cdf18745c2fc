import {
  ActivityIndicator,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import { Touchable } from '../Touchable'
import { color, typography } from '../theme'

interface Props {
  mfKey: MessageKey
  onPress?: () => void
  isProgressing?: boolean
  disabled?: boolean
  /** These two replace the default look as a whole. */
  style?: StyleProp<ViewStyle>
  disabledStyle?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** The bar that submits a form. It fills the row that it stands in. */
export function ProgressButton({
  mfKey,
  onPress,
  isProgressing,
  disabled,
  style = styles.bar,
  disabledStyle = [styles.bar, styles.disabled],
  textStyle,
}: Props) {
  if (isProgressing) {
    return (
      <View style={style}>
        <ActivityIndicator aria-label={translate('interface.loading')} color={color.onBrand} />
      </View>
    )
  }
  return (
    <Touchable
      hasText
      testID={mfKey}
      disabled={disabled}
      onPress={() => onPress?.()}
      style={disabled ? disabledStyle : style}
    >
      <MFText mfKey={mfKey} style={[styles.title, textStyle]} />
    </Touchable>
  )
}

const styles = StyleSheet.create({
  bar: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    height: 45,
    backgroundColor: color.brand,
  },
  disabled: { backgroundColor: '#B1B1B1' },
  title: { ...typography.body, color: color.onBrand, fontWeight: 'bold' },
})
