import type { TypedId } from '../../../contract/values'
import { currentAsker } from '../../data/cache/asker'
import * as server from '../../data/functions/groupFunctions'
import * as records from '../../data/road/recordOperations'
import { markOneStale } from '../../feeds/lists/productListAction'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getMyTypedId } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { getEntity } from '../../store/entities/entitySelectors'
import { FEED_TYPE_WITH_TEAM } from '../../store/vocabulary/feedTypes'
import {
  checkIsGroupJoined,
  type Group,
  getGroupMembersFetchState,
  getMyGroupTolvaneUserByGroupTypedId,
  type Membership,
} from './group'
import { storingGroup } from './groupDetails'

// My own membership

export const noteMyMembership = (groupTypedId: TypedId<'group'>, groupTolvaneUser: Membership | null) =>
  action(ActionTypes.DID_FETCH_MY_GROUP_TOLVANE_USER_RECORD, { groupTolvaneUser }, { groupTypedId })

/** A token joins any group, an id alone only a public one. Callers ask for the login first. */
export const joinGroup =
  (request: { groupTypedId?: TypedId<'group'> | null; groupToken?: string | null }): AsyncThunk<Group> =>
  async (dispatch) => {
    const { group, groupTolvaneUser } = await dispatch(server.joinGroup(request))
    dispatch(updateEntities([group, groupTolvaneUser]))
    const meta = { groupTypedId: group.id, groupTolvaneUserTypedId: groupTolvaneUser.id }
    dispatch(action(ActionTypes.DID_JOIN_GROUP, { group }, meta))
    return group
  }

export const noteThatILeft =
  (groupTypedId: TypedId<'group'>): Thunk =>
  (dispatch, getState) => {
    const groupTolvaneUser = getMyGroupTolvaneUserByGroupTypedId(getState(), groupTypedId)
    dispatch(action(ActionTypes.DID_LEAVE_GROUP, undefined, { groupTypedId, groupTolvaneUser }))
    dispatch(markOneStale({ feedType: FEED_TYPE_WITH_TEAM, instanceKey: 'default' }))
  }

/** The list of joined groups is the caller's to refresh. */
export const leaveGroup =
  (groupTypedId: TypedId<'group'>): AsyncThunk =>
  async (dispatch) => {
    await dispatch(storingGroup(server.leaveGroup(groupTypedId)))
    dispatch(noteThatILeft(groupTypedId))
  }

export const queryMyGroupTolvaneUserRecord =
  (groupTypedId: TypedId<'group'>): AsyncThunk<Membership | null> =>
  async (dispatch, getState) => {
    const tolvaneUserTypedId = getMyTypedId(getState())
    if (!tolvaneUserTypedId) return null
    const asker = currentAsker()
    const wasJoined = checkIsGroupJoined(getState(), groupTypedId)
    const mine = await dispatch(records.queryGroupTolvaneUserRecord({ groupTypedId, tolvaneUserTypedId }))
    if (asker.hasLeft()) return null
    // An answer from before a join or a leave that has come meanwhile must not undo it.
    const isJoined = checkIsGroupJoined(getState(), groupTypedId)
    if (isJoined !== wasJoined && isJoined !== Boolean(mine)) return mine
    if (mine) dispatch(updateEntities([mine]))
    // The stored one may be newer: news of a role can overtake the answer.
    dispatch(noteMyMembership(groupTypedId, getEntity(getState(), 'group_tolvane_user', mine?.id) ?? null))
    return mine
  }

/** Saves nothing while my membership is unknown. */
export const saveMuteSettings =
  (groupTypedId: TypedId<'group'>, muteUntilDate: Date | null): AsyncThunk<Membership | null> =>
  async (dispatch, getState) => {
    const groupTolvaneUser = getMyGroupTolvaneUserByGroupTypedId(getState(), groupTypedId)
    if (!groupTolvaneUser) return null
    const saved = await dispatch(records.saveMuteSettings({ groupTolvaneUser, muteUntilDate }))
    dispatch(noteMyMembership(groupTypedId, saved))
    return saved
  }

// The other members

export const queryGroupMembers =
  ({ groupTypedId, refresh }: { groupTypedId: TypedId<'group'>; refresh?: boolean }): AsyncThunk =>
  async (dispatch, getState) => {
    const members = () => getGroupMembersFetchState(getState(), groupTypedId)
    dispatch(action(ActionTypes.WILL_CALL_FETCH_GROUP_MEMBERS, undefined, { groupTypedId, refresh }))
    const before = members()
    if (!before || before.isFetching || before.endReached) return
    const { offset, limit, didFetchOnce } = before
    // A refresh or a logout may begin the list anew meanwhile.
    const isAwaited = () => members()?.isFetching && members()?.didFetchOnce === didFetchOnce
    dispatch(action(ActionTypes.WILL_FETCH_GROUP_MEMBERS, undefined, { groupTypedId }))
    try {
      const { groupTolvaneUsers } = await dispatch(server.queryGroupMembers({ groupTypedId, offset, limit }))
      if (!isAwaited()) return
      dispatch(updateEntities(groupTolvaneUsers))
      dispatch(action(ActionTypes.DID_FETCH_GROUP_MEMBERS, { groupTolvaneUsers }, { groupTypedId }))
    } catch (failure) {
      if (isAwaited())
        dispatch(action(ActionTypes.DID_REJECT_FETCH_GROUP_MEMBERS, undefined, { groupTypedId }))
      throw failure
    }
  }

export const makeAsGroupAdmin =
  (groupTolvaneUser: Membership): AsyncThunk<Membership> =>
  async (dispatch) => {
    const saved = await dispatch(records.makeAsGroupAdmin(groupTolvaneUser))
    dispatch(updateEntities([saved]))
    return saved
  }

const expelling =
  (
    request: typeof server.removeMemberFromGroup,
    done: (typeof ActionTypes)[`DID_${'BLOCK' | 'REMOVE'}_USER_FROM_GROUP`],
  ) =>
  (
    groupTypedId: TypedId<'group'>,
    tolvaneUser: { id: TypedId<'tolvane_user'> },
    groupTolvaneUser: Membership,
  ): AsyncThunk =>
  async (dispatch) => {
    await dispatch(storingGroup(request(groupTypedId, tolvaneUser.id)))
    dispatch(action(done, undefined, { groupTypedId, groupTolvaneUser }))
  }

export const blockMemberFromGroup = expelling(
  server.blockUserFromGroup,
  ActionTypes.DID_BLOCK_USER_FROM_GROUP,
)
export const removeMemberFromGroup = expelling(
  server.removeMemberFromGroup,
  ActionTypes.DID_REMOVE_USER_FROM_GROUP,
)
