import { PureComponent, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { sameIds, type TypedId } from '../../../contract/values'
import { type MessageRecord, toMessageRecord } from '../../data/records/MessageRecord'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import iconUnsent from '../../img/generated/ic_chat_unsent.png'
import { push } from '../../navigation/navigationAction'
import { Avatar } from '../../people/Avatar'
import { fullNameOf } from '../../people/names'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { type RootState, store } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity, getEntityByTypedId } from '../../store/entities/entitySelectors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { IconButton } from '../../ui/buttons/IconButton'
import { Touchable } from '../../ui/Touchable'
import { readOut, space, typography } from '../../ui/theme'
import { ListingBubble, PictureBubble, TextBubble } from './bubbles'
import { cellStyles } from './cellStyles'
import { summaryOf } from './chatSummary'
import { type DealIds, getParties, getSenderId, roleOf } from './parties'
import { SystemCell } from './SystemCell'
import { stampText } from './stamps'
import { isKnownSystemType, readSystemMessage } from './systemMessages'

const AVATAR_SIZE = 32

const KINDS = new Map<string, 'words' | 'listing'>([
  ['normal', 'words'],
  ['direct:normal', 'words'],
  ['group_normal', 'words'],
  ['group_image', 'words'],
  ['product', 'listing'],
  ['product:by_team', 'listing'],
  ['direct:product', 'listing'],
])

interface OwnProps extends DealIds {
  messageTypedId: TypedId<'message'>
  /** The message above it. */
  olderTypedId?: TypedId<'message'>
  hasStamp: boolean
  onUnsentPress(messageTypedId: TypedId<'message'>): void
}

/** The back end's own words for a chat's last message, where this version has none. */
function getStandInText(state: RootState, message: RecordOf<'message'>) {
  const chat = getEntityByTypedId(state, (message.group_topic ?? message.topic ?? message.direct_topic)?.id)
  const isLast = chat && 'last_message_id' in chat && chat.last_message_id?.id === message.id
  return isLast ? summaryOf(chat)?.unsupported : undefined
}

const connector = connectTo((state, own: OwnProps) => {
  const record = getEntity(state, 'message', own.messageTypedId)
  const older = getEntity(state, 'message', own.olderTypedId)
  const senderId = record && getSenderId(state, record, own.buyerTypedId)
  const type = record?.message_data?.type || record?.type || ''
  const isSystem = isKnownSystemType(type)
  const { product, owner, buyer, viewer } = getParties(state, own)
  const topic = getEntity(state, 'topic', record?.topic?.id)
  return {
    record,
    viewer,
    sender: getEntity(state, 'tolvane_user', senderId),
    senderRole: roleOf(senderId, product?.owner.id, own.buyerTypedId),
    hasMissedOut: topic?.state === 'state_item_sold_to_other',
    isMine: sameIds(senderId, getMyTypedId(state)),
    followsOwn:
      older !== null && KINDS.has(older.type) && getSenderId(state, older, own.buyerTypedId) === senderId,
    standInText: record && !isSystem && !KINDS.has(type) ? getStandInText(state, record) : undefined,
    // Only system messages read these, and a change of the listing should not redraw the bubbles.
    product: isSystem ? product : null,
    owner: isSystem ? owner : null,
    buyer: isSystem ? buyer : null,
    rating: getEntity(state, 'rating', record?.rating?.id ?? record?.rating_id),
    // The card of an offer in cash says that a payment by PayPal can be asked for. That is so while a buyer's offer stands.
    payPalOffered: state.options.payPalOffered && topic?.state === 'state_counter_offering',
  }
})

class Cell extends PureComponent<OwnProps & ConnectedProps<typeof connector>> {
  private onSenderPress = () =>
    store.dispatch(push(PAGE_NAMES.PROFILE_PAGE, { userTypedId: this.props.sender?.id }))

  private renderAvatar() {
    const { sender } = this.props
    const avatar = <Avatar person={sender} size={AVATAR_SIZE} />
    if (!sender || sender.is_anonymous) return avatar
    return (
      <Touchable
        mfKeyLabel="interface.chat.profile_of"
        mfArgsLabel={{ NAME: fullNameOf(sender) }}
        hitSlop={6}
        onPress={this.onSenderPress}
      >
        {avatar}
      </Touchable>
    )
  }

  /** Of several messages in a row by one person, only the first shows their picture and name. */
  private get opensRun() {
    return this.props.hasStamp || !this.props.followsOwn
  }

  private renderSenderLine({ type }: MessageRecord) {
    const { sender, isMine, senderRole, viewer, productTypedId, hasMissedOut } = this.props
    if (KINDS.get(type) === 'listing')
      return (
        <MFText
          mfKey={`page.chat.sender_info.added${type === 'product:by_team' ? '_a_team_listing' : ''}`}
          mfArgs={{ IS_MY_MESSAGE: String(isMine), SENDER_FULL_NAME: fullNameOf(sender) }}
          style={styles.senderLine}
        />
      )
    // Pictures can be anybody's. So each run says whose it is, also below one of Support or of a guest, who must not pass
    // for a side once the first message is out of sight.
    const isOneOfMany = productTypedId || type.startsWith('group_')
    const isWithGuests = productTypedId && (senderRole === 'member' || viewer === 'member')
    const isSeen = !isMine && isOneOfMany && (this.opensRun || isWithGuests)
    const NAME = fullNameOf(sender)
    // Whoever has bought nothing could ask for the parcel of the one who has.
    const hasRole = productTypedId && !sender?.is_official && !(hasMissedOut && senderRole === 'buyer')
    const name = hasRole ? translate(`interface.chat.${senderRole}`, { NAME }) : NAME
    return (
      <MFText
        {...(isMine ? { mfKey: 'interface.chat.you' } : { preformatted: name })}
        numberOfLines={1}
        style={isSeen ? styles.senderLine : readOut}
      />
    )
  }

  private renderBubble(message: MessageRecord) {
    const { sender, isMine } = this.props
    if (KINDS.get(message.type) === 'listing') return <ListingBubble productTypedId={message.product?.id} />
    if (message.image) return <PictureBubble message={message} senderName={fullNameOf(sender)} />
    return <TextBubble text={message.content ?? ''} isMine={isMine} hasArrow={this.opensRun} />
  }

  private renderSaid(message: MessageRecord) {
    const { isMine, onUnsentPress } = this.props
    return (
      <View style={[styles.row, isMine && styles.myRow, this.opensRun && styles.firstOfRun]}>
        {!isMine && <View style={styles.avatar}>{this.opensRun && this.renderAvatar()}</View>}
        <View style={[styles.said, isMine && styles.mySaid]}>
          {this.renderSenderLine(message)}
          {this.renderBubble(message)}
        </View>
        {isMine && message.hasError && (
          <IconButton
            source={iconUnsent}
            mfKeyLabel="page.chat.label.message_has_not_been_sent_yet"
            style={styles.unsent}
            onPress={() => onUnsentPress(message.id)}
          />
        )}
      </View>
    )
  }

  private renderContent(message: MessageRecord): ReactNode {
    if (KINDS.has(message.type)) return this.renderSaid(message)
    if (isKnownSystemType(message.type)) {
      const facts = { ...this.props, message }
      const reading = readSystemMessage(facts)
      return reading && <SystemCell reading={reading} facts={facts} />
    }
    return (
      <View style={cellStyles.notice}>
        <MFText
          mfKey="page.chat.label.unknown_message_type_warning"
          preformatted={this.props.standInText}
          style={cellStyles.noticeText}
        />
      </View>
    )
  }

  override render() {
    const { record, hasStamp } = this.props
    const content = record && this.renderContent(toMessageRecord(record))
    if (!record || !content) return null
    return (
      <>
        {hasStamp && <MFText preformatted={stampText(record.createdAt)} style={styles.stamp} />}
        {content}
      </>
    )
  }
}

/** One message. It reads the store by itself, so the list can leave it alone. */
export const MessageCell = connector(Cell)

const styles = StyleSheet.create({
  stamp: { ...typography.caption, textAlign: 'center', paddingTop: space.m, paddingBottom: space.xs },
  row: { flexDirection: 'row', paddingHorizontal: space.m, paddingBottom: space.xs },
  myRow: { flexDirection: 'row-reverse' },
  firstOfRun: { paddingTop: space.xs },
  avatar: { width: AVATAR_SIZE, marginRight: space.s },
  said: { flexShrink: 1, maxWidth: '78%', alignItems: 'flex-start' },
  mySaid: { alignItems: 'flex-end' },
  senderLine: { ...typography.caption, paddingHorizontal: space.xs, paddingBottom: 2 },
  // No higher than a line of text, which must not move when its sending fails.
  unsent: { alignSelf: 'center', marginVertical: -space.xs },
})
