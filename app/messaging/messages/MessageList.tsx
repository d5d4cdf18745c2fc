import { createRef, PureComponent, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { isSystemMessage } from '../../../contract/deals/messageTypes'
import { type MaybeTypedId, NO_ID, type TypedId, typed } from '../../../contract/values'
import type { Subscription } from '../../../device/core/emitter'
import { AppState } from '../../../device/phone/appState'
import { announce } from '../../../device/screen/announce'
import { BottomUpList, type BottomUpListHandle } from '../../../device/screen/bottomUpList'
import { afterNextFrame } from '../../../device/screen/interactions'
import {
  getEndReached,
  getIsFetching,
  getMessageItems,
  type MessageItem,
} from '../../data/records/messageSync'
import { pubsub } from '../../data/road/pubsub'
import { productAndChatAction } from '../../deal/productAndChatAction'
import { translate } from '../../i18n/translate'
import { fullNameOf } from '../../people/names'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import {
  getChatFeedTypedIdByChatTypedId,
  getEntity,
  getEntityByTypedId,
} from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { RetryRow } from '../../ui/states/RetryRow'
import { color } from '../../ui/theme'
import { BuyerLocationLine, EmptyChatHints } from './ChatOpening'
import { MessageCell } from './MessageCell'
import { type DealIds, getSenderId } from './parties'
import { hasStamp } from './stamps'

interface OwnProps extends DealIds {
  chatTypedId: MaybeTypedId<ChatRecordType>
  /** Holds the messages while the chat has no id. */
  tempChatTypedId: MaybeTypedId<ChatRecordType>
  isScreenActive: boolean
  /** Shown while nobody has written. An item chat has hints of its own. */
  empty?: ReactNode
  /** The first message is about to go out. Until then a spinner stands in the place of the hints. */
  isBeginning?: boolean
  onUnsentPress(messageTypedId: TypedId<'message'>): void
}

const connector = connectTo(
  (state, { chatTypedId, tempChatTypedId, buyerTypedId }: OwnProps) => {
    const chat = getEntityByTypedId(state, chatTypedId)
    const own = getMessageItems(state, chatTypedId)
    // In the moment between the chat's arrival and the move of its messages, they must not vanish.
    const items = own.length > 0 ? own : getMessageItems(state, tempChatTypedId)
    const newest = getEntity(state, 'message', items[0]?.id)
    const myTypedId = getMyTypedId(state)
    const row = getEntity(state, 'chat_feed', getChatFeedTypedIdByChatTypedId(state, chatTypedId))
    return {
      items,
      myTypedId,
      hasHistory: Boolean(chat && 'first_message_id' in chat && chat.first_message_id),
      isFetching: getIsFetching(state, chatTypedId ?? NO_ID),
      endReached: getEndReached(state, chatTypedId ?? NO_ID),
      newestOfOthers: newest && getSenderId(state, newest, buyerTypedId) !== myTypedId ? newest.id : null,
      countsAsUnread: (row?.cached_message_count ?? 0) > 0,
    }
  },
  { productAndChatAction },
)

type Props = OwnProps & ConnectedProps<typeof connector>

class List extends PureComponent<Props, { hasFailed: boolean }> {
  override state = { hasFailed: false }
  private readonly scroller = createRef<BottomUpListHandle>()
  /** What arrives while the list does not follow stays unread until the list is back. */
  private isFollowing = true
  private subscriptions: Subscription[] = []
  /** A chat loads one page at a time; what was asked for meanwhile waits here. */
  private readonly waiting = { newest: false, older: false }

  override componentDidMount() {
    const { tempChatTypedId, productAndChatAction } = this.props
    const takeOver = () => this.takeOverTemporaryMessages(tempChatTypedId)
    // Messages that an earlier run of the app could not send are listed too.
    if (tempChatTypedId) inBackground(() => productAndChatAction.listFailed(tempChatTypedId).then(takeOver))
    this.catchUp()
    this.subscriptions = [
      AppState.addListener('change', (state) => state === 'active' && this.catchUp()),
      pubsub.addReconnectListener(this.catchUp),
    ]
  }

  override componentDidUpdate(before: Props) {
    const { chatTypedId, myTypedId, hasHistory, isScreenActive, isFetching, newestOfOthers, countsAsUnread } =
      this.props
    // What I write or do in a deal is shown, wherever I was reading. Android stops a list that scrolls while a row comes.
    if (newestOfOthers === null && this.props.items[0]?.id !== before.items[0]?.id)
      void afterNextFrame().then(() => this.scroller.current?.scrollToNewest())
    if (chatTypedId !== before.chatTypedId) this.takeOverTemporaryMessages(before.tempChatTypedId)
    if (
      chatTypedId !== before.chatTypedId ||
      myTypedId !== before.myTypedId ||
      hasHistory !== before.hasHistory
    )
      return this.catchUp()
    const hasNews = newestOfOthers !== null && newestOfOthers !== before.newestOfOthers
    if (hasNews && isScreenActive && before.items.length > 0) this.announce(newestOfOthers)
    // The row's count can arrive after the message that it counts has been read.
    if (hasNews || (countsAsUnread && (!before.countsAsUnread || isScreenActive !== before.isScreenActive)))
      this.markRead()
    if (before.isFetching && !isFetching) this.fetchWaiting()
  }

  override componentWillUnmount() {
    for (const subscription of this.subscriptions) subscription.remove()
  }

  private takeOverTemporaryMessages(fromChatTypedId: MaybeTypedId<ChatRecordType>) {
    const { chatTypedId: toChatTypedId, productAndChatAction } = this.props
    if (fromChatTypedId && toChatTypedId)
      productAndChatAction.migrateMessages({ fromChatTypedId, toChatTypedId })
  }

  private markRead() {
    const { chatTypedId, isScreenActive, productAndChatAction } = this.props
    if (!chatTypedId || !isScreenActive || !this.isFollowing || AppState.currentState !== 'active') return
    // The message is drawn first.
    inBackground(() => afterNextFrame().then(() => productAndChatAction.clearUnreadCount({ chatTypedId })))
  }

  /** Has a new message read out. Steps of a deal are left out, since the deal bar tells of them. */
  private announce(messageTypedId: TypedId<'message'>) {
    const state = store.getState()
    const message = getEntity(state, 'message', messageTypedId)
    if (!message || isSystemMessage(message.type)) return
    const senderId = getSenderId(state, message, this.props.buyerTypedId)
    const NAME = fullNameOf(getEntity(state, 'tolvane_user', senderId))
    announce(
      message.content ? `${NAME}: ${message.content}` : translate('interface.chat.picture_from', { NAME }),
    )
  }

  private catchUp = () => {
    this.waiting.newest = true
    this.fetchWaiting()
    this.markRead()
  }

  private onScroll = (isFollowing: boolean) => {
    this.isFollowing = isFollowing
    if (this.props.countsAsUnread) this.markRead()
  }

  private onOldestReached = () => {
    this.waiting.older = true
    this.fetchWaiting()
  }

  private fetchWaiting() {
    const { chatTypedId, isFetching, endReached, productAndChatAction } = this.props
    const isInitialFetch = this.waiting.newest
    if (!chatTypedId || isFetching || !(isInitialFetch || (this.waiting.older && !endReached))) return
    this.waiting[isInitialFetch ? 'newest' : 'older'] = false
    this.setState({ hasFailed: false })
    productAndChatAction
      .fetchMessages({ chatTypedId, isInitialFetch, forceFetchFromRemote: isInitialFetch })
      .catch(() => this.setState({ hasFailed: true }))
  }

  private renderItem = (item: MessageItem, index: number) => {
    const { items, productTypedId, buyerTypedId, onUnsentPress } = this.props
    const older = items[index + 1]
    return (
      <MessageCell
        messageTypedId={item.id}
        olderTypedId={older?.id}
        hasStamp={hasStamp(item, older)}
        productTypedId={productTypedId}
        buyerTypedId={buyerTypedId}
        onUnsentPress={onUnsentPress}
      />
    )
  }

  private get deal() {
    const { productTypedId, buyerTypedId, chatTypedId } = this.props
    return productTypedId ? { productTypedId, buyerTypedId, topicTypedId: typed('topic', chatTypedId) } : null
  }

  private renderTop() {
    const { isFetching, endReached, hasHistory } = this.props
    if (endReached) return this.deal ? <BuyerLocationLine {...this.deal} /> : undefined
    if (!hasHistory) return undefined
    if (this.state.hasFailed && !isFetching)
      return <RetryRow mfKey="interface.failed.title" onRetry={this.onOldestReached} />
    // The room stays between two pages, or what is read at the top would move.
    return (
      <View style={styles.older}>{isFetching && <LoadingIndicator colorOverride={color.iconMuted} />}</View>
    )
  }

  private renderWithoutMessages() {
    if (!this.props.hasHistory && !this.props.isBeginning)
      return this.deal ? <EmptyChatHints {...this.deal} /> : this.props.empty
    // One row: a deal bar or the keyboard may leave no room for more.
    return this.state.hasFailed ? (
      <RetryRow mfKey="interface.failed.title" onRetry={this.catchUp} />
    ) : (
      <LoadingIndicator style={styles.list} />
    )
  }

  override render() {
    const { items } = this.props
    return (
      <View style={styles.list}>
        {items.length === 0 ? (
          this.renderWithoutMessages()
        ) : (
          <BottomUpList
            ref={this.scroller}
            label={translate('interface.chat.messages')}
            items={items}
            renderItem={this.renderItem}
            top={this.renderTop()}
            onOldestReached={this.onOldestReached}
            onScroll={this.onScroll}
          />
        )}
      </View>
    )
  }
}

/** The messages of one chat, newest at the bottom. It loads them, and marks them read while they are seen. */
export const MessageList = connector(List)

const styles = StyleSheet.create({
  list: { flex: 1, overflow: 'hidden' },
  older: { height: 52, justifyContent: 'center' },
})
