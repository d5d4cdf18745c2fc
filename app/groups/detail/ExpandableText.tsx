import { useState } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { MFText } from '../../i18n/MFText'
import { Touchable } from '../../ui/Touchable'
import { color, space } from '../../ui/theme'

interface Props {
  text: string
  numberOfLines: number
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** The first lines of a text, with a button for the rest when there is more. */
export function ExpandableText({ text, numberOfLines, style, textStyle }: Props) {
  const [isExpanded, setExpanded] = useState(false)
  const [fullHeight, setFullHeight] = useState(0)
  const [shownHeight, setShownHeight] = useState(Infinity)
  return (
    <View style={style}>
      <View style={styles.frame}>
        <MFText
          aria-hidden
          preformatted={text}
          style={[textStyle, styles.measure]}
          onLayout={({ nativeEvent }) => setFullHeight(nativeEvent.layout.height)}
        />
        <MFText
          preformatted={text}
          numberOfLines={isExpanded ? undefined : numberOfLines}
          ellipsizeMode={deviceInfo.select({ ios: 'clip', android: 'tail' })}
          style={textStyle}
          onLayout={({ nativeEvent }) => setShownHeight(nativeEvent.layout.height)}
        />
        {!isExpanded && fullHeight > shownHeight + 1 && (
          <Touchable
            hasText
            feedback="none"
            hitSlop={space.m}
            style={styles.more}
            onPress={() => setExpanded(true)}
          >
            <MFText mfKey="view.more_text_button" style={[textStyle, styles.moreText]} />
          </Touchable>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { overflow: 'hidden' },
  measure: { position: 'absolute', left: 0, right: 0, opacity: 0, pointerEvents: 'none' },
  more: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    outlineOffset: -2,
    backgroundColor: color.surface,
    boxShadow: `-12px 0 8px ${color.surface}`,
  },
  moreText: { color: color.brandText },
})
