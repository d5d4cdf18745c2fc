import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { type MaybeTypedId, type TypedId, typeless } from '../../../contract/values'
import { deviceState } from '../../../device/core/facility'
import { once } from '../../../device/core/settling'
import { currentAsker } from '../../data/cache/asker'
import { MessageFetcher } from '../../data/cache/chatFetchers'
import { ProductLikeFetcher } from '../../data/cache/listingFetchers'
import { rebuildMessagesLinkedList } from '../../data/functions/chatFunctions'
import { getIsFetching, getKnownLastMessageItem } from '../../data/records/messageSync'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { updateEntities } from '../../store/entities/entityActions'
import { inBackground } from '../../store/inBackground'
import { refreshTopicMembers } from '../chats/topicMembers'
import { breaksIn, checkMessageChain, getArrivedMessages, getChat, lacksParts, type Message } from './chain'

const PAGE_SIZE = 20
const FIRST_LOCAL_PAGE_SIZE = 19
const GAP_PAGE_SIZE = 100

interface PageRequest {
  chatTypedId: TypedId<ChatRecordType>
  /** Only older messages. */
  createdAt?: Date
  limit: number
  fromRemote: boolean
}

/** Newest first; empty if the person has logged out meanwhile. */
const loadMessagesPage =
  (request: PageRequest): AsyncThunk<Message[]> =>
  async (dispatch) => {
    const asker = currentAsker()
    const messages = await new MessageFetcher().fetchMessages(request)
    if (asker.hasLeft()) return []
    if (request.fromRemote) {
      // The update is unconditional, since the device's own copies bear a later time if its clock runs ahead.
      const bare = messages.map((message) => ({ ...message, $transient: undefined }))
      dispatch(updateEntities(bare, { unconditional: true }))
    }
    dispatch(action(ActionTypes.MESSAGE_SYNC_ADD_MESSAGES, { chatTypedId: request.chatTypedId, messages }))
    const listingIds = messages.flatMap(({ product }) => typeless(product?.id) ?? [])
    inBackground(() => new ProductLikeFetcher().fetchAreProductsLikedByMe(listingIds))
    return messages
  }

/**
 * Loads what is missing between the newest page and the messages that were known before it. Paging would never get
 * there, since it goes on from the oldest message.
 */
const fillGaps =
  (chatTypedId: TypedId<ChatRecordType>): AsyncThunk =>
  async (dispatch, getState) => {
    const tried = new Set<TypedId<'message'>>()
    const nextGap = () =>
      breaksIn(getArrivedMessages(getState(), chatTypedId)).find(({ id }) => !tried.has(id))
    for (let gap = nextGap(); gap; gap = nextGap()) {
      tried.add(gap.id)
      await dispatch(
        loadMessagesPage({ chatTypedId, createdAt: gap.createdAt, limit: GAP_PAGE_SIZE, fromRemote: true }),
      )
    }
  }

/** Adds the messages that never reached the back end, which its pages therefore lack. */
export const listFailed =
  (chatTypedId: TypedId<ChatRecordType>): AsyncThunk =>
  async (dispatch, getState) => {
    const asker = currentAsker()
    const failed = await new MessageFetcher().fetchFailedMessages(chatTypedId).catch(() => [])
    const oldest = getArrivedMessages(getState(), chatTypedId).at(-1)
    const messages = failed.filter(
      ({ createdAt }) => !oldest?.prev_message_id || createdAt > oldest.createdAt,
    )
    if (messages.length > 0 && !asker.hasLeft())
      dispatch(action(ActionTypes.MESSAGE_SYNC_ADD_MESSAGES, { chatTypedId, messages }))
  }

/** Returns whether the oldest message of the chat is known. */
const noteEnd =
  (chatTypedId: TypedId<ChatRecordType>): Thunk<boolean> =>
  (dispatch, getState) => {
    const first = getChat(getState(), chatTypedId)?.first_message_id
    const isReached = !!first && getArrivedMessages(getState(), chatTypedId).at(-1)?.id === first.id
    if (isReached) dispatch(action(ActionTypes.MESSAGE_SYNC_SET_END_REACHED, { chatTypedId }))
    return isReached
  }

interface MessageFetch {
  chatTypedId: MaybeTypedId<ChatRecordType>
  /** The newest page; otherwise the one behind the oldest known message. */
  isInitialFetch?: boolean
  forceFetchFromRemote?: boolean
  skipFetchFromLocal?: boolean
  /** Called once in any case, when the device has no more to add. */
  onFinishFetchingFromLocal?: () => void
  /** The page lies behind this time. */
  overridenCreatedAt?: Date
}

const loadPages =
  (chatTypedId: TypedId<ChatRecordType>, fetch: MessageFetch): AsyncThunk =>
  async (dispatch, getState) => {
    const asker = currentAsker()
    const anchor = fetch.isInitialFetch ? [] : getArrivedMessages(getState(), chatTypedId).slice(-1)
    const request = { chatTypedId, createdAt: fetch.overridenCreatedAt ?? anchor[0]?.createdAt }

    function isComplete(page: Message[]) {
      const chat = getChat(getState(), chatTypedId)
      if (!chat?.last_message_id) return true
      const newest = page.find((message) => !message.hasError)
      if (!newest || page.some((message) => lacksParts(getState(), message))) return false
      const isBehind = newest.id !== chat.last_message_id.id && newest.createdAt < chat.updatedAt
      return !(fetch.isInitialFetch && isBehind) && checkMessageChain([...anchor, ...page])
    }

    let needsRemote = fetch.forceFetchFromRemote || fetch.skipFetchFromLocal
    if (!fetch.skipFetchFromLocal) {
      const limit = fetch.isInitialFetch ? FIRST_LOCAL_PAGE_SIZE : PAGE_SIZE
      // A device that cannot be read does no harm: the back end is asked next.
      const page = await dispatch(loadMessagesPage({ ...request, limit, fromRemote: false })).catch(() => [])
      needsRemote ||= !isComplete(page)
    }
    fetch.onFinishFetchingFromLocal?.()
    if (asker.hasLeft()) return
    if (fetch.isInitialFetch) inBackground(() => dispatch(refreshTopicMembers(chatTypedId)))
    if (needsRemote) {
      const page = await dispatch(loadMessagesPage({ ...request, limit: PAGE_SIZE, fromRemote: true }))
      if (!checkMessageChain([...anchor, ...page]))
        inBackground(() => dispatch(rebuildMessagesLinkedList(chatTypedId)))
    }
    await dispatch(fillGaps(chatTypedId))
    if (needsRemote) await dispatch(listFailed(chatTypedId))
  }

/** The chats whose newest page was asked for while another page was under way. */
const outdated = deviceState(() => new Set<TypedId<ChatRecordType>>())

/** Loads a page of a chat from the device, and from the back end where the device's copy is incomplete. */
export const fetchMessages =
  ({ chatTypedId, ...fetch }: MessageFetch): AsyncThunk =>
  async (dispatch, getState) => {
    const onFinishFetchingFromLocal = once(() => fetch.onFinishFetchingFromLocal?.())
    const isIdle = chatTypedId && getChat(getState(), chatTypedId) && !getIsFetching(getState(), chatTypedId)
    if (!isIdle || (!fetch.isInitialFetch && dispatch(noteEnd(chatTypedId))))
      return onFinishFetchingFromLocal()
    dispatch(action(ActionTypes.MESSAGE_SYNC_WILL_FETCH, { chatTypedId }))
    try {
      await dispatch(loadPages(chatTypedId, { ...fetch, chatTypedId, onFinishFetchingFromLocal }))
    } finally {
      dispatch(noteEnd(chatTypedId))
      dispatch(action(ActionTypes.MESSAGE_SYNC_DID_FETCH, { chatTypedId }))
      onFinishFetchingFromLocal()
      if (outdated().delete(chatTypedId)) inBackground(() => dispatch(fetchNewest(chatTypedId)))
    }
  }

/** Loads the back end's newest page. A page that is already under way may lack the news, so this one follows it. */
export const fetchNewest =
  (chatTypedId: TypedId<ChatRecordType>): AsyncThunk =>
  async (dispatch, getState) => {
    if (getIsFetching(getState(), chatTypedId)) outdated().add(chatTypedId)
    else await dispatch(fetchMessages({ chatTypedId, isInitialFetch: true, skipFetchFromLocal: true }))
  }

/** Settles as soon as the chat can be shown with what the device has; it never fails. */
export const prefetchMessages =
  ({ chatTypedId }: { chatTypedId: MaybeTypedId<ChatRecordType> }): AsyncThunk =>
  async (dispatch, getState) => {
    if (getKnownLastMessageItem(getState(), chatTypedId)) return
    await new Promise<void>((onFinishFetchingFromLocal) =>
      inBackground(() =>
        dispatch(fetchMessages({ chatTypedId, isInitialFetch: true, onFinishFetchingFromLocal })),
      ),
    )
  }
