import { type ReactNode, useRef, useState } from 'react'
import { Pressable, StyleSheet, type TextInput, type TextInputProps, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { MFTextInput, type MFTextInputProps } from '../../i18n/MFTextInput'
import { type MessageKey, translate } from '../../i18n/translate'
import { pressed } from '../../store/pressed'
import { color, radius, space, typography } from '../theme'
import { formStyles, ValidationMark } from './formRows'

/** Which keyboard a field brings up, and what the system may offer to fill in. */
const KINDS = {
  name: { autoComplete: 'name', autoCapitalize: 'words' },
  email: { autoComplete: 'email', inputMode: 'email', autoCapitalize: 'none' },
  website: { autoComplete: 'url', inputMode: 'url', autoCapitalize: 'none' },
  title: { autoComplete: 'off', autoCapitalize: 'none' },
  prose: { multiline: true, autoCorrect: true, enterKeyHint: 'enter' },
  phone: { autoComplete: 'tel-national', inputMode: 'tel' },
  newPassword: { autoComplete: 'new-password', secureTextEntry: true, autoCapitalize: 'none' },
  currentPassword: { autoComplete: 'current-password', secureTextEntry: true, autoCapitalize: 'none' },
} as const satisfies Record<string, TextInputProps>

interface Props extends Omit<MFTextInputProps, 'style' | 'onTextInputRef'> {
  kind: keyof typeof KINDS
  /** Stands above the field. Without one, the placeholder names it. */
  mfKeyLabel?: MessageKey
  /** Stands between the label and the field. */
  mfKeyDescription?: MessageKey
  isInvalid?: boolean
  /** Inside the frame, before the text. */
  leading?: ReactNode
  /** Under the frame. */
  children?: ReactNode
}

/** A framed field. Its return key leaves the focus where it is, for `onSubmitEditing` to move it. */
export function FormField({
  kind,
  mfKeyLabel,
  mfKeyDescription,
  isInvalid,
  leading,
  children,
  ...inputProps
}: Props) {
  const [isFocused, setFocused] = useState(false)
  const input = useRef<TextInput>(null)
  const keepInput = useRef((mounted: TextInput | null) => {
    input.current = mounted
  }).current
  return (
    <View style={styles.field}>
      {mfKeyLabel && (
        <Pressable aria-hidden accessible={false} tabIndex={-1} onPress={() => input.current?.focus()}>
          <MFText mfKey={mfKeyLabel} style={styles.label} />
          {mfKeyDescription && <MFText mfKey={mfKeyDescription} style={typography.caption} />}
        </Pressable>
      )}
      <View style={[styles.frame, isFocused && styles.focused, isInvalid && styles.invalid]}>
        {leading}
        <MFTextInput
          aria-label={translate(mfKeyLabel ?? inputProps.mfKeyPlaceholder)}
          aria-invalid={isInvalid}
          autoCorrect={false}
          enterKeyHint="done"
          blurOnSubmit={false}
          placeholderTextColor={color.iconMuted}
          underlineColorAndroid="transparent"
          {...KINDS[kind]}
          {...inputProps}
          style={[formStyles.bareInput, styles.input, kind === 'prose' && styles.prose]}
          onTextInputRef={keepInput}
          onFocus={(event) => {
            setFocused(true)
            inputProps.onFocus?.(event)
          }}
          onBlur={(event) => {
            setFocused(false)
            inputProps.onBlur?.(event)
          }}
          onSubmitEditing={(event) => pressed(inputProps.onSubmitEditing?.(event))}
        />
        <ValidationMark canRenderAlert shouldRenderAlert={isInvalid} />
      </View>
      {children}
    </View>
  )
}

const ring = (tone: string) => ({ borderColor: tone, boxShadow: `0 0 0 1px ${tone}` })

const styles = StyleSheet.create({
  field: { gap: space.s },
  label: { ...typography.small, color: color.heading, fontWeight: 'bold' },
  frame: {
    flexDirection: 'row',
    paddingRight: space.l,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.control,
  },
  focused: ring(color.text),
  invalid: ring(color.danger),
  input: {
    flex: 1,
    minHeight: 48,
    paddingLeft: space.m,
    fontSize: typography.body.fontSize,
    color: color.heading,
  },
  prose: { height: 110, paddingVertical: space.m, textAlignVertical: 'top' },
})
