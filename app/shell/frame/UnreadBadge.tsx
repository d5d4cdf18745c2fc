import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { getUnreadCountText } from '../../deal/inbox/chatFeed'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { FixedSizeText } from '../../ui/FixedSizeText'
import { color } from '../../ui/theme'

const connector = connectTo((state) => ({ text: getUnreadCountText(state) }))

/** The number of unread chats; nothing when there are none. */
export const UnreadBadge = connector(
  ({ text, style }: ConnectedProps<typeof connector> & { style?: StyleProp<ViewStyle> }) =>
    text ? (
      <View style={[styles.badge, style]}>
        <FixedSizeText style={styles.count}>{text}</FixedSizeText>
      </View>
    ) : null,
)

const styles = StyleSheet.create({
  badge: {
    height: 18,
    minWidth: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    borderWidth: 1,
    borderColor: color.surface,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: color.brand,
  },
  count: { fontSize: 12, lineHeight: 15, color: color.onBrand },
})
