import { createElement, Fragment, type ReactNode, type Ref } from 'react'
import { type StyleProp, Text, type TextProps, type TextStyle } from 'react-native'
import { baseText } from './baseText'
import { mayOpen } from './linkTargets'
import { Link } from './messageRuntime'
import { type MessageKey, type MessageRef, piecesOf, textOf, translate } from './translate'

interface LinkProps {
  /** Makes the links of the catalogue's own text pressable; never those in arguments or `preformatted`. */
  parseLink?: boolean
  onPressLink?: (target: string) => void
  linkStyle?: StyleProp<TextStyle> | ((label: string) => StyleProp<TextStyle>)
}

export interface MFTextProps extends MessageRef, LinkProps, Omit<TextProps, 'children'> {
  /** A second text that follows the first directly. */
  mfKeySuffix?: MessageKey
  /** Each match is replaced by what `customRender` draws. */
  customRenderRegex?: RegExp
  customRender?: () => ReactNode
  ref?: Ref<Text>
}

/** The parts of a sentence never change places, so they need no keys. */
const inline = (parts: ReactNode[]) => createElement(Fragment, null, ...parts)

function renderLink({ label, target }: Link, { linkStyle, onPressLink }: LinkProps): ReactNode {
  if (!mayOpen(target)) return label
  return (
    <Text
      role="link"
      style={typeof linkStyle === 'function' ? linkStyle(label) : linkStyle}
      onPress={() => onPressLink?.(target)}
    >
      {label}
    </Text>
  )
}

/** Shows a text of the catalogue, or a ready one. */
export function MFText({
  mfKey,
  mfArgs,
  preformatted,
  fallback,
  mfKeySuffix,
  parseLink,
  onPressLink,
  linkStyle,
  customRenderRegex,
  customRender,
  style,
  ...textProps
}: MFTextProps) {
  const renderText = (text: string): ReactNode => {
    if (!customRenderRegex || !customRender) return text
    const [first, ...rest] = text.split(customRenderRegex)
    return inline([first, ...rest.flatMap((after) => [customRender(), after])])
  }

  const message = { mfKey, mfArgs, preformatted, fallback }
  const content = parseLink
    ? inline(
        [...piecesOf(message), ...piecesOf({ mfKey: mfKeySuffix })].map((piece) =>
          piece instanceof Link
            ? renderLink(piece, { linkStyle, onPressLink })
            : renderText(String(piece ?? '')),
        ),
      )
    : renderText(textOf(message) + translate(mfKeySuffix))

  return (
    <Text {...textProps} style={[baseText, style]}>
      {content}
    </Text>
  )
}
