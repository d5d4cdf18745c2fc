import type { GroupKind } from '../../../contract/groups/groups'
import type { TypedId } from '../../../contract/values'
import type { Paging } from '../../../contract/wire/arguments'
import { currentAsker } from '../../data/cache/asker'
import * as server from '../../data/functions/groupFunctions'
import { getBrowsingLocation } from '../../feeds/lists/productListState'
import { type AsyncThunk, action, type PlainAction } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { RootState } from '../../store/currentStore'
import { isLoggedIn } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import type { Group, GroupFetchState, GroupPage, GroupState } from './group'

type Refresh = { refresh?: boolean }
type Reply = Pick<GroupPage, 'groups' | 'joinedGroupTypedIds'> & GroupPage['extraRes']

interface PagedList<Progress> extends Refresh {
  fetchState(slice: GroupState): Progress
  /** Null while the list cannot be asked for. */
  request: ((paging: Paging, progress: Progress) => AsyncThunk<Reply>) | null
  will: PlainAction
  did(page: GroupPage): PlainAction
  failed: PlainAction
}

/** Returns the groups of the next page: none when one is under way or the list has ended. */
const fetchPage =
  <Progress extends GroupFetchState>(
    listOf: (state: RootState) => PagedList<Progress>,
  ): AsyncThunk<readonly Group[]> =>
  async (dispatch, getState) => {
    const list = listOf(getState())
    const fetchState = () => list.fetchState(getState().group)
    if (!list.request || fetchState().isFetching || (fetchState().endReached && !list.refresh)) return []
    dispatch(list.will)
    const asker = currentAsker()
    const progress = fetchState()
    const { joinedGroupsMap: joinedBefore } = getState().group
    // A logout or another keyword has begun the list anew.
    const isOutdated = () => fetchState() !== progress
    try {
      const { limit, offset } = progress
      const { groups, joinedGroupTypedIds, ...extraRes } = await dispatch(
        list.request({ limit, offset }, progress),
      )
      if (isOutdated()) return []
      dispatch(updateEntities(groups))
      asker.keep(groups)
      // A join or a departure that came meanwhile is newer than the answer.
      const { joinedGroupsMap: joined } = getState().group
      const isJoined = ({ id }: Group) =>
        joined[id] === joinedBefore[id] ? joinedGroupTypedIds.includes(id) : joined[id]
      dispatch(
        list.did({ groups, joinedGroupTypedIds: groups.filter(isJoined).map(({ id }) => id), extraRes }),
      )
      return groups
    } catch (failure) {
      if (!isOutdated()) dispatch(list.failed)
      throw failure
    }
  }

const myGroups = (
  state: RootState,
  { limit, ...which }: { limit?: number; isPublic?: boolean; productTypedId?: TypedId<'product'> | null },
): PagedList<GroupState['joinedGroupFetchState']>['request'] =>
  isLoggedIn(state)
    ? (paging, { lastGroupLastActiveAt }) =>
        server.queryMyJoinedGroups({
          ...which,
          limit: limit ?? paging.limit,
          offset: paging.offset,
          lastActiveAt: lastGroupLastActiveAt ?? new Date(),
        })
    : null

/** An `overrideLimit` of -1 asks for all of them. */
export const fetchJoinedGroups = ({
  overrideLimit: limit,
  refresh,
}: Refresh & { overrideLimit?: number } = {}) =>
  fetchPage((state) => ({
    refresh,
    fetchState: (slice) => slice.joinedGroupFetchState,
    request: myGroups(state, { limit }),
    will: action(ActionTypes.WILL_FETCH_JOINED_GROUPS, { refresh }),
    did: (page) => action(ActionTypes.DID_FETCH_JOINED_GROUPS, { ...page, extraApiArgs: { limit } }),
    failed: action(ActionTypes.DID_REJECT_FETCH_JOINED_GROUPS),
  }))

/** My teams. With a listing, it also learns which of them the listing is shared with. */
export const fetchJoinedPrivateGroups = ({
  refresh,
  productTypedId,
}: Refresh & { productTypedId?: TypedId<'product'> | null } = {}) =>
  fetchPage((state) => ({
    refresh,
    fetchState: (slice) => slice.joinedPrivateGroupFetchState,
    request: myGroups(state, { isPublic: false, productTypedId }),
    will: action(ActionTypes.WILL_FETCH_JOINED_PRIVATE_GROUPS, { refresh }),
    did: (page) =>
      action(ActionTypes.DID_FETCH_JOINED_PRIVATE_GROUPS, { ...page, extraApiArgs: { productTypedId } }),
    failed: action(ActionTypes.DID_REJECT_FETCH_JOINED_PRIVATE_GROUPS),
  }))

export const fetchPopularGroups = ({ refresh }: Refresh = {}) =>
  fetchPage((state) => {
    const geo = getBrowsingLocation(state)
    return {
      refresh,
      fetchState: (slice) => slice.popularGroupFetchState,
      request: geo && ((paging) => server.queryPopularGroups({ geo, ...paging })),
      will: action(ActionTypes.WILL_FETCH_POPULAR_GROUPS, { refresh }),
      did: (page) => action(ActionTypes.DID_FETCH_POPULAR_GROUPS, page),
      failed: action(ActionTypes.DID_REJECT_FETCH_POPULAR_GROUPS),
    }
  })

export const fetchNearbyGroups = ({ refresh, type }: Refresh & { type: GroupKind }) =>
  fetchPage((state) => {
    const geo = getBrowsingLocation(state)
    return {
      refresh,
      fetchState: (slice) => slice.nearbyGroupFetchStateByType[type],
      request: geo && ((paging) => server.queryNearbyGroups({ geo, ...paging, type })),
      will: action(ActionTypes.WILL_FETCH_NEARBY_GROUPS, { refresh }, { type }),
      did: (page) => action(ActionTypes.DID_FETCH_NEARBY_GROUPS, page, { type }),
      failed: action(ActionTypes.DID_REJECT_FETCH_NEARBY_GROUPS, undefined, { type }),
    }
  })

export const onChangeSearchGroupsKeyword = (keyword: string) =>
  action(ActionTypes.ON_CHANGE_SEARCH_GROUPS_KEYWORD, { keyword })

/** The next page for the stored keyword. */
export const searchGroups =
  ({ type }: { type?: GroupKind | 'all' } = {}): AsyncThunk<readonly Group[]> =>
  (dispatch) => {
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_SEARCH_FOR_A_GROUP))
    return dispatch(
      fetchPage((state) => {
        const geo = getBrowsingLocation(state)
        const { keyword } = state.group.searchGroupFetchState
        return {
          fetchState: (slice) => slice.searchGroupFetchState,
          request: geo && keyword ? (paging) => server.searchGroups({ keyword, geo, ...paging, type }) : null,
          will: action(ActionTypes.WILL_SEARCH_GROUPS, undefined, { keyword }),
          did: (page) => action(ActionTypes.DID_SEARCH_GROUPS, page, { keyword }),
          failed: action(ActionTypes.DID_REJECT_SEARCH_GROUPS),
        }
      }),
    )
  }
