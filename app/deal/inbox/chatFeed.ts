import type { ChatFeedFilter } from '../../../contract/channels'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'
import { UniqueItemList } from '../../store/entities/UniqueItemList'

export interface ChatFeedItem {
  id: string
  /** When it was updated and when it was created, in milliseconds. */
  sortKeys: [number, number]
}

export type ChatFeedView = 'local' | 'remote'

export interface ChatFeedList extends Record<ChatFeedView, UniqueItemList<ChatFeedItem>> {
  /** The `version` at which the running request started. */
  ongoingRequest: Record<ChatFeedView, number | null>
  endReached: Record<ChatFeedView, boolean>
  /** No page has been added yet. */
  chatFeedLengthProvisional: boolean
}

const newestFirst = (a: ChatFeedItem, b: ChatFeedItem) =>
  b.sortKeys[0] - a.sortKeys[0] || b.sortKeys[1] - a.sortKeys[1]

const noItems = new UniqueItemList((item: ChatFeedItem) => item.id, newestFirst)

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
  supportChatFeedTypedId: string | null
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

/** The lists of the inbox, its selected tab and the unread counts. */
export const chatFeed = createSlice(initialState, {})

const MOST_UNREAD_SHOWN = 20

export function getUnreadCountText({ chatFeed: { unreadCount } }: RootState): string {
  if (unreadCount.count <= 0) return ''
  return unreadCount.count > MOST_UNREAD_SHOWN ? `${MOST_UNREAD_SHOWN}+` : String(unreadCount.count)
}
