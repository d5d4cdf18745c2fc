import { Text, type TextProps } from 'react-native'
import { baseText } from '../i18n/baseText'

/** A text that ignores the system's font scale, for badges and other boxes that cannot grow. */
export function FixedSizeText({ style, ...textProps }: TextProps) {
  return <Text allowFontScaling={false} {...textProps} style={[baseText, style]} />
}
