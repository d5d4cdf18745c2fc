import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import arrow from '../../img/generated/img_video_hint_arrow.png'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, typography } from '../../ui/theme'

interface Props {
  mfKey: MessageKey
  points?: 'down' | 'up'
  /** Where it stands over its parent. */
  style: StyleProp<ViewStyle>
  /** Moves the arrow out of the middle. */
  arrowStyle?: StyleProp<ViewStyle>
}

export function HintBubble({ mfKey, points = 'down', style, arrowStyle }: Props) {
  const isUp = points === 'up'
  return (
    <View style={[styles.hint, isUp && styles.reversed, style]}>
      <View style={styles.bubble}>
        <MFText mfKey={mfKey} maxFontSizeMultiplier={1.4} style={[styles.text, isUp && styles.small]} />
      </View>
      <View style={[isUp && styles.flipped, arrowStyle]}>
        <Icon source={arrow} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  hint: { position: 'absolute', alignItems: 'center', pointerEvents: 'none' },
  reversed: { flexDirection: 'column-reverse' },
  flipped: { transform: [{ scaleY: -1 }] },
  bubble: {
    marginVertical: -0.5,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.card,
    backgroundColor: color.surface,
  },
  text: { ...typography.small, color: color.heading, textAlign: 'center' },
  small: { fontSize: 12, lineHeight: 16 },
})
