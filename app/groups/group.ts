import type { RecordOf } from '../../contract/records'
import type { FetchState } from '../data/records/fetchState'
import { createSlice } from '../store/createSlice'
import { UniqueItemList } from '../store/entities/UniqueItemList'

type IdList = UniqueItemList<string>
type GroupKind = 'normal' | 'school' | 'university'

export interface GroupFetchState extends FetchState {
  didFetchOnce: boolean
  limit: number
  offset: number
}

/** Joined groups are paged by the time of their last activity. */
type JoinedFetchState = GroupFetchState & { lastGroupLastActiveAt: Date | null }

const noIds: IdList = new UniqueItemList((id) => id)
const unfetched: GroupFetchState = {
  didFetchOnce: false,
  isFetching: false,
  endReached: false,
  limit: 20,
  offset: 0,
}
const unfetchedJoined = { ...unfetched, lastGroupLastActiveAt: null }

export interface GroupState {
  statsByTypedId: Record<string, { memberCount?: number; thumbUpCount?: number; assignName?: string }>
  joinedGroupsMap: Record<string, boolean>
  numberOfMyProductListingsByGroupTypedId: Record<string, number | null>
  myGroupTolvaneUserByGroupTypedId: Record<string, RecordOf<'group_tolvane_user'> | null>
  groupMembersFetchStateByGroupTypedId: Record<string, GroupFetchState & { groupTolvaneUserIdHeap: IdList }>
  joinedGroupTypedIdHeap: IdList
  joinedGroupFetchState: JoinedFetchState
  joinedPrivateGroupTypedIdHeap: IdList
  joinedPrivateGroupFetchState: JoinedFetchState
  popularGroupTypedIdHeap: IdList
  popularGroupFetchState: GroupFetchState
  nearbyGroupTypedIdHeapByType: Record<GroupKind, IdList>
  nearbyGroupFetchStateByType: Record<GroupKind, GroupFetchState>
  searchGroupTypedIdHeap: IdList
  searchGroupFetchState: GroupFetchState & { keyword: string }
}

const initialState: GroupState = {
  statsByTypedId: {},
  joinedGroupsMap: {},
  numberOfMyProductListingsByGroupTypedId: {},
  myGroupTolvaneUserByGroupTypedId: {},
  groupMembersFetchStateByGroupTypedId: {},
  joinedGroupTypedIdHeap: noIds,
  joinedGroupFetchState: unfetchedJoined,
  joinedPrivateGroupTypedIdHeap: noIds,
  joinedPrivateGroupFetchState: unfetchedJoined,
  popularGroupTypedIdHeap: noIds,
  popularGroupFetchState: unfetched,
  nearbyGroupTypedIdHeapByType: { normal: noIds, school: noIds, university: noIds },
  nearbyGroupFetchStateByType: { normal: unfetched, school: unfetched, university: unfetched },
  searchGroupTypedIdHeap: noIds,
  searchGroupFetchState: { ...unfetched, keyword: '' },
}

/** What is known of groups beyond their records: the lists, the counters and my memberships. */
export const group = createSlice(initialState, {})
