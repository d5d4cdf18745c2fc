import { createSelector } from 'reselect'
import { mayBeTeamOf } from '../../contract/groups/groupRecords'
import type { GroupKind } from '../../contract/groups/groups'
import { typeless } from '../../contract/values'
import type { RootState } from '../store/currentStore'
import { getMyTypelessId } from '../store/currentUser'
import { getGroupMap } from '../store/entities/entitySelectors'
import type { Group, GroupState } from './state/group'

type ListName = Extract<keyof GroupState, `${string}TypedIdHeap`>

const byMembers = (group: Group) => group.member_count
const byActivity = (group: Group) => group.last_active_at?.getTime() ?? 0

/** The groups of a list, the highest rank first. Equal ones stay in the order in which they came. */
const ranked = (list: ListName, rankOf: (group: Group) => number) =>
  createSelector([(state: RootState) => state.group[list], getGroupMap], (ids, groups) =>
    ids
      .toArray()
      .flatMap((id) => groups.get(typeless(id)) ?? [])
      .sort((a, b) => rankOf(b) - rankOf(a)),
  )

export const getJoinedGroups = ranked('joinedGroupTypedIdHeap', byActivity)

export const getMyTeams = createSelector(
  [ranked('joinedPrivateGroupTypedIdHeap', byActivity), getMyTypelessId],
  (groups, me) => groups.filter((group) => me && mayBeTeamOf(group, me)),
)

export const getPopularGroups = ranked('popularGroupTypedIdHeap', byMembers)
export const getFoundGroups = ranked('searchGroupTypedIdHeap', byMembers)

/** The nearest first, as they came. */
export const getNearbyGroups = createSelector(
  [(state: RootState, kind: GroupKind) => state.group.nearbyGroupTypedIdHeapByType[kind], getGroupMap],
  (ids, groups) => ids.toArray().flatMap((id) => groups.get(typeless(id)) ?? []),
)
