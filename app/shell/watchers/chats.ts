import { createSelector } from 'reselect'
import { typed } from '../../../contract/values'
import {
  type ChatFeedChannelPayload,
  type ChatFeedFilter,
  chatFeedChannel,
  FILTER_TYPES,
  type GroupTopicPayload,
} from '../../../contract/wire/channels'
import type { Subscription } from '../../../device/core/emitter'
import { KeyUnreadMessageCount, TolvaneKeyValueStoreModule } from '../../../device/notifications/unreadCount'
import { addBlockedBy, loadAndFetchBlockedUsers, removeBlockedBy } from '../../account/me/blocking'
import { pubsub } from '../../data/road/pubsub'
import {
  getChatFeedItemArray,
  getDetailedUnreadCount,
  getIsProvisional,
  getOngoingRequest,
} from '../../deal/inbox/chatFeed'
import { removeChatFeed } from '../../deal/inbox/chatFeedAction'
import { fetchChatFeeds, refreshChatFeed } from '../../deal/inbox/chatFeedSync'
import {
  catchUpOnJoinedChat,
  catchUpOnOpenChats,
  catchUpWithRow,
  forgetMessagesOf,
} from '../../deal/messages/catchingUp'
import { onReceiveMessage } from '../../deal/messages/receipt'
import type { AsyncThunk } from '../../store/action'
import type { RootState } from '../../store/currentStore'
import { getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { getEntityFromTable, getEntityTable } from '../../store/entities/entitySelectors'
import { eventBus } from '../../store/eventBus'
import {
  ACTION_BLOCKED_BY,
  ACTION_CHAT_FEED_DELETE,
  ACTION_CHAT_FEED_RELOAD,
  ACTION_CHAT_FEED_UPDATE,
  ACTION_CHATS_JOINED,
  ACTION_MESSAGE_ADDED,
  ACTION_UNBLOCKED_BY,
} from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { getNetworkQueue } from '../../store/networkQueue'
import { observe, refresher, stopAll, type Watcher } from './watcher'

const onRowNews =
  (news: Extract<ChatFeedChannelPayload, { chat_feed_id: string }>): AsyncThunk =>
  async (dispatch) => {
    const chatFeedTypedId = typed('chat_feed', news.chat_feed_id)
    const filters = news.chat_feed_filter_types ?? FILTER_TYPES
    if (news.action === ACTION_CHAT_FEED_DELETE) {
      await Promise.all(
        filters.map((filterType) => dispatch(removeChatFeed({ chatFeedTypedId, filterType }))),
      )
    } else if (news.action === ACTION_CHAT_FEED_UPDATE) {
      await dispatch(refreshChatFeed(chatFeedTypedId, filters))
      await dispatch(catchUpWithRow(chatFeedTypedId))
    }
  }

/** The chats of my groups, archived ones too. */
const getGroupTopicChannels = createSelector(
  (state: RootState) => getChatFeedItemArray(state, 'all', 'active', 'local'),
  (state: RootState) => getChatFeedItemArray(state, 'all', 'archived', 'local'),
  (state: RootState) => getEntityTable(state, 'chat_feed'),
  (active, archived, rows) =>
    [...active, ...archived].flatMap(({ id }) => getEntityFromTable(rows, id)?.group_topic?.id ?? []),
)

/** The function that it gives keeps exactly the named channels subscribed. */
function channelSet<Payload extends ChatFeedChannelPayload | GroupTopicPayload>(
  onPayload: (payload: Payload) => void,
) {
  const subscriptions = new Map<string, Subscription>()
  return (channels: readonly string[]) => {
    const wanted = new Set(channels)
    for (const [channel, subscription] of subscriptions) {
      if (wanted.has(channel)) continue
      subscription.remove()
      subscriptions.delete(channel)
    }
    for (const channel of wanted) {
      if (!subscriptions.has(channel)) subscriptions.set(channel, pubsub.subscribe(channel, onPayload))
    }
  }
}

/** My id while my inbox has not been loaded: at the start, and after every login and logout. */
const whoseInboxIsUnloaded = (state: RootState) =>
  getIsProvisional(state, 'all', 'active') ? getMyTypelessId(state) : null

const getKnownUnreadCount = (state: RootState) => {
  const { count, provisional } = getDetailedUnreadCount(state)
  return provisional || !isLoggedIn(state) ? null : count
}

/** Gives the device's count of unread chats its first value. Later notifications raise it, and the inbox clears it. */
async function seedDeviceCount(count: number | null) {
  if (count === null || (await TolvaneKeyValueStoreModule.getNonnegativeInt(KeyUnreadMessageCount)) !== null)
    return
  await TolvaneKeyValueStoreModule.setNonnegativeInt(KeyUnreadMessageCount, count)
}

/** Keeps the inbox, the chats and the blocks of whoever uses the app up to date. */
export const watchChats: Watcher = (store) => {
  const { dispatch } = store
  const inbox = refresher(
    store,
    (filterType: ChatFeedFilter) =>
      getOngoingRequest(store.getState(), filterType, 'active', 'remote') !== null,
    (filterType) => fetchChatFeeds({ filterType, fromRemote: true }),
  )
  const reloadChats = () => {
    inbox.refresh(FILTER_TYPES)
    dispatch(catchUpOnOpenChats())
  }
  const followInbox = channelSet((news: ChatFeedChannelPayload) => {
    if (news.action === ACTION_CHAT_FEED_RELOAD) inbox.refresh(FILTER_TYPES)
    else inBackground(() => dispatch(onRowNews(news)))
  })
  const followGroups = channelSet(({ message }: GroupTopicPayload) =>
    dispatch(onReceiveMessage({ messageRecord: message })),
  )
  let formerId: string | null = null

  return stopAll(
    inbox.stop,
    observe(store, getMyTypelessId, (myId) => {
      followInbox(myId ? [chatFeedChannel(myId)] : [])
      if (myId && formerId) forgetMessagesOf(formerId)
      formerId = myId
    }),
    observe(store, getGroupTopicChannels, followGroups),
    // The queue waits for the splash to close, so that the first screen's own requests come first.
    observe(store, whoseInboxIsUnloaded, (myId) => myId && getNetworkQueue().enqueue(reloadChats)),
    observe(store, getKnownUnreadCount, (count) => inBackground(() => seedDeviceCount(count))),
    eventBus.addListener(ACTION_MESSAGE_ADDED, ({ message_v2 }) =>
      dispatch(onReceiveMessage({ messageRecord: message_v2 })),
    ),
    eventBus.addListener(ACTION_CHATS_JOINED, ({ topic_typed_id }) =>
      inBackground(() => dispatch(catchUpOnJoinedChat(topic_typed_id))),
    ),
    eventBus.addListener(ACTION_BLOCKED_BY, (news) =>
      inBackground(() => dispatch(addBlockedBy(news.blocked_by))),
    ),
    eventBus.addListener(ACTION_UNBLOCKED_BY, (news) =>
      inBackground(() => dispatch(removeBlockedBy(news.unblocked_by))),
    ),
    pubsub.addReconnectListener(() => {
      reloadChats()
      inBackground(() => dispatch(loadAndFetchBlockedUsers()))
    }),
    () => followInbox([]),
    () => followGroups([]),
  )
}
