import { ScrollView, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { AUTH_LEVEL } from '../../account/gates/authGate'
import { withAuth } from '../../account/gates/withAuth'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { type MessageRole, templatesOf } from './messageTemplates'

interface Props {
  messageRole: MessageRole
  style?: StyleProp<ViewStyle>
  onPressMessageTemplate(mfKey: MessageKey): void
}

/** A row of ready messages. */
export function MessageTemplateList({ messageRole, style, onPressMessageTemplate }: Props) {
  return (
    <ScrollView
      horizontal
      role="toolbar"
      aria-label={translate('interface.ready_messages')}
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      style={[styles.strip, style]}
      contentContainerStyle={styles.chips}
    >
      {templatesOf(messageRole).map((mfKey) => (
        <Touchable
          key={mfKey}
          hasText
          hitSlop={space.xs}
          style={styles.chip}
          onPress={() => onPressMessageTemplate(mfKey)}
        >
          <MFText mfKey={mfKey} numberOfLines={1} style={typography.small} />
        </Touchable>
      ))}
    </ScrollView>
  )
}

export const AuthenticatedMessageTemplateList = withAuth('onPressMessageTemplate', MessageTemplateList)

export const UsernameNeededMessageTemplateList = withAuth('onPressMessageTemplate', MessageTemplateList, {
  minAuthLevel: AUTH_LEVEL.WITH_NAME,
})

const styles = StyleSheet.create({
  strip: { flexGrow: 0, flexShrink: 0 },
  chips: { gap: space.s, paddingHorizontal: space.m, paddingVertical: 6 },
  chip: {
    minHeight: 34,
    justifyContent: 'center',
    paddingHorizontal: space.m,
    borderRadius: radius.chip,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: color.surface,
  },
})
