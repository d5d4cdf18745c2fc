import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { MaybeTypedId, TypedId } from '../../../contract/values'
import { fulfilled, type Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'
import { EMPTY_ARRAY } from '../../store/entities/empties'
import { UniqueItemList } from '../../store/entities/UniqueItemList'

export interface MessageItem {
  id: TypedId<'message'>
  /** When the message was made, in milliseconds. */
  sortKey: number
}

export interface MessageSyncState {
  fetchingSet: ReadonlySet<TypedId<ChatRecordType>>
  /** Newest first. */
  chatsById: Readonly<Record<string, { uniqueItems: UniqueItemList<MessageItem> }>>
  /** The chats on screen, the one in front last. */
  activeChatTypedIds: readonly TypedId<ChatRecordType>[]
  /** The chats whose oldest message is known. */
  endReachedByChatTypedIds: Readonly<Record<string, boolean>>
}

type Chat = { chatTypedId: MaybeTypedId<ChatRecordType> }

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.MESSAGE_SYNC_WILL_FETCH]: { payload: Chat }
    [ActionTypes.MESSAGE_SYNC_DID_FETCH]: { payload: Chat }
    [ActionTypes.MESSAGE_SYNC_ADD_MESSAGES]: {
      payload: Chat & { messages: readonly { id: TypedId<'message'>; createdAt: Date }[] }
    }
    [ActionTypes.MESSAGE_SYNC_REMOVE_MESSAGE]: { payload: Chat & { message: { id: TypedId<'message'> } } }
    [ActionTypes.MESSAGE_SYNC_MERGE_MESSAGES]: {
      payload: { fromChatTypedId: MaybeTypedId<ChatRecordType>; toChatTypedId: MaybeTypedId<ChatRecordType> }
    }
    [ActionTypes.MESSAGE_SYNC_PUSH_ACTIVE_CHAT]: { payload: Chat }
    [ActionTypes.MESSAGE_SYNC_POP_ACTIVE_CHAT]: Signal
    [ActionTypes.MESSAGE_SYNC_SET_END_REACHED]: { payload: Chat }
  }
}

const initialState: MessageSyncState = {
  fetchingSet: new Set(),
  chatsById: {},
  activeChatTypedIds: [],
  endReachedByChatTypedIds: {},
}

const NO_MESSAGES = new UniqueItemList<MessageItem>(
  (item) => item.id,
  (a, b) => b.sortKey - a.sortKey,
)

const itemsOf = (
  state: MessageSyncState,
  chatTypedId: MaybeTypedId<ChatRecordType>,
): readonly MessageItem[] => state.chatsById[chatTypedId ?? '']?.uniqueItems.toArray() ?? EMPTY_ARRAY

function changeList(
  state: MessageSyncState,
  chatTypedId: MaybeTypedId<ChatRecordType>,
  items: readonly MessageItem[],
  change: 'push' | 'remove',
): MessageSyncState {
  if (!chatTypedId || items.length === 0) return state
  const uniqueItems = (state.chatsById[chatTypedId]?.uniqueItems ?? NO_MESSAGES).clone()
  for (const item of items) uniqueItems[change](item)
  return { ...state, chatsById: { ...state.chatsById, [chatTypedId]: { uniqueItems } } }
}

const setFetching =
  (isFetching: boolean) =>
  (state: MessageSyncState, { chatTypedId }: Chat): MessageSyncState => {
    if (!chatTypedId || state.fetchingSet.has(chatTypedId) === isFetching) return state
    const fetchingSet = new Set(state.fetchingSet)
    fetchingSet[isFetching ? 'add' : 'delete'](chatTypedId)
    return { ...state, fetchingSet }
  }

/** For every chat, which messages the app knows. The records themselves are in the entity tables. */
export const messageSync = createSlice(initialState, {
  [ActionTypes.MESSAGE_SYNC_WILL_FETCH]: setFetching(true),
  [ActionTypes.MESSAGE_SYNC_DID_FETCH]: setFetching(false),
  [ActionTypes.MESSAGE_SYNC_ADD_MESSAGES]: (state, { chatTypedId, messages }) => {
    const items = messages.map(({ id, createdAt }) => ({ id, sortKey: createdAt.getTime() }))
    return changeList(state, chatTypedId, items, 'push')
  },
  [ActionTypes.MESSAGE_SYNC_REMOVE_MESSAGE]: (state, { chatTypedId, message }) => {
    const items = itemsOf(state, chatTypedId).filter((item) => item.id === message.id)
    return changeList(state, chatTypedId, items, 'remove')
  },
  [ActionTypes.MESSAGE_SYNC_MERGE_MESSAGES]: (state, { fromChatTypedId, toChatTypedId }) => {
    // A message that the new list has already came from the back end, with its true time.
    const known = state.chatsById[toChatTypedId ?? '']?.uniqueItems
    const missing = itemsOf(state, fromChatTypedId).filter((item) => !known?.has(item))
    return changeList(state, toChatTypedId, missing, 'push')
  },
  [ActionTypes.MESSAGE_SYNC_PUSH_ACTIVE_CHAT]: (state, { chatTypedId }) =>
    !chatTypedId || state.activeChatTypedIds.at(-1) === chatTypedId
      ? state
      : { ...state, activeChatTypedIds: [...state.activeChatTypedIds, chatTypedId] },
  [ActionTypes.MESSAGE_SYNC_POP_ACTIVE_CHAT]: (state) =>
    state.activeChatTypedIds.length === 0
      ? state
      : { ...state, activeChatTypedIds: state.activeChatTypedIds.slice(0, -1) },
  [ActionTypes.MESSAGE_SYNC_SET_END_REACHED]: (state, { chatTypedId }) =>
    !chatTypedId || state.endReachedByChatTypedIds[chatTypedId]
      ? state
      : { ...state, endReachedByChatTypedIds: { ...state.endReachedByChatTypedIds, [chatTypedId]: true } },
  // The open chats stay, but not their messages: the account is now the sender of what was written before.
  [ActionTypes.DID_LOGIN]: ({ activeChatTypedIds }) => ({ ...initialState, activeChatTypedIds }),
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})

type State = Pick<RootState, 'messageSync'>

/** Newest first. */
export const getMessageItems = (state: State, chatTypedId: MaybeTypedId<ChatRecordType>) =>
  itemsOf(state.messageSync, chatTypedId)

/** The oldest message that the app knows. */
export const getKnownLastMessageItem = (
  state: State,
  chatTypedId: MaybeTypedId<ChatRecordType>,
): MessageItem | null => getMessageItems(state, chatTypedId).at(-1) ?? null

export const getIsMessageListed = (
  state: State,
  chatTypedId: TypedId<ChatRecordType>,
  messageTypedId: TypedId<'message'>,
): boolean =>
  state.messageSync.chatsById[chatTypedId]?.uniqueItems.has({ id: messageTypedId, sortKey: 0 }) ?? false

export const getIsFetching = (state: State, chatTypedId: TypedId<ChatRecordType>): boolean =>
  state.messageSync.fetchingSet.has(chatTypedId)

export const getEndReached = (state: State, chatTypedId: TypedId<ChatRecordType>): boolean =>
  state.messageSync.endReachedByChatTypedIds[chatTypedId] ?? false
