import { type ImageSourcePropType, StyleSheet, Text, View } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import lockIcon from '../../img/generated/ic_lock.png'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, space, TOUCH_TARGET, typography } from '../../ui/theme'

interface Worded {
  mfKey: MessageKey
  /** Follows the sentence, in bold. */
  value?: string
}

const renderValue = (value?: string) => value && <MFText preformatted={value} style={styles.value} />

/** The picture at the top of a sign-in page, and what the page asks for. */
export function Introduction({ picture, mfKey, value }: Partial<Worded> & { picture: ImageSourcePropType }) {
  return (
    <View style={styles.introduction}>
      <Icon source={picture} />
      {mfKey && (
        <Text style={[deviceInfo.isSmallScreen ? typography.small : typography.body, styles.request]}>
          <MFText mfKey={mfKey} /> {renderValue(value)}
        </Text>
      )}
    </View>
  )
}

/** Says under a field what others will see of it. */
export function PrivacyNote({ mfKey, value }: Worded) {
  return (
    <View style={styles.note}>
      <Icon source={lockIcon} size={14} />
      <Text style={styles.noteText}>
        <MFText mfKey={mfKey} />
        {renderValue(value)}
      </Text>
    </View>
  )
}

interface SideLinkProps {
  mfKey: MessageKey
  /** For a way out, which should not draw the eye. */
  isQuiet?: boolean
  onPress(): void
}

/** A lesser way on, beside the page's main button. */
export function SideLink({ mfKey, isQuiet, onPress }: SideLinkProps) {
  return (
    <Touchable hasText testID={mfKey} style={styles.sideLink} onPress={() => onPress()}>
      <MFText mfKey={mfKey} style={[styles.sideLinkText, isQuiet && styles.quiet]} />
    </Touchable>
  )
}

export type LegalWord = MessageKey | { mfKey: MessageKey; onPress(): void }

/** The small print: plain words and links, wrapped and centred. */
export function LegalNote({ words }: { words: LegalWord[] }) {
  return (
    <View style={styles.legal}>
      {words.map((word, index) =>
        typeof word === 'string' ? (
          <MFText key={word} mfKey={word} style={[typography.caption, index === 0 && styles.ownLine]} />
        ) : (
          <Touchable key={word.mfKey} hasText role="link" hitSlop={10} onPress={() => word.onPress()}>
            <MFText mfKey={word.mfKey} style={styles.legalLink} />
          </Touchable>
        ),
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  introduction: { alignItems: 'center', gap: space.l, marginVertical: space.s },
  request: { maxWidth: 296, textAlign: 'center' },
  value: { color: color.heading, fontWeight: 'bold' },
  note: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  noteText: { ...typography.caption, flexShrink: 1 },
  sideLink: {
    alignSelf: 'center',
    justifyContent: 'center',
    minHeight: TOUCH_TARGET,
    paddingHorizontal: space.m,
  },
  sideLinkText: { ...typography.small, color: color.brandText, fontWeight: 'bold', textAlign: 'center' },
  quiet: { color: color.textMuted },
  legal: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
  ownLine: { width: '100%', textAlign: 'center' },
  legalLink: { ...typography.caption, color: color.text, textDecorationLine: 'underline' },
})
