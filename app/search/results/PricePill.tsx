import { useRef, useState } from 'react'
import { Pressable, StyleSheet, type TextInput } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { MFTextInput } from '../../i18n/MFTextInput'
import { type MessageKey, translate } from '../../i18n/translate'
import { formStyles } from '../../ui/forms/formRows'
import { color, space, TOUCH_TARGET, typography } from '../../ui/theme'

interface Props {
  mfKey: MessageKey
  symbol: string
  value: string
  onChangeText(text: string): void
  onSubmitEditing(): void
}

const FITTING = { maxFontSizeMultiplier: 1.4 }

/** One end of a price range. */
export function PricePill({ mfKey, symbol, ...input }: Props) {
  const [isFocused, setFocused] = useState(false)
  const field = useRef<TextInput>(null)
  const isOn = isFocused || input.value !== ''
  const label = translate(mfKey, { CURRENCY: symbol })
  return (
    <Pressable
      accessible={false}
      tabIndex={-1}
      style={[styles.pill, isOn && styles.pillOn]}
      onPress={() => field.current?.focus()}
    >
      {isOn && <MFText {...FITTING} aria-hidden preformatted={symbol} style={styles.text} />}
      <MFTextInput
        {...input}
        {...FITTING}
        ref={field}
        aria-label={label}
        placeholder={isOn ? undefined : label}
        placeholderTextColor={color.textMuted}
        inputMode="decimal"
        maxLength={5}
        underlineColorAndroid="transparent"
        style={[formStyles.bareInput, styles.text, styles.input]}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
      />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  pill: {
    flex: 1,
    height: TOUCH_TARGET,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.l,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: TOUCH_TARGET / 2,
  },
  pillOn: { borderColor: color.brand },
  text: { fontSize: typography.body.fontSize, color: color.brandText },
  input: { flex: 1 },
})
