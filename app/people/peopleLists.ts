import type { PersonCard } from '../../contract/people/social'
import { type MaybeTypedId, type TypedId, typeless } from '../../contract/values'
import * as server from '../data/functions/socialFunctions'
import type { UserWithProducts } from '../data/records/fetchState'
import { type AsyncThunk, action, type Thunk } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { getMyTypedId, getMyTypelessId } from '../store/currentUser'
import { updateEntities } from '../store/entities/entityActions'
import { followTaps } from './following/followTaps'
import { amIFollowing } from './friends'
import { getDMableFollowersFetchState } from './tolvaneUser'

// A page that fails ends as an empty one, so that the next call asks for it again.

const FOLLOW_PAGE_SIZE = 50
const NEARBY_PAGE_SIZE = 20

type IdMap = Record<string, true>
type Id = TypedId<'tolvane_user'>
type Follow = { follower: Id; followed: Id }

/** The keys of `partialMap` are typed ids. */
export const upsertMutualFollowerCount = (partialMap: Record<string, number>) =>
  action(ActionTypes.FRIEND_UPSERT_MUTUAL_FOLLOWER_COUNT, { partialMap })

const storeCards =
  (cards: readonly PersonCard[]): Thunk<UserWithProducts[]> =>
  (dispatch) => {
    dispatch(updateEntities(cards.flatMap((card) => [card.tolvane_user, ...card.products])))
    const counts = cards.map((card) => [card.tolvane_user.id, card.mutual_follower_count])
    dispatch(upsertMutualFollowerCount(Object.fromEntries(counts)))
    return cards.map(({ tolvane_user, products }) => ({
      tolvaneUserTypedId: tolvane_user.id,
      productTypedIds: products.map(({ id }) => id),
    }))
  }

/** Null when the call failed, or its reply lacks the list. */
const fetchCards =
  (call: AsyncThunk<{ results: PersonCard[] }>): AsyncThunk<UserWithProducts[] | null> =>
  (dispatch) =>
    dispatch(call)
      .then(({ results }) => dispatch(storeCards(results)))
      .catch(() => null)

const pageOf = (userTypedId: TypedId<'tolvane_user'>, offset = 0) => ({
  tolvane_user_typeless_id: typeless(userTypedId),
  limit: FOLLOW_PAGE_SIZE,
  offset,
})

const FOLLOWERS = {
  lists: 'tolvaneUserIdsToFollowersFetchState',
  makeNew: ActionTypes.MAKE_NEW_TOLVANE_FOLLOWERS_STATE,
  fetching: ActionTypes.FETCHING_TOLVANE_USER_FOLLOWERS,
  fetched: ActionTypes.FETCHED_TOLVANE_USER_FOLLOWERS,
  call: server.fetchTolvaneFollowers,
  followOf: (followed: Id, follower: Id): Follow => ({ follower, followed }),
  fetchedMine: (myFollowerIdMap: IdMap) => action(ActionTypes.FETHCED_MY_FOLLOWERS, { myFollowerIdMap }),
} as const

const FOLLOWINGS = {
  lists: 'tolvaneUserIdsToFollowingsFetchState',
  makeNew: ActionTypes.MAKE_NEW_TOLVANE_FOLLOWINGS_STATE,
  fetching: ActionTypes.FETCHING_TOLVANE_USER_FOLLOWINGS,
  fetched: ActionTypes.FETCHED_TOLVANE_USER_FOLLOWINGS,
  call: server.fetchTolvaneFollowings,
  followOf: (follower: Id, followed: Id): Follow => ({ follower, followed }),
  fetchedMine: (myFollowingIdMap: IdMap) => action(ActionTypes.FETHCED_MY_FOLLOWING, { myFollowingIdMap }),
} as const

const pagingThrough =
  (side: typeof FOLLOWERS | typeof FOLLOWINGS) =>
  (tolvaneUserTypedId: MaybeTypedId<'tolvane_user'>): AsyncThunk =>
  async (dispatch, getState) => {
    if (!tolvaneUserTypedId) return
    const list = getState().tolvaneUser[side.lists][tolvaneUserTypedId]
    if (!list) dispatch(action(side.makeNew, { tolvaneUserTypedId }))
    else if (list.isFetching || list.endReached) return
    dispatch(action(side.fetching, { tolvaneUserTypedId }))
    const isTappedLater = followTaps().laterTaps()
    const page = await dispatch(fetchCards(side.call(pageOf(tolvaneUserTypedId, list?.itemHeap.length))))
    const me = getMyTypedId(getState())
    const isOver = ({ follower, followed }: Follow) =>
      follower === me && isTappedLater(typeless(followed)) && !amIFollowing(getState(), followed)
    const items = page?.filter((item) => !isOver(side.followOf(tolvaneUserTypedId, item.tolvaneUserTypedId)))
    if (items && tolvaneUserTypedId === me) {
      const listed = items.map((item) => [typeless(item.tolvaneUserTypedId), true])
      dispatch(side.fetchedMine(Object.fromEntries(listed)))
    }
    const endReached = page !== null && page.length < FOLLOW_PAGE_SIZE
    dispatch(action(side.fetched, { tolvaneUserTypedId, items: items ?? [], endReached }))
  }

export const fetchTolvaneFollowers = pagingThrough(FOLLOWERS)

export const fetchTolvaneFollowings = pagingThrough(FOLLOWINGS)

export const fetchDMableTolvaneFollowers =
  (tolvaneUserTypedId: MaybeTypedId<'tolvane_user'>): AsyncThunk =>
  async (dispatch, getState) => {
    if (!tolvaneUserTypedId) return
    const list = getDMableFollowersFetchState(getState(), tolvaneUserTypedId)
    if (!list) dispatch(action(ActionTypes.MAKE_NEW_DMABLE_TOLVANE_FOLLOWERS_STATE, { tolvaneUserTypedId }))
    else if (list.isFetching || list.endReached) return
    const held = getState().tolvaneUser.tolvaneUserIdsToDMableFollowersIdsHeap[tolvaneUserTypedId]
    dispatch(action(ActionTypes.FETCHING_DMABLE_TOLVANE_USER_FOLLOWERS, { tolvaneUserTypedId }))
    const reply = await dispatch(
      server.queryDMableTolvaneUserFollowers(pageOf(tolvaneUserTypedId, held?.length)),
    ).catch(() => null)
    const followers = reply?.dmable_followers
    if (followers) dispatch(updateEntities(followers))
    dispatch(
      action(ActionTypes.FETCHED_DMABLE_TOLVANE_USER_FOLLOWERS, {
        tolvaneUserTypedId,
        dmableTolvaneFollowersIds: followers?.map(({ id }) => id) ?? [],
        endReached: followers ? followers.length < FOLLOW_PAGE_SIZE : false,
      }),
    )
  }

type MakeNew =
  (typeof ActionTypes)[`MAKE_NEW_${'TOLVANE_FOLLOWERS' | 'TOLVANE_FOLLOWINGS' | 'DMABLE_TOLVANE_FOLLOWERS'}_STATE`]

const reloading =
  (makeNew: MakeNew, fetchPage: (userTypedId: TypedId<'tolvane_user'>) => AsyncThunk) =>
  (tolvaneUserTypedId: MaybeTypedId<'tolvane_user'>): AsyncThunk =>
  async (dispatch) => {
    if (!tolvaneUserTypedId) return
    dispatch(action(makeNew, { tolvaneUserTypedId }))
    await dispatch(fetchPage(tolvaneUserTypedId))
  }

export const reloadFollowersList = reloading(FOLLOWERS.makeNew, fetchTolvaneFollowers)

export const reloadFollowingsList = reloading(FOLLOWINGS.makeNew, fetchTolvaneFollowings)

export const reloadDMableFollowersList = reloading(
  ActionTypes.MAKE_NEW_DMABLE_TOLVANE_FOLLOWERS_STATE,
  fetchDMableTolvaneFollowers,
)

/** With `refresh` the list starts again from its first page. */
export const fetchNearbyUsers =
  ({ refresh = false }: { refresh?: boolean } = {}): AsyncThunk =>
  async (dispatch, getState) => {
    const { anonymousUser, geolocation, commonUser } = getState()
    const me = getMyTypelessId(getState())
    const here = geolocation.lastKnownGeolocation
    if (!(me || anonymousUser._id) || !here) return
    const list = commonUser.nearbyFetchState
    if (!list) dispatch(action(ActionTypes.USER_MAKE_NEW_NEARBY_FETCH_STATE))
    else if (list.isFetching || (list.endReached && !refresh)) return
    dispatch(action(ActionTypes.USER_NEARBY_WILL_FETCH))
    const offset = refresh ? 0 : (list?.itemHeap.length ?? 0)
    const request = {
      tolvane_user_typeless_id: me,
      limit: NEARBY_PAGE_SIZE,
      offset,
      lat: here.lat,
      lng: here.lng,
    }
    const items = await dispatch(fetchCards(server.queryNearbyUser(request)))
    const endReached = items !== null && items.length < NEARBY_PAGE_SIZE
    dispatch(action(ActionTypes.USER_NEARBY_DID_FETCH, { items: items ?? [], refresh, endReached }))
  }
