import { type Ref, useImperativeHandle, useRef } from 'react'
import { TextInput, type TextInputProps } from 'react-native'
import { baseText } from './baseText'
import { type MessageArgs, type MessageKey, translate } from './translate'

export interface MFTextInputProps extends TextInputProps {
  /** Shown unless a ready `placeholder` is given. */
  mfKeyPlaceholder?: MessageKey
  mfArgsPlaceholder?: MessageArgs
  /** The text that the input starts with. */
  mfKeyDefaultValue?: MessageKey
  ref?: Ref<TextInput>
  /** Receives the platform's input like `ref`, also through components that wrap this one. */
  onTextInputRef?: (input: TextInput | null) => void
}

export function MFTextInput({
  mfKeyPlaceholder,
  mfArgsPlaceholder,
  mfKeyDefaultValue,
  ref,
  onTextInputRef,
  placeholder,
  defaultValue,
  style,
  ...inputProps
}: MFTextInputProps) {
  const input = useRef<TextInput>(null)
  const mountedInput = () => input.current as TextInput
  useImperativeHandle(ref, mountedInput, [])
  useImperativeHandle(onTextInputRef, mountedInput, [])

  return (
    <TextInput
      {...inputProps}
      ref={input}
      style={[baseText, style]}
      placeholder={placeholder || translate(mfKeyPlaceholder, mfArgsPlaceholder) || undefined}
      defaultValue={mfKeyDefaultValue ? translate(mfKeyDefaultValue) : defaultValue}
    />
  )
}
