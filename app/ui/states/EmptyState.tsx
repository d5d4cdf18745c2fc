import type { ReactNode } from 'react'
import { type ImageSourcePropType, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageArgs, MessageKey } from '../../i18n/translate'
import emptyPicture from '../../img/generated/img_state_empty.png'
import { Icon } from '../pictures/Icon'
import { color, space, typography } from '../theme'

export interface EmptyStateProps {
  picture?: ImageSourcePropType
  mfKeyTitle?: MessageKey
  mfKeyText?: MessageKey
  /** For title and text alike. */
  mfArgs?: MessageArgs
  style?: StyleProp<ViewStyle>
  /** The next step, usually a `Button`. */
  children?: ReactNode
}

/** What a list or page shows when it has nothing: a picture, a sentence and the next step. */
export function EmptyState({
  picture = emptyPicture,
  mfKeyTitle,
  mfKeyText,
  mfArgs,
  style,
  children,
}: EmptyStateProps) {
  return (
    <View style={[styles.state, style]}>
      <Icon source={picture} style={styles.picture} />
      {mfKeyTitle && <MFText role="heading" mfKey={mfKeyTitle} mfArgs={mfArgs} style={styles.title} />}
      {mfKeyText && <MFText mfKey={mfKeyText} mfArgs={mfArgs} style={styles.text} />}
      {children && <View style={styles.nextStep}>{children}</View>}
    </View>
  )
}

const styles = StyleSheet.create({
  state: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.s, padding: space.xxl },
  picture: { marginBottom: space.xs },
  title: { ...typography.title, textAlign: 'center' },
  text: { ...typography.body, color: color.textMuted, textAlign: 'center', maxWidth: 320 },
  nextStep: { marginTop: space.l, minWidth: 160, gap: space.s },
})
