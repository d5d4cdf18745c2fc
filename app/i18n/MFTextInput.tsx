import { type Ref, useImperativeHandle, useRef } from 'react'
import { TextInput, type TextInputProps } from 'react-native'
import { baseText } from './baseText'
import { type MessageArgs, type MessageKey, translate } from './translate'

export interface MFTextInputProps extends TextInputProps {
  /** Shown unless a ready `placeholder` is given. */
  mfKeyPlaceholder?: MessageKey
  mfArgsPlaceholder?: MessageArgs
  ref?: Ref<TextInput>
  /** Receives the platform's input like `ref`, also through components that wrap this one. */
  onTextInputRef?: (input: TextInput | null) => void
}

export function MFTextInput({
  mfKeyPlaceholder,
  mfArgsPlaceholder,
  ref,
  onTextInputRef,
  placeholder,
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
    />
  )
}
