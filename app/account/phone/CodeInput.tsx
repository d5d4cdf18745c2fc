import { type Ref, useState } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import { CODE_LENGTH } from '../../../contract/people/account'
import { Pulse } from '../../../device/screen/pulse'
import { MFText } from '../../i18n/MFText'
import { MFTextInput } from '../../i18n/MFTextInput'
import { translate } from '../../i18n/translate'
import { formStyles } from '../../ui/forms/formRows'
import { color, radius, space, typography } from '../../ui/theme'

const POSITIONS = Array.from({ length: CODE_LENGTH }, (_, position) => position)
const BLINK_MS = 500

interface Props {
  ref: Ref<TextInput>
  code: string
  onChangeText(text: string): void
}

/** A box for each digit. One unseen field lies over them, so that pasting and the system's suggestion work. */
export function CodeInput({ ref, code, onChangeText }: Props) {
  const [isFocused, setFocused] = useState(false)
  const renderBox = (position: number) => {
    const isActive = isFocused && position === code.length
    return (
      <View key={position} aria-hidden style={[styles.box, isActive && styles.active]}>
        {isActive ? (
          <Pulse to={0} ms={BLINK_MS} style={styles.cursor} />
        ) : (
          <MFText preformatted={code[position]} style={typography.display} />
        )}
      </View>
    )
  }
  return (
    <View style={styles.row}>
      {POSITIONS.map(renderBox)}
      <MFTextInput
        ref={ref}
        aria-label={translate('page.verification.label.code')}
        inputMode="numeric"
        autoComplete="one-time-code"
        enterKeyHint="done"
        caretHidden
        selection={{ start: code.length, end: code.length }}
        value={code}
        style={[formStyles.bareInput, styles.unseen]}
        onChangeText={onChangeText}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignSelf: 'center', maxWidth: '100%', gap: space.m },
  box: {
    width: 56,
    minHeight: 64,
    flexShrink: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.card,
    backgroundColor: color.ground,
  },
  active: { borderWidth: 2, borderColor: color.brand, backgroundColor: color.surface },
  cursor: { width: 3, height: 28, borderRadius: 2, backgroundColor: color.brand },
  // An iPhone gives no touches to a view that is wholly transparent, and zooms in on small type.
  unseen: { position: 'absolute', inset: 0, opacity: 0.02, color: 'transparent', fontSize: 17 },
})
