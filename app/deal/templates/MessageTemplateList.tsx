import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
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

/** Keeps as much room as the row takes, until it is known whether there will be one. */
export const MessageTemplateRoom = ({ style }: Pick<Props, 'style'>) => (
  <View aria-hidden style={[styles.chips, style]}>
    <View style={[styles.chip, styles.unseen]}>
      <MFText preformatted=" " style={typography.small} />
    </View>
  </View>
)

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
  unseen: { opacity: 0 },
})
