import type { TypedId } from '../../../contract/values'
import type { ChatFeedFilter } from '../../../contract/wire/channels'
import { deviceState } from '../../../device/core/facility'
import { afterNextFrame } from '../../../device/screen/interactions'
import { currentAsker } from '../../data/cache/asker'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import * as server from '../../data/functions/chatFunctions'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { RootState } from '../../store/currentStore'
import { getMyTypelessId } from '../../store/currentUser'
import { updateEntities, updateTopicTolvaneUsers } from '../../store/entities/entityActions'
import { getEntity } from '../../store/entities/entitySelectors'
import { type ChatFeedView, chatFeedItemOf, getVersion, type ListName } from './chatFeed'
import { mergeChatFeedLists, type RemotePage } from './mergeChatFeedLists'
import {
  droppedFrom,
  filterKnownFeedTypes,
  listedIn,
  localChatFeedPageQuery,
  PAGE_SIZE,
  type Row,
} from './storedRows'
import { updateUnreadCount } from './unreadCount'

type Reply = Awaited<ReturnType<ReturnType<typeof server.fetchChatFeeds>>>

export const statusOf = (isArchived: boolean | undefined) => (isArchived ? 'archived' : 'active')

const listIn = ({ chatFeed }: RootState, name: ListName) =>
  chatFeed[name.chatFeedStatus][name.chatFeedFilterType]

const lastUpdatedAtOfList = (state: RootState, name: ListName, view: ChatFeedView) =>
  listIn(state, name)[view].toArray().at(-1)?.sortKeys[0]

/** The entity tables may hold a newer copy than the one that has just been written. */
const newestCopy = (state: RootState, row: Row) => getEntity(state, 'chat_feed', row.id) ?? row

/** The rows of a reply, made ready for the lists with these filters. */
const rowsOf =
  ({ chatFeeds }: Reply, filters: readonly ChatFeedFilter[]): Thunk<Row[]> =>
  (_, getState) =>
    filterKnownFeedTypes(chatFeeds).map((row) => {
      const known = getEntity(getState(), 'chat_feed', row.id)
      // Reading a chat does not change its row's time, so a row that was asked for before that looks just as new.
      const isReadSince =
        known?.updatedAt.getTime() === row.updatedAt.getTime() &&
        (known.last_read_at ?? 0) > (row.last_read_at ?? 0)
      const { cached_message_count, last_read_at } = isReadSince ? known : row
      return listedIn({ ...row, cached_message_count, last_read_at }, filters)
    })

const storeReply =
  (reply: Reply, rows: readonly Row[]): Thunk =>
  (dispatch) => {
    dispatch(updateEntities([...rows, ...reply.tolvaneUsers]))
    if (reply.topicTolvaneUsers.length > 0) dispatch(updateTopicTolvaneUsers(reply.topicTolvaneUsers))
  }

/**
 * Loads the next page of a view, unless that is being done or there is none. A page is asked for again when
 * the lists have changed under it.
 */
const loadPage =
  <Page>(
    name: ListName,
    chatFeedView: ChatFeedView,
    load: (before?: Date) => Promise<Page>,
  ): AsyncThunk<{ page: Page; before?: number } | undefined> =>
  async (dispatch, getState) => {
    const { ongoingRequest, endReached } = listIn(getState(), name)
    if (ongoingRequest[chatFeedView] !== null || endReached[chatFeedView]) return undefined
    const asker = currentAsker()
    const version = getVersion(getState())
    const before = lastUpdatedAtOfList(getState(), name, chatFeedView)
    dispatch(action(ActionTypes.CHATFEED_SET_REQUEST, { ...name, chatFeedView, version }))
    const page = await load(before === undefined ? undefined : new Date(before)).finally(() => {
      if (!asker.hasLeft()) dispatch(action(ActionTypes.CHATFEED_CLEAR_REQUEST, { ...name, chatFeedView }))
    })
    if (asker.hasLeft()) return undefined
    const wasReset = before !== undefined && listIn(getState(), name)[chatFeedView].length === 0
    const isStale = wasReset || version !== getVersion(getState())
    return isStale ? dispatch(loadPage(name, chatFeedView, load)) : { page, before }
  }

const addPage =
  (name: ListName, chatFeedView: ChatFeedView, chatFeeds: readonly Row[], isLast: boolean): Thunk =>
  (dispatch) => {
    dispatch(action(ActionTypes.CHATFEED_ADD_CHAT_FEEDS, { ...name, chatFeedView, chatFeeds }))
    if (isLast) dispatch(action(ActionTypes.CHATFEED_MARK_END_REACHED, { ...name, chatFeedView }))
  }

const fetchLocalChatFeedPage =
  (name: ListName, myId: string): AsyncThunk =>
  async (dispatch, getState) => {
    const read = (before?: Date) =>
      LocalDatabase.loadSkygearRecord(localChatFeedPageQuery(myId, name, before))
    const loaded = await dispatch(loadPage(name, 'local', read))
    if (!loaded) return
    // What the back end has told meanwhile is newer than anything on the device.
    const { endReached } = listIn(getState(), name)
    const confirmedFrom = endReached.remote
      ? 0
      : (lastUpdatedAtOfList(getState(), name, 'remote') ?? Infinity)
    const rows = filterKnownFeedTypes(loaded.page).filter((row) => row.updatedAt.getTime() < confirmedFrom)
    dispatch(updateEntities(rows.filter((row) => !getEntity(getState(), 'chat_feed', row.id))))
    const isLast = loaded.page.length < PAGE_SIZE
    // An empty device does not mean that I have no chats, so the list stays provisional.
    if (rows.length > 0) {
      const newest = rows.map((row) => newestCopy(getState(), row))
      dispatch(addPage(name, 'local', newest, isLast))
      await dispatch(updateUnreadCount())
    }
  }

/** Corrects the shown list by a fresh page. Returns the rows that have left it, as the device is to keep them. */
const reconcileChatFeeds =
  (name: ListName, shownWhenAsked: RemotePage['items'], page: RemotePage): Thunk<Row[]> =>
  (dispatch, getState) => {
    const shown = listIn(getState(), name).local.toArray()
    const { merged, removedIds } = mergeChatFeedLists(shown, shownWhenAsked, page)
    dispatch(
      action(ActionTypes.CHATFEED_REPLACE_CHAT_FEEDS, { ...name, chatFeedView: 'local', items: merged }),
    )
    const removed = removedIds.flatMap((id) => getEntity(getState(), 'chat_feed', id) ?? [])
    return removed.map((row) => droppedFrom(row, name.chatFeedFilterType))
  }

/** Loads the back end's next page. Returns false if there was nothing to load. */
const fetchRemoteChatFeedPage =
  (name: ListName): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    const { chatFeedFilterType, chatFeedStatus } = name
    const asker = currentAsker()
    const shownWhenAsked = listIn(getState(), name).local.toArray()
    const request = { chatFeedFilterType, isArchived: chatFeedStatus === 'archived', limit: PAGE_SIZE }
    const loaded = await dispatch(
      loadPage(name, 'remote', (updatedAt) => dispatch(server.fetchChatFeeds({ ...request, updatedAt }))),
    )
    if (!loaded) return false
    const { page: reply, before } = loaded
    const rows = dispatch(rowsOf(reply, [chatFeedFilterType]))
    const isLast = rows.length < PAGE_SIZE
    dispatch(storeReply(reply, rows))
    const items = rows.map((row) => chatFeedItemOf(newestCopy(getState(), row)))
    const dropped = dispatch(reconcileChatFeeds(name, shownWhenAsked, { items, before, isLast }))
    dispatch(addPage(name, 'remote', rows, isLast))
    const isCountedList = chatFeedFilterType === 'all' && chatFeedStatus === 'active'
    // Preparing a page for the device takes as long as drawing it, so it is drawn first.
    await Promise.all([dispatch(updateUnreadCount(!isCountedList)), afterNextFrame()])
    asker.keep([...dropped, ...rows, ...reply.tolvaneUsers])
    return true
  }

interface ListRequest {
  filterType: ChatFeedFilter
  /** Begins anew with the back end's first page. */
  fromRemote?: boolean
  isArchived?: boolean
}

/** Loads the next page of a list: what the device has of it, then the back end's. */
export const fetchChatFeeds =
  ({ filterType, fromRemote, isArchived }: ListRequest): AsyncThunk =>
  async (dispatch, getState) => {
    const myId = getMyTypelessId(getState())
    if (!myId) return
    const name: ListName = { chatFeedFilterType: filterType, chatFeedStatus: statusOf(isArchived) }
    if (fromRemote) {
      dispatch(action(ActionTypes.CHATFEED_RESET_CHAT_FEEDS, { ...name, chatFeedView: 'remote' }))
      return void (await dispatch(fetchRemoteChatFeedPage(name)))
    }
    const shownCount = () => listIn(getState(), name).local.length
    const shownBefore = shownCount()
    // A device that cannot be read does no harm: the back end is asked next.
    await dispatch(fetchLocalChatFeedPage(name, myId)).catch(() => {})
    // After a refresh the back end's next pages may all be on show already.
    while ((await dispatch(fetchRemoteChatFeedPage(name))) && shownCount() <= shownBefore);
  }

/** Fetches one row and shows it in these lists. With a filter, only a row of that filter is answered. */
const fetchRow =
  (chatFeedTypedId: TypedId<'chat_feed'>, filters: readonly ChatFeedFilter[]): AsyncThunk =>
  async (dispatch, getState) => {
    const asker = currentAsker()
    const version = getVersion(getState())
    const chatFeedFilterType = filters.length === 1 ? filters[0] : undefined
    const reply = await dispatch(server.fetchChatFeeds({ chatFeedTypedId, chatFeedFilterType }))
    const [row] = dispatch(rowsOf(reply, filters))
    if (!row || asker.hasLeft()) return
    if (version !== getVersion(getState())) return dispatch(fetchRow(chatFeedTypedId, filters))

    const stored = getEntity(getState(), 'chat_feed', row.id)
    if (stored && stored.is_archived !== row.is_archived)
      dispatch(
        action(ActionTypes.CHATFEED_ARCHIVE_CHAT_FEED, { chatFeedTypedId: row.id, archive: row.is_archived }),
      )
    dispatch(storeReply(reply, [row]))
    if (filters.length === 0) return
    const item = chatFeedItemOf(newestCopy(getState(), row))
    for (const filter of filters) {
      const name: ListName = { chatFeedFilterType: filter, chatFeedStatus: statusOf(row.is_archived) }
      const others = listIn(getState(), name)
        .local.toArray()
        .filter(({ id }) => id !== row.id)
      dispatch(
        action(ActionTypes.CHATFEED_REPLACE_CHAT_FEEDS, {
          ...name,
          chatFeedView: 'local',
          items: [item, ...others],
        }),
      )
    }
    asker.keep([row, ...reply.tolvaneUsers])
    await dispatch(updateUnreadCount())
  }

/** Without a filter the row only reaches the entity tables. */
export const fetchSingleChatFeed = (row: {
  chatFeedTypedId: TypedId<'chat_feed'>
  filterType?: ChatFeedFilter
}) => fetchRow(row.chatFeedTypedId, row.filterType ? [row.filterType] : [])

/** The rows that are being fetched; for those that have changed again meanwhile, the lists that they are in now. */
const refreshing = deviceState(() => new Map<string, readonly ChatFeedFilter[] | undefined>())

/**
 * For a row that the back end says has changed. One request for a row runs at a time, so that an older reply
 * never lands last and a burst of messages costs two requests.
 */
export const refreshChatFeed =
  (id: TypedId<'chat_feed'>, filters: readonly ChatFeedFilter[]): AsyncThunk =>
  async (dispatch) => {
    const running = refreshing()
    if (running.has(id)) return void running.set(id, filters)
    running.set(id, undefined)
    try {
      await dispatch(fetchRow(id, filters))
    } finally {
      const next = running.get(id)
      running.delete(id)
      if (next) await dispatch(refreshChatFeed(id, next))
    }
  }
