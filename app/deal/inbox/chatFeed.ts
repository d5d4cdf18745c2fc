import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { type ChatFeedFilter, FILTER_TYPES } from '../../../contract/wire/channels'
import { fulfilled, type Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'
import { sameValue } from '../../store/entities/sameValue'
import { UniqueItemList } from '../../store/entities/UniqueItemList'

export interface ChatFeedItem {
  id: TypedId<'chat_feed'>
  /** When the row was updated and when it was created, in milliseconds. */
  sortKeys: [number, number]
}

/** `local` is what the inbox shows, `remote` the unbroken run of pages that the back end has sent. */
export type ChatFeedView = 'local' | 'remote'
export type ChatFeedStatus = 'active' | 'archived'

export interface ChatFeedList extends Record<ChatFeedView, UniqueItemList<ChatFeedItem>> {
  /** The `version` at which the running request started. */
  ongoingRequest: Record<ChatFeedView, number | null>
  endReached: Record<ChatFeedView, boolean>
  /** No page has been added yet. */
  chatFeedLengthProvisional: boolean
}

const newestFirst = (a: ChatFeedItem, b: ChatFeedItem) =>
  b.sortKeys[0] - a.sortKeys[0] || b.sortKeys[1] - a.sortKeys[1]

const listOf = (items: readonly ChatFeedItem[]) =>
  new UniqueItemList((item: ChatFeedItem) => item.id, newestFirst, [...items].sort(newestFirst))

const noItems = listOf([])

export const chatFeedItemOf = ({ id, updatedAt, createdAt }: RecordOf<'chat_feed'>): ChatFeedItem => ({
  id,
  sortKeys: [updatedAt.getTime(), createdAt.getTime()],
})

function withItems(list: UniqueItemList<ChatFeedItem>, items: readonly ChatFeedItem[]) {
  const ids = new Set(items.map(({ id }) => id))
  return items.length > 0 ? listOf([...items, ...list.toArray().filter(({ id }) => !ids.has(id))]) : list
}

function withoutItem(list: UniqueItemList<ChatFeedItem>, id: TypedId<'chat_feed'>) {
  const rest = list.toArray().filter((item) => item.id !== id)
  return rest.length < list.length ? listOf(rest) : list
}

const emptyList: ChatFeedList = {
  local: noItems,
  remote: noItems,
  ongoingRequest: { local: null, remote: null },
  endReached: { local: false, remote: false },
  chatFeedLengthProvisional: true,
}

const emptyLists = { all: emptyList, active: emptyList, selling: emptyList }

export interface ChatFeedState {
  filterTypeIndex: number
  manuallySelectedTabOnce: boolean
  unreadCount: { count: number; countSinceLastActive: number; provisional: boolean }
  /** Raised whenever a chat is archived or removed. */
  version: number
  supportChatFeedTypedId: TypedId<'chat_feed'> | null
  active: Record<ChatFeedFilter, ChatFeedList>
  archived: Record<ChatFeedFilter, ChatFeedList>
}

const initialState: ChatFeedState = {
  filterTypeIndex: 0,
  manuallySelectedTabOnce: false,
  unreadCount: { count: 0, countSinceLastActive: 0, provisional: true },
  version: 0,
  supportChatFeedTypedId: null,
  active: emptyLists,
  archived: emptyLists,
}

export interface ListName {
  chatFeedFilterType: ChatFeedFilter
  chatFeedStatus: ChatFeedStatus
}

type ViewName = ListName & { chatFeedView: ChatFeedView }

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.CHATFEED_SELECT_FILTER_INDEX]: { payload: { filterTypeIndex: number; isManual?: boolean } }
    [ActionTypes.CHATFEED_SET_REQUEST]: { payload: ViewName & { version: number } }
    [ActionTypes.CHATFEED_CLEAR_REQUEST]: { payload: ViewName }
    [ActionTypes.CHATFEED_ADD_CHAT_FEEDS]: {
      payload: ViewName & { chatFeeds: readonly RecordOf<'chat_feed'>[] }
    }
    [ActionTypes.CHATFEED_MARK_END_REACHED]: { payload: ViewName }
    [ActionTypes.CHATFEED_RESET_CHAT_FEEDS]: { payload: ViewName }
    [ActionTypes.CHATFEED_REPLACE_CHAT_FEEDS]: { payload: ViewName & { items: readonly ChatFeedItem[] } }
    [ActionTypes.CHATFEED_ARCHIVE_CHAT_FEED]: {
      payload: { chatFeedTypedId: TypedId<'chat_feed'>; archive: boolean }
    }
    [ActionTypes.CHATFEED_REMOVE_CHAT_FEED]: { payload: ListName & { chatFeedTypedId: TypedId<'chat_feed'> } }
    [ActionTypes.CHATFEED_SET_UNREAD_COUNT]: {
      payload: { provisional?: boolean; unreadCount: number; unreadCountSinceLastActive: number }
    }
    [ActionTypes.FETCH_TOLVANE_SUPPORT_CHAT_FEED_TYPED_ID]: {
      result: { chat_typed_id: TypedId<'chat_feed'> }
    }
    [ActionTypes.CHATFEED_RESET_ALL]: Signal
  }
}

function changeList(
  state: ChatFeedState,
  { chatFeedStatus: status, chatFeedFilterType: filter }: ListName,
  change: (list: ChatFeedList) => Partial<ChatFeedList>,
): ChatFeedState {
  const list = state[status][filter]
  return { ...state, [status]: { ...state[status], [filter]: { ...list, ...change(list) } } }
}

const markRequest = (state: ChatFeedState, name: ViewName, version: number | null) =>
  changeList(state, name, (list) => ({
    ongoingRequest: { ...list.ongoingRequest, [name.chatFeedView]: version },
  }))

const markEnd = (state: ChatFeedState, name: ViewName, isReached: boolean) =>
  changeList(state, name, (list) => ({ endReached: { ...list.endReached, [name.chatFeedView]: isReached } }))

const takeOut = (state: ChatFeedState, name: ListName, id: TypedId<'chat_feed'>) =>
  changeList(state, name, ({ local, remote }) => ({
    local: withoutItem(local, id),
    remote: withoutItem(remote, id),
  }))

/**
 * Moves a row between the active and the archived list. It is not added to the `remote` view, whose last row tells
 * where the next page begins.
 */
function move(
  state: ChatFeedState,
  chatFeedFilterType: ChatFeedFilter,
  id: TypedId<'chat_feed'>,
  archive: boolean,
) {
  const [from, to] = archive ? (['active', 'archived'] as const) : (['archived', 'active'] as const)
  const items = state[from][chatFeedFilterType].local.toArray().filter((item) => item.id === id)
  const rest = takeOut(state, { chatFeedFilterType, chatFeedStatus: from }, id)
  return changeList(rest, { chatFeedFilterType, chatFeedStatus: to }, ({ local }) => ({
    local: withItems(local, items),
  }))
}

/** The lists of the inbox, its selected tab and the unread counts. */
export const chatFeed = createSlice(initialState, {
  [ActionTypes.CHATFEED_SELECT_FILTER_INDEX]: (state, { filterTypeIndex, isManual = false }) => ({
    ...state,
    filterTypeIndex,
    manuallySelectedTabOnce: state.manuallySelectedTabOnce || isManual,
  }),
  [ActionTypes.CHATFEED_SET_REQUEST]: (state, name) => markRequest(state, name, name.version),
  [ActionTypes.CHATFEED_CLEAR_REQUEST]: (state, name) => markRequest(state, name, null),
  [ActionTypes.CHATFEED_ADD_CHAT_FEEDS]: (state, { chatFeeds, ...name }) => ({
    ...changeList(state, name, (list) => ({
      [name.chatFeedView]: withItems(list[name.chatFeedView], chatFeeds.map(chatFeedItemOf)),
      chatFeedLengthProvisional: false,
    })),
    supportChatFeedTypedId:
      state.supportChatFeedTypedId ?? chatFeeds.find((row) => row.feed_type === 'tolvanebot')?.id ?? null,
  }),
  [ActionTypes.CHATFEED_MARK_END_REACHED]: (state, name) => markEnd(state, name, true),
  [ActionTypes.CHATFEED_RESET_CHAT_FEEDS]: (state, name) =>
    changeList(markEnd(state, name, false), name, () => ({ [name.chatFeedView]: noItems })),
  [ActionTypes.CHATFEED_REPLACE_CHAT_FEEDS]: (state, { items, ...name }) =>
    changeList(state, name, () => ({ [name.chatFeedView]: listOf(items) })),
  [ActionTypes.CHATFEED_ARCHIVE_CHAT_FEED]: (state, { chatFeedTypedId, archive }) => ({
    ...FILTER_TYPES.reduce((moved, filter) => move(moved, filter, chatFeedTypedId, archive), state),
    version: state.version + 1,
  }),
  [ActionTypes.CHATFEED_REMOVE_CHAT_FEED]: (state, { chatFeedTypedId, ...name }) => ({
    ...takeOut(state, name, chatFeedTypedId),
    version: state.version + 1,
  }),
  [ActionTypes.CHATFEED_SET_UNREAD_COUNT]: (state, counted) => {
    const unreadCount = {
      count: counted.unreadCount,
      countSinceLastActive: counted.unreadCountSinceLastActive,
      provisional: state.unreadCount.provisional && counted.provisional !== false,
    }
    return sameValue(unreadCount, state.unreadCount) ? state : { ...state, unreadCount }
  },
  [fulfilled(ActionTypes.FETCH_TOLVANE_SUPPORT_CHAT_FEED_TYPED_ID)]: (state, { chat_typed_id }) => ({
    ...state,
    supportChatFeedTypedId: chat_typed_id,
  }),
  [ActionTypes.CHATFEED_RESET_ALL]: () => initialState,
  [ActionTypes.DID_LOGIN]: () => initialState,
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})

type ViewArguments = [
  state: RootState,
  filterType: ChatFeedFilter,
  status: ChatFeedStatus,
  view: ChatFeedView,
]

export const getChatFeedItems = (...[{ chatFeed }, filterType, status, view]: ViewArguments) =>
  chatFeed[status][filterType][view]

/** Newest first. */
export const getChatFeedItemArray = (...view: ViewArguments) => getChatFeedItems(...view).toArray()

export const getLastTypedId = (...view: ViewArguments) => getChatFeedItemArray(...view).at(-1)?.id ?? null

export const getOngoingRequest = (...[{ chatFeed }, filterType, status, view]: ViewArguments) =>
  chatFeed[status][filterType].ongoingRequest[view]

export const getEndReached = (...[{ chatFeed }, filterType, status, view]: ViewArguments) =>
  chatFeed[status][filterType].endReached[view]

export const getIsProvisional = (
  { chatFeed }: RootState,
  filterType: ChatFeedFilter,
  status: ChatFeedStatus,
) => chatFeed[status][filterType].chatFeedLengthProvisional

export const getVersion = ({ chatFeed }: RootState) => chatFeed.version

export const getFilterTypeKeys = () => FILTER_TYPES

/** The key of the selected tab. */
export const getFilterTypeKey = ({ chatFeed }: RootState) => FILTER_TYPES[chatFeed.filterTypeIndex] ?? 'all'

export const getDetailedUnreadCount = ({ chatFeed }: RootState) => chatFeed.unreadCount

/** The typed id of the support chat's inbox row. */
export const getTolvaneSupportTypedId = ({ chatFeed }: RootState) => chatFeed.supportChatFeedTypedId

const MOST_UNREAD_SHOWN = 20

export function getUnreadCountText({ chatFeed: { unreadCount } }: RootState): string {
  if (unreadCount.count <= 0) return ''
  return unreadCount.count > MOST_UNREAD_SHOWN ? `${MOST_UNREAD_SHOWN}+` : String(unreadCount.count)
}
