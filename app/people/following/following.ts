import type { EntityTypedId } from '../../../contract/people/social'
import { type TypedId, typed, typeless } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { changeTolvaneUserCount } from '../../account/me/userCounters'
import { queryTolvaneUserByIds } from '../../data/functions/appFunctions'
import * as server from '../../data/functions/socialFunctions'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { RootState } from '../../store/currentStore'
import { getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { amIFollowedBy, amIFollowing, getFollowersFetchStateByEntityTypedId } from '../friends'
import { reloadFollowersList, reloadFollowingsList } from '../peopleLists'
import { fetchTolvaneUser } from '../profileAction'
import { followTaps } from './followTaps'
import { type FollowIds, storedFollows } from './storedFollows'

const FOLLOWERS_PAGE_SIZE = 20

const getAccountId = (state: RootState) => (isLoggedIn(state) ? getMyTypelessId(state) : null)

const pairOf = (me: string, other: string) => ({
  myTolvaneUserTypedId: typed('tolvane_user', me),
  tolvaneUserTypedId: typed('tolvane_user', other),
})

const showFollow =
  (me: string, other: string, follows: boolean, isRollback = false): Thunk =>
  (dispatch, getState) => {
    const pair = pairOf(me, other)
    dispatch(
      follows
        ? action(ActionTypes.FOLLOW_TOLVANE_USER, { ...pair, tolvaneUserTypelessId: other, isRollback })
        : action(ActionTypes.UNFOLLOW_TOLVANE_USER, pair),
    )
    const step = follows ? 1 : -1
    dispatch(changeTolvaneUserCount(pair.myTolvaneUserTypedId, 'following_count', step))
    dispatch(changeTolvaneUserCount(pair.tolvaneUserTypedId, 'follower_count', step))
    if (!amIFollowedBy(getState(), other)) return
    for (const id of Object.values(pair)) dispatch(changeTolvaneUserCount(id, 'real_friend_count', step))
  }

/** Needed after an unfollow, since a list that was on its way during it may have brought older counts. */
const refreshCounts =
  (userTypedIds: TypedId<'tolvane_user'>[]): AsyncThunk =>
  async (dispatch) => {
    dispatch(updateEntities(await dispatch(queryTolvaneUserByIds(userTypedIds))))
  }

/** Shows a follow or an unfollow at once, and takes it back if the back end refuses. */
const changingFollow =
  (follows: boolean, event: string, call: typeof server.followTolvaneUser) =>
  (userTypedId: TypedId<'tolvane_user'>, via?: string): AsyncThunk =>
  async (dispatch, getState) => {
    const [me, other] = [getAccountId(getState()), typeless(userTypedId)]
    if (!me || me === other || amIFollowing(getState(), other) === follows) return
    const isStillMe = () => getAccountId(getState()) === me
    dispatch(tagEvent(event, { via }))
    dispatch(showFollow(me, other, follows))

    const { begin, inTurn, end } = followTaps()
    const tap = begin(other, !follows)
    await inTurn(async () => {
      if (!isStillMe()) return
      await dispatch(call(other))
      tap.confirmed = follows
      await (follows ? storedFollows.add(me, other) : storedFollows.remove(me, other))
    }).finally(() => {
      if (!end(other) || !isStillMe()) return
      if (tap.confirmed !== follows) return dispatch(showFollow(me, other, tap.confirmed, true))
      if (!follows) return inBackground(() => dispatch(refreshCounts(Object.values(pairOf(me, other)))))
      void dispatch(reloadFollowingsList(typed('tolvane_user', me)))
      void dispatch(reloadFollowersList(typed('tolvane_user', other)))
    })
  }

export const followTolvaneUser = changingFollow(
  true,
  TRACKING_EVENTS.EVENT_FOLLOW_USER,
  server.followTolvaneUser,
)

export const unfollowTolvaneUser = changingFollow(
  false,
  TRACKING_EVENTS.EVENT_UNFOLLOW_USER,
  server.unFollowTolvaneUser,
)

const mapOf = (ids: readonly string[]) => Object.fromEntries(ids.map((id) => [id, true as const]))

/** Shows whom I follow and who follows me. A tap that is still on its way is newer than any list. */
const showFollowIds =
  ({ following, followers }: FollowIds): Thunk =>
  (dispatch, getState) => {
    const { unconfirmed } = followTaps()
    const tapped = [...unconfirmed.keys()].filter((id) => amIFollowing(getState(), id))
    dispatch(
      action(ActionTypes.FETCHED_MY_TOLVANE_FRIENDS_IDS, {
        myFollowingIdMap: mapOf([...following.filter((id) => !unconfirmed.has(id)), ...tapped]),
        myFollowerIdMap: mapOf(followers),
      }),
    )
  }

/** What the device remembers shows until the back end has answered. */
export const fetchMyTolvaneFriendsIds = (): AsyncThunk => async (dispatch, getState) => {
  const me = getAccountId(getState())
  if (!me) return
  let hasAnswer = false
  inBackground(async () => {
    const stored = await storedFollows.load(me)
    if (!hasAnswer && getAccountId(getState()) === me) dispatch(showFollowIds(stored))
  })
  const { inTurn } = followTaps()
  await inTurn(async () => {
    const reply = await dispatch(server.queryFollowingAndFollerTolvaneUserIds())
    if (getAccountId(getState()) !== me) return
    hasAnswer = true
    const ids = { following: reply.following_tolvane_user_ids, followers: reply.follower_tolvane_user_ids }
    dispatch(showFollowIds(ids))
    await storedFollows.replace(me, ids)
  }).catch(ignore)
}

/**
 * Takes note of a new follower. Their record is fetched, with this follow counted in it; my own counter is raised here.
 */
export const followedBySomeone =
  (userTypedId: TypedId<'tolvane_user'>): AsyncThunk =>
  async (dispatch, getState) => {
    const { _id: follower } = await dispatch(fetchTolvaneUser(userTypedId))
    // This waits for the lists that are on their way, which may lack the follower.
    await followTaps().inTurn(async () => {
      const me = getAccountId(getState())
      if (!me) return
      const pair = pairOf(me, follower)
      if (!amIFollowedBy(getState(), follower))
        dispatch(changeTolvaneUserCount(pair.myTolvaneUserTypedId, 'follower_count', 1))
      dispatch(action(ActionTypes.FOLLOWED_BY_SOMEONE, pair))
      dispatch(action(ActionTypes.FETHCED_MY_FOLLOWERS, { myFollowerIdMap: mapOf([follower]) }))
      await storedFollows.add(follower, me)
    })
  }

/**
 * Loads the next page, or the first again, of a person's followers. For a group or an item chat these are my followers
 * who are not in it.
 */
export const queryFollowersByEntityTypedId =
  (entityTypedId: EntityTypedId, { refresh = false } = {}): AsyncThunk =>
  async (dispatch, getState) => {
    if (!isLoggedIn(getState())) return
    const list = refresh ? null : getFollowersFetchStateByEntityTypedId(getState(), entityTypedId)
    if (!list) dispatch(action(ActionTypes.FRIEND_MAKE_NEW_FOLLOWERS_FETCHSTATE, { entityTypedId }))
    else if (list.isFetching || list.endReached) return
    dispatch(action(ActionTypes.FRIEND_FETCHING_FOLLOWERS, { entityTypedId }))
    const request = { entityTypedId, limit: FOLLOWERS_PAGE_SIZE, offset: list?.itemHeap.length ?? 0 }
    const reply = await dispatch(server.queryFollowersByEntityTypedId(request)).catch(ignore)
    const users = reply?.tolvane_users ?? []
    dispatch(updateEntities(users))
    dispatch(
      action(ActionTypes.FRIEND_FETCHED_FOLLOWERS, {
        entityTypedId,
        items: users.map(({ _id }) => _id),
        endReached: reply !== undefined && users.length < FOLLOWERS_PAGE_SIZE,
      }),
    )
  }
