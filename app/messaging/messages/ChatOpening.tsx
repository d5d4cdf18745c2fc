import { StyleSheet, View } from 'react-native'
import { type MaybeTypedId, NO_ID } from '../../../contract/values'
import { MFText } from '../../i18n/MFText'
import iconPlace from '../../img/generated/ic_chat_place.png'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity, getTopicInvitedBy } from '../../store/entities/entitySelectors'
import { Icon } from '../../ui/pictures/Icon'
import { space, typography } from '../../ui/theme'
import { cellStyles } from './cellStyles'
import { buyerLocationText, hintsFor } from './openingTexts'
import { type DealIds, getParties } from './parties'

const connector = connectTo((state, own: DealIds & { topicTypedId: MaybeTypedId<'topic'> }) => ({
  ...getParties(state, own),
  topic: getEntity(state, 'topic', own.topicTypedId),
  inviter: getEntity(
    state,
    'tolvane_user',
    getTopicInvitedBy(state, own.topicTypedId, getMyTypedId(state) ?? NO_ID),
  ),
  distanceUnit: state.app.distanceUnit,
}))

type Props = ConnectedProps<typeof connector>

/** What an item chat shows before anybody has written. */
export const EmptyChatHints = connector((props: Props) => (
  <View style={styles.hints}>
    {hintsFor(props).map((hint) => (
      <View key={hint} style={[cellStyles.sheet, styles.hint]}>
        <MFText preformatted={hint} style={styles.hintText} />
      </View>
    ))}
  </View>
))

/** Tells the seller, above the first message, how far away the buyer is. */
export const BuyerLocationLine = connector(({ viewer, topic, buyer, distanceUnit }: Props) => {
  const text = viewer === 'seller' && topic && buyerLocationText(topic, buyer, distanceUnit)
  if (!text) return null
  return (
    <View style={[cellStyles.notice, styles.location]}>
      <Icon source={iconPlace} />
      <MFText preformatted={text} style={[cellStyles.noticeText, styles.place]} />
    </View>
  )
})

const styles = StyleSheet.create({
  hints: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    paddingHorizontal: space.xxl,
    overflow: 'hidden',
  },
  hint: { paddingHorizontal: space.l, paddingVertical: space.m },
  hintText: { ...typography.small, textAlign: 'center' },
  location: { flexDirection: 'row', gap: space.xs, marginTop: space.m, marginBottom: 0 },
  place: { flexShrink: 1 },
})
