import { GROUP_KINDS, ROLE_ADMIN } from '../../../contract/groups/groupRecords'
import type { GroupKind } from '../../../contract/groups/groups'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import type { FetchState } from '../../data/records/fetchState'
import { fulfilled, type Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'
import { UniqueItemList } from '../../store/entities/UniqueItemList'

export const GROUP_TYPE_NORMAL = 'normal'
export const GROUP_TYPE_SCHOOL = 'school'
export const GROUP_TYPE_UNIVERSITY = 'university'

/** The limit that asks for all of my groups in one page. */
const ALL_AT_ONCE = -1

export type Group = RecordOf<'group'>
export type Membership = RecordOf<'group_tolvane_user'>
type IdList<Type extends string = 'group'> = UniqueItemList<TypedId<Type>>

export interface GroupFetchState extends FetchState {
  didFetchOnce: boolean
  /** The latest fetch failed. */
  didFail: boolean
  limit: number
  offset: number
}

/** Joined groups are paged by the time of their last activity. */
type JoinedFetchState = GroupFetchState & { lastGroupLastActiveAt: Date | null }
type MembersFetchState = GroupFetchState & { groupTolvaneUserIdHeap: IdList<'group_tolvane_user'> }
type Stats = { memberCount?: number; thumbUpCount?: number; assignName?: string }

export interface GroupPage {
  groups: readonly Group[]
  joinedGroupTypedIds: readonly TypedId<'group'>[]
  extraApiArgs?: { limit?: number; productTypedId?: TypedId<'product'> | null }
  extraRes?: { team_added_group_typed_ids?: readonly TypedId<'group'>[] }
}

type WillFetch = { payload: { refresh?: boolean } }
type DidFetch = { payload: GroupPage }
type OfKind = { meta: { type: GroupKind } }
type OfKeyword = { meta: { keyword: string } }
type OfGroup<More = unknown> = { meta: { groupTypedId: TypedId<'group'> } & More }
type MemberGone = OfGroup<{ groupTolvaneUser: Membership | null }>
type ListingsMoved = OfGroup & { payload: { productTypedIds: readonly TypedId<'product'>[] } }

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.WILL_FETCH_JOINED_GROUPS]: WillFetch
    [ActionTypes.DID_FETCH_JOINED_GROUPS]: DidFetch
    [ActionTypes.DID_REJECT_FETCH_JOINED_GROUPS]: Signal
    [ActionTypes.WILL_FETCH_JOINED_PRIVATE_GROUPS]: WillFetch
    [ActionTypes.DID_FETCH_JOINED_PRIVATE_GROUPS]: DidFetch
    [ActionTypes.DID_REJECT_FETCH_JOINED_PRIVATE_GROUPS]: Signal
    [ActionTypes.WILL_FETCH_POPULAR_GROUPS]: WillFetch
    [ActionTypes.DID_FETCH_POPULAR_GROUPS]: DidFetch
    [ActionTypes.DID_REJECT_FETCH_POPULAR_GROUPS]: Signal
    [ActionTypes.WILL_FETCH_NEARBY_GROUPS]: WillFetch & OfKind
    [ActionTypes.DID_FETCH_NEARBY_GROUPS]: DidFetch & OfKind
    [ActionTypes.DID_REJECT_FETCH_NEARBY_GROUPS]: OfKind
    [ActionTypes.ON_CHANGE_SEARCH_GROUPS_KEYWORD]: { payload: { keyword: string } }
    [ActionTypes.WILL_SEARCH_GROUPS]: OfKeyword
    [ActionTypes.DID_SEARCH_GROUPS]: DidFetch & OfKeyword
    [ActionTypes.DID_REJECT_SEARCH_GROUPS]: Signal

    [ActionTypes.GROUP_UPSERT_STATS]: { payload: Stats & { groupTypedId: TypedId<'group'> } }
    [ActionTypes.GROUP_PREPEND_NEWLY_CREATED_GROUP]: {
      payload: { groupTypedId: TypedId<'group'> }
      meta: { isPublic: boolean }
    }
    [ActionTypes.DID_JOIN_GROUP]: { payload: { group: Group } } & OfGroup<{
      groupTolvaneUserTypedId: TypedId<'group_tolvane_user'>
    }>
    [ActionTypes.DID_LEAVE_GROUP]: MemberGone

    [ActionTypes.DID_FETCH_MY_GROUP_TOLVANE_USER_RECORD]: OfGroup & {
      payload: { groupTolvaneUser: Membership | null }
    }
    [ActionTypes.WILL_CALL_FETCH_GROUP_MEMBERS]: OfGroup<{ refresh?: boolean }>
    [ActionTypes.WILL_FETCH_GROUP_MEMBERS]: OfGroup
    [ActionTypes.DID_FETCH_GROUP_MEMBERS]: OfGroup & { payload: { groupTolvaneUsers: readonly Membership[] } }
    [ActionTypes.DID_REJECT_FETCH_GROUP_MEMBERS]: OfGroup
    [ActionTypes.DID_BLOCK_USER_FROM_GROUP]: MemberGone
    [ActionTypes.DID_REMOVE_USER_FROM_GROUP]: MemberGone

    [ActionTypes.DID_QUERY_COUNT_OF_LISTING_IN_GROUP]: OfGroup & { payload: { count: number } }
    [ActionTypes.DID_ADD_ITEMS_TO_GROUP]: ListingsMoved
    [ActionTypes.DID_REMOVE_ITEMS_FROM_GROUP]: ListingsMoved
  }
}

export interface GroupState {
  statsByTypedId: Record<string, Stats>
  /** No entry means that nothing was heard of the group. */
  joinedGroupsMap: Record<string, boolean>
  numberOfMyProductListingsByGroupTypedId: Record<string, number | null>
  myGroupTolvaneUserByGroupTypedId: Record<string, Membership | null>
  groupMembersFetchStateByGroupTypedId: Record<string, MembersFetchState>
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

const noGroups: IdList = new UniqueItemList((id) => id)
const noMembers: IdList<'group_tolvane_user'> = new UniqueItemList((id) => id)
const unfetched: GroupFetchState = {
  didFetchOnce: false,
  didFail: false,
  isFetching: false,
  endReached: false,
  limit: 20,
  offset: 0,
}
const unfetchedJoined = { ...unfetched, lastGroupLastActiveAt: null }
const unfetchedMembers = { ...unfetched, limit: 50, groupTolvaneUserIdHeap: noMembers }

const ofEachKind = <Value>(value: Value) =>
  Object.fromEntries(GROUP_KINDS.map((kind) => [kind, value])) as Record<GroupKind, Value>

const initialState: GroupState = {
  statsByTypedId: {},
  joinedGroupsMap: {},
  numberOfMyProductListingsByGroupTypedId: {},
  myGroupTolvaneUserByGroupTypedId: {},
  groupMembersFetchStateByGroupTypedId: {},
  joinedGroupTypedIdHeap: noGroups,
  joinedGroupFetchState: unfetchedJoined,
  joinedPrivateGroupTypedIdHeap: noGroups,
  joinedPrivateGroupFetchState: unfetchedJoined,
  popularGroupTypedIdHeap: noGroups,
  popularGroupFetchState: unfetched,
  nearbyGroupTypedIdHeapByType: ofEachKind(noGroups),
  nearbyGroupFetchStateByType: ofEachKind(unfetched),
  searchGroupTypedIdHeap: noGroups,
  searchGroupFetchState: { ...unfetched, keyword: '' },
}

function edited<Id>(ids: UniqueItemList<Id>, edit: (copy: UniqueItemList<Id>) => void) {
  const copy = ids.clone()
  edit(copy)
  return copy
}

const appended = <Id>(ids: UniqueItemList<Id>, records: readonly { id: Id }[]) =>
  edited(ids, (copy) => {
    for (const { id } of records) copy.push(id, { pushToBackIfExists: false })
  })

const FETCHING = { isFetching: true, didFail: false }
const FAILED = { isFetching: false, didFetchOnce: true, didFail: true }

const afterPage = ({ offset, limit }: GroupFetchState, count: number) => ({
  isFetching: false,
  didFetchOnce: true,
  offset: offset + count,
  endReached: count < limit,
})

// The lists of groups

/** One list and its fetch state, wherever in the slice the two stand. */
interface List {
  read(state: GroupState): [IdList, GroupFetchState]
  write(state: GroupState, ids: IdList, changes: Partial<JoinedFetchState>): GroupState
}

function listNamed(name: 'joined' | 'joinedPrivate' | 'popular' | 'search'): List {
  const [heap, fetchState] = [`${name}GroupTypedIdHeap`, `${name}GroupFetchState`] as const
  return {
    read: (state) => [state[heap], state[fetchState]],
    write: (state, ids, changes) => ({
      ...state,
      [heap]: ids,
      [fetchState]: { ...state[fetchState], ...changes },
    }),
  }
}

const JOINED = listNamed('joined')
const TEAMS = listNamed('joinedPrivate')
const POPULAR = listNamed('popular')
const SEARCH = listNamed('search')

const nearby = (type: GroupKind): List => ({
  read: (state) => [state.nearbyGroupTypedIdHeapByType[type], state.nearbyGroupFetchStateByType[type]],
  write: (
    { nearbyGroupTypedIdHeapByType: heaps, nearbyGroupFetchStateByType: states, ...state },
    ids,
    changes,
  ) => ({
    ...state,
    nearbyGroupTypedIdHeapByType: { ...heaps, [type]: ids },
    nearbyGroupFetchStateByType: { ...states, [type]: { ...states[type], ...changes } },
  }),
})

const willFetch =
  (list: List) =>
  (state: GroupState, { refresh }: WillFetch['payload'] = {}) => {
    const [ids, fetchState] = list.read(refresh ? initialState : state)
    return list.write(state, ids, { ...fetchState, ...FETCHING })
  }

const didReject = (list: List) => (state: GroupState) => list.write(state, list.read(state)[0], FAILED)

function didFetch(list: List, state: GroupState, page: GroupPage, more?: Partial<JoinedFetchState>) {
  const [ids, fetchState] = list.read(state)
  const joined = page.groups.map(({ id }) => [id, page.joinedGroupTypedIds.includes(id)])
  return list.write(
    { ...state, joinedGroupsMap: { ...state.joinedGroupsMap, ...Object.fromEntries(joined) } },
    appended(ids, page.groups),
    { ...afterPage(fetchState, page.groups.length), ...more },
  )
}

const didFetchJoined = (list: List) => (state: GroupState, page: GroupPage) => {
  const lastGroupLastActiveAt = page.groups.at(-1)?.last_active_at
  return didFetch(list, state, page, {
    ...(lastGroupLastActiveAt && { lastGroupLastActiveAt }),
    ...(page.extraApiArgs?.limit === ALL_AT_ONCE && { endReached: true }),
  })
}

// What is kept for each group

type PerGroup = Extract<keyof GroupState, `${string}By${string}TypedId` | 'joinedGroupsMap'>

const withEntry = <Field extends PerGroup>(
  state: GroupState,
  field: Field,
  groupTypedId: TypedId<'group'>,
  entry: GroupState[Field][string],
): GroupState => ({ ...state, [field]: { ...state[field], [groupTypedId]: entry } })

function changeMembers(
  state: GroupState,
  groupTypedId: TypedId<'group'>,
  change: (members: MembersFetchState) => Partial<MembersFetchState>,
) {
  const members = state.groupMembersFetchStateByGroupTypedId[groupTypedId] ?? unfetchedMembers
  return withEntry(state, 'groupMembersFetchStateByGroupTypedId', groupTypedId, {
    ...members,
    ...change(members),
  })
}

/** Takes a member off the list. Those behind move up by one, so the next page begins one earlier. */
function withoutMember(
  state: GroupState,
  _: unknown,
  { groupTypedId, groupTolvaneUser }: MemberGone['meta'],
) {
  const listed = state.groupMembersFetchStateByGroupTypedId[groupTypedId]?.groupTolvaneUserIdHeap
  if (!groupTolvaneUser || !listed?.has(groupTolvaneUser.id)) return state
  return changeMembers(state, groupTypedId, ({ offset }) => ({
    groupTolvaneUserIdHeap: edited(listed, (ids) => ids.remove(groupTolvaneUser.id)),
    offset: offset - 1,
  }))
}

const withCount = (state: GroupState, groupTypedId: TypedId<'group'>, count: number | null) =>
  withEntry(state, 'numberOfMyProductListingsByGroupTypedId', groupTypedId, count)

const moveCount = (state: GroupState, groupTypedId: TypedId<'group'>, by: number) =>
  withCount(
    state,
    groupTypedId,
    Math.max(0, (state.numberOfMyProductListingsByGroupTypedId[groupTypedId] ?? 0) + by),
  )

function withJoined(
  state: GroupState,
  groupTypedId: TypedId<'group'>,
  isPublic: boolean | undefined,
): GroupState {
  const first = (ids: IdList) => edited(ids, (copy) => copy.prepend(groupTypedId))
  return {
    ...withEntry(state, 'joinedGroupsMap', groupTypedId, true),
    joinedGroupTypedIdHeap: first(state.joinedGroupTypedIdHeap),
    ...(!isPublic && { joinedPrivateGroupTypedIdHeap: first(state.joinedPrivateGroupTypedIdHeap) }),
  }
}

function withMyMembership(state: GroupState, groupTypedId: TypedId<'group'>, membership: Membership | null) {
  const marked = withEntry(state, 'joinedGroupsMap', groupTypedId, membership !== null)
  return withEntry(marked, 'myGroupTolvaneUserByGroupTypedId', groupTypedId, membership)
}

/** What is known of groups beyond their records: the lists, the counters and my memberships. */
export const group = createSlice(initialState, {
  [fulfilled(ActionTypes.LOGOUT)]: ({ statsByTypedId }) => ({ ...initialState, statsByTypedId }),

  [ActionTypes.WILL_FETCH_JOINED_GROUPS]: willFetch(JOINED),
  [ActionTypes.DID_FETCH_JOINED_GROUPS]: didFetchJoined(JOINED),
  [ActionTypes.DID_REJECT_FETCH_JOINED_GROUPS]: didReject(JOINED),

  [ActionTypes.WILL_FETCH_JOINED_PRIVATE_GROUPS]: willFetch(TEAMS),
  [ActionTypes.DID_FETCH_JOINED_PRIVATE_GROUPS]: didFetchJoined(TEAMS),
  [ActionTypes.DID_REJECT_FETCH_JOINED_PRIVATE_GROUPS]: didReject(TEAMS),

  [ActionTypes.WILL_FETCH_POPULAR_GROUPS]: willFetch(POPULAR),
  [ActionTypes.DID_FETCH_POPULAR_GROUPS]: (state, page) => didFetch(POPULAR, state, page),
  [ActionTypes.DID_REJECT_FETCH_POPULAR_GROUPS]: didReject(POPULAR),

  [ActionTypes.WILL_FETCH_NEARBY_GROUPS]: (state, payload, { type }) =>
    willFetch(nearby(type))(state, payload),
  [ActionTypes.DID_FETCH_NEARBY_GROUPS]: (state, page, { type }) => didFetch(nearby(type), state, page),
  [ActionTypes.DID_REJECT_FETCH_NEARBY_GROUPS]: (state, _, { type }) => didReject(nearby(type))(state),

  [ActionTypes.ON_CHANGE_SEARCH_GROUPS_KEYWORD]: (state, { keyword }) => ({
    ...state,
    searchGroupTypedIdHeap: noGroups,
    searchGroupFetchState: { ...unfetched, keyword },
  }),
  [ActionTypes.WILL_SEARCH_GROUPS]: (state) => willFetch(SEARCH)(state),
  [ActionTypes.DID_SEARCH_GROUPS]: (state, page, { keyword }) =>
    keyword === state.searchGroupFetchState.keyword ? didFetch(SEARCH, state, page) : state,
  [ActionTypes.DID_REJECT_SEARCH_GROUPS]: didReject(SEARCH),

  [ActionTypes.GROUP_UPSERT_STATS]: (state, { groupTypedId, ...given }) => {
    const known = state.statsByTypedId[groupTypedId]
    return withEntry(state, 'statsByTypedId', groupTypedId, {
      memberCount: given.memberCount ?? known?.memberCount,
      thumbUpCount: given.thumbUpCount ?? known?.thumbUpCount,
      assignName: given.assignName ?? known?.assignName,
    })
  },
  [ActionTypes.GROUP_PREPEND_NEWLY_CREATED_GROUP]: (state, { groupTypedId }, { isPublic }) =>
    withJoined(state, groupTypedId, isPublic),
  [ActionTypes.DID_JOIN_GROUP]: (state, { group }, { groupTypedId, groupTolvaneUserTypedId: id }) =>
    changeMembers(withJoined(state, groupTypedId, group.is_public), groupTypedId, (members) => ({
      groupTolvaneUserIdHeap: appended(members.groupTolvaneUserIdHeap, [{ id }]),
      offset: members.offset + (members.groupTolvaneUserIdHeap.has(id) ? 0 : 1),
    })),
  [ActionTypes.DID_LEAVE_GROUP]: (state, _, meta) => {
    const { groupTypedId } = meta
    const left = withMyMembership(withoutMember(state, null, meta), groupTypedId, null)
    return {
      ...withCount(left, groupTypedId, null),
      joinedPrivateGroupTypedIdHeap: edited(state.joinedPrivateGroupTypedIdHeap, (ids) =>
        ids.remove(groupTypedId),
      ),
    }
  },

  [ActionTypes.DID_FETCH_MY_GROUP_TOLVANE_USER_RECORD]: (state, { groupTolvaneUser }, { groupTypedId }) =>
    withMyMembership(state, groupTypedId, groupTolvaneUser),
  [ActionTypes.WILL_CALL_FETCH_GROUP_MEMBERS]: (state, _, { groupTypedId, refresh }) =>
    refresh || !state.groupMembersFetchStateByGroupTypedId[groupTypedId]
      ? changeMembers(state, groupTypedId, () => unfetchedMembers)
      : state,
  [ActionTypes.WILL_FETCH_GROUP_MEMBERS]: (state, _, { groupTypedId }) =>
    changeMembers(state, groupTypedId, () => FETCHING),
  [ActionTypes.DID_FETCH_GROUP_MEMBERS]: (state, { groupTolvaneUsers }, { groupTypedId }) =>
    changeMembers(state, groupTypedId, (members) => ({
      ...afterPage(members, groupTolvaneUsers.length),
      groupTolvaneUserIdHeap: appended(members.groupTolvaneUserIdHeap, groupTolvaneUsers),
    })),
  [ActionTypes.DID_REJECT_FETCH_GROUP_MEMBERS]: (state, _, { groupTypedId }) =>
    changeMembers(state, groupTypedId, () => FAILED),
  [ActionTypes.DID_BLOCK_USER_FROM_GROUP]: withoutMember,
  [ActionTypes.DID_REMOVE_USER_FROM_GROUP]: withoutMember,

  [ActionTypes.DID_QUERY_COUNT_OF_LISTING_IN_GROUP]: (state, { count }, { groupTypedId }) =>
    withCount(state, groupTypedId, count),
  [ActionTypes.DID_ADD_ITEMS_TO_GROUP]: (state, { productTypedIds }, { groupTypedId }) =>
    moveCount(state, groupTypedId, productTypedIds.length),
  [ActionTypes.DID_REMOVE_ITEMS_FROM_GROUP]: (state, { productTypedIds }, { groupTypedId }) =>
    moveCount(state, groupTypedId, -productTypedIds.length),
  [ActionTypes.DID_ADD_ITEM_TO_GROUPS]: (state, { groupTypedIds }) =>
    groupTypedIds.reduce((counted, groupTypedId) => moveCount(counted, groupTypedId, 1), state),
})

export const checkIsGroupJoined = (state: RootState, groupTypedId: TypedId<'group'>) =>
  state.group.joinedGroupsMap[groupTypedId] ?? false

export const getIsKnownOutsider = (state: RootState, groupTypedId: TypedId<'group'>) =>
  state.group.joinedGroupsMap[groupTypedId] === false

/** Null when there are none, and also while the number is unknown. */
export const getNumberOfMyProductListingsInGroup = (state: RootState, groupTypedId: TypedId<'group'>) =>
  state.group.numberOfMyProductListingsByGroupTypedId[groupTypedId] || null

export const getMyGroupTolvaneUserByGroupTypedId = (state: RootState, groupTypedId: TypedId<'group'>) =>
  state.group.myGroupTolvaneUserByGroupTypedId[groupTypedId] ?? null

export const getIsAdmin = (state: RootState, groupTypedId: TypedId<'group'>) =>
  getMyGroupTolvaneUserByGroupTypedId(state, groupTypedId)?.role === ROLE_ADMIN

export const getGroupMembersFetchState = (state: RootState, groupTypedId: TypedId<'group'>) =>
  state.group.groupMembersFetchStateByGroupTypedId[groupTypedId] ?? null
