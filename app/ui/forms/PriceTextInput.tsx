import { useState } from 'react'
import { MFTextInput, type MFTextInputProps } from '../../i18n/MFTextInput'
import { readTypedPrice, type TypedPrice } from './typedNumbers'

interface Props extends MFTextInputProps {
  onChangePrice?: (typed: TypedPrice) => void
  /** Two unless given. */
  decimals?: number
}

/** An input that takes nothing but a price. */
export function PriceTextInput({
  onChangePrice,
  onChangeText,
  decimals,
  defaultValue,
  value,
  ...inputProps
}: Props) {
  const [typedText, setTypedText] = useState<string>()

  function onType(text: string) {
    const typed = readTypedPrice(text, decimals)
    setTypedText(typed.priceText)
    onChangeText?.(typed.priceText)
    onChangePrice?.(typed)
  }

  return (
    <MFTextInput
      inputMode="decimal"
      {...inputProps}
      value={value ?? typedText ?? defaultValue ?? ''}
      onChangeText={onType}
    />
  )
}
