import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { MFText } from '../i18n/MFText'
import { type MessageKey, translate } from '../i18n/translate'
import { Touchable } from '../ui/Touchable'
import { color, space, TOUCH_TARGET, typography } from '../ui/theme'

interface Props {
  mfKey: MessageKey
  /** A text button at the other end of the line. */
  link?: { mfKey: MessageKey; onPress(): void } | false
  /** Follows the title. */
  children?: ReactNode
}

export function SectionTitle({ mfKey, link, children }: Props) {
  return (
    <View style={styles.line}>
      <MFText role="heading" mfKey={mfKey} style={styles.title} />
      {children}
      {link && (
        <Touchable
          accessibilityLabel={`${translate(link.mfKey)}, ${translate(mfKey)}`}
          style={styles.link}
          onPress={() => link.onPress()}
        >
          <MFText mfKey={link.mfKey} style={styles.linkText} />
        </Touchable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: {
    minHeight: TOUCH_TARGET,
    flexDirection: 'row',
    alignItems: 'center',
    marginTop: space.xs,
    paddingLeft: space.l,
  },
  title: { ...typography.caption, flexShrink: 1, fontWeight: 'bold', letterSpacing: 0.3 },
  link: {
    height: TOUCH_TARGET,
    justifyContent: 'center',
    marginLeft: 'auto',
    paddingHorizontal: space.l,
    outlineOffset: -2,
  },
  linkText: { ...typography.small, color: color.brandText },
})
