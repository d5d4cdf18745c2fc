import { VERIFIED_FLAGS } from '../../contract/people/peopleRecords'
import type { RecordOf } from '../../contract/records'
import { type MaybeTypedId, type TypedId, typed } from '../../contract/values'
import {
  appended,
  emptyIdHeap,
  emptyUserList,
  type FetchedList,
  type FetchState,
  NOT_FETCHED,
  type UserWithProducts,
  withPage,
} from '../data/records/fetchState'
import { fulfilled, pending, rejected } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { createSlice } from '../store/createSlice'
import type { RootState } from '../store/currentStore'
import type { UniqueItemList } from '../store/entities/UniqueItemList'

export interface RatingFetchState extends FetchState {
  offset: number
  ratingTypedIdHeap: UniqueItemList<TypedId<'rating'>>
  pinnedRatingTypedIdHeap: UniqueItemList<TypedId<'rating'>>
}

export interface TolvaneUserState {
  /** Null unless my account is active. */
  meTolvaneUserTypedId: TypedId<'tolvane_user'> | null
  tolvaneUserIdsToFollowingsFetchState: Record<string, FetchedList<UserWithProducts>>
  tolvaneUserIdsToFollowersFetchState: Record<string, FetchedList<UserWithProducts>>
  tolvaneUserIdsToDMableFollowersFetchState: Record<string, FetchState>
  tolvaneUserIdsToDMableFollowersIdsHeap: Record<string, UniqueItemList<TypedId<'tolvane_user'>>>
  tolvaneUserIdsToRatingFetchState: Record<string, RatingFetchState>
  tolvaneUserIdsToFeaturedProductId: Record<string, TypedId<'product'> | null>
  isPinningRating: boolean
  isMarkingFeaturedProduct: boolean
}

type OfUser = { tolvaneUserTypedId: TypedId<'tolvane_user'> }
type Follow = OfUser & { myTolvaneUserTypedId: TypedId<'tolvane_user'> }
type UserPage = OfUser & { items: readonly UserWithProducts[]; endReached: boolean }
type Ratings = readonly RecordOf<'rating'>[]

declare module '../store/action' {
  interface Actions {
    [ActionTypes.MAKE_NEW_TOLVANE_FOLLOWINGS_STATE]: { payload: OfUser }
    [ActionTypes.MAKE_NEW_TOLVANE_FOLLOWERS_STATE]: { payload: OfUser }
    [ActionTypes.MAKE_NEW_DMABLE_TOLVANE_FOLLOWERS_STATE]: { payload: OfUser }
    [ActionTypes.FETCHING_TOLVANE_USER_FOLLOWINGS]: { payload: OfUser }
    [ActionTypes.FETCHING_TOLVANE_USER_FOLLOWERS]: { payload: OfUser }
    [ActionTypes.FETCHING_DMABLE_TOLVANE_USER_FOLLOWERS]: { payload: OfUser }
    [ActionTypes.FETCHED_TOLVANE_USER_FOLLOWINGS]: { payload: UserPage }
    [ActionTypes.FETCHED_TOLVANE_USER_FOLLOWERS]: { payload: UserPage }
    [ActionTypes.FETCHED_DMABLE_TOLVANE_USER_FOLLOWERS]: {
      payload: OfUser & { dmableTolvaneFollowersIds: readonly TypedId<'tolvane_user'>[]; endReached: boolean }
    }
    [ActionTypes.FOLLOW_TOLVANE_USER]: {
      payload: Follow & { tolvaneUserTypelessId: string; isRollback: boolean }
    }
    [ActionTypes.UNFOLLOW_TOLVANE_USER]: { payload: Follow }
    [ActionTypes.FOLLOWED_BY_SOMEONE]: { payload: Follow }
    [ActionTypes.WILL_CALL_FETCH_TOLVANE_USER_RATING]: { payload: OfUser }
    [ActionTypes.FETCH_TOLVANE_USER_RATINGS]: {
      result: { ratingRecords: Ratings; pinnedRatingRecords: Ratings }
      meta: OfUser & { limit: number; refresh?: boolean }
    }
    [ActionTypes.PIN_RATINGS]: {
      result: unknown
      meta: {
        tolvaneUserTypedId: MaybeTypedId<'tolvane_user'>
        ratingTypedIds: readonly TypedId<'rating'>[]
      }
    }
    [ActionTypes.FETCH_TOLVANE_USER_FEATURED_PRODUCT]: {
      result: {
        featuredProduct: RecordOf<'product'> | null
        productPromotion: RecordOf<'product_promotion'> | null
      }
      meta: OfUser
    }
    [ActionTypes.MARK_FEATURED_PRODUCT]: {
      result: unknown
      meta: {
        tolvaneUserTypedId: MaybeTypedId<'tolvane_user'>
        productTypedId: TypedId<'product'> | null
      }
    }
  }
}

const initialState: TolvaneUserState = {
  meTolvaneUserTypedId: null,
  tolvaneUserIdsToFollowingsFetchState: {},
  tolvaneUserIdsToFollowersFetchState: {},
  tolvaneUserIdsToDMableFollowersFetchState: {},
  tolvaneUserIdsToDMableFollowersIdsHeap: {},
  tolvaneUserIdsToRatingFetchState: {},
  tolvaneUserIdsToFeaturedProductId: {},
  isPinningRating: false,
  isMarkingFeaturedProduct: false,
}

const FOLLOWINGS = 'tolvaneUserIdsToFollowingsFetchState'
const FOLLOWERS = 'tolvaneUserIdsToFollowersFetchState'
const DMABLE = 'tolvaneUserIdsToDMableFollowersFetchState'
const DMABLE_IDS = 'tolvaneUserIdsToDMableFollowersIdsHeap'
const RATINGS = 'tolvaneUserIdsToRatingFetchState'
const FEATURED = 'tolvaneUserIdsToFeaturedProductId'

type State = TolvaneUserState
type MapName = Extract<keyof State, `tolvaneUserIdsTo${string}`>
type EntryOf<Name extends MapName> = State[Name][string]
type UserHeap = UniqueItemList<UserWithProducts>

const put = <Name extends MapName>(
  state: State,
  name: Name,
  userTypedId: MaybeTypedId<'tolvane_user'>,
  entry: EntryOf<Name>,
): State => (userTypedId ? { ...state, [name]: { ...state[name], [userTypedId]: entry } } : state)

/** Changes nothing for a person who has no such entry. */
function change<Name extends MapName>(
  state: State,
  name: Name,
  userTypedId: MaybeTypedId<'tolvane_user'>,
  changed: (entry: EntryOf<Name>) => EntryOf<Name>,
): State {
  const entry = state[name][userTypedId ?? ''] as EntryOf<Name> | undefined
  return entry ? put(state, name, userTypedId, changed(entry)) : state
}

const fetching = <List extends FetchState>(list: List): List => ({ ...list, isFetching: true })

/** A follow stands in two lists: the follower's followings and the followed person's followers. */
function changeFollow(
  state: State,
  follower: TypedId<'tolvane_user'>,
  followed: TypedId<'tolvane_user'>,
  changed: (heap: UserHeap, entry: UserWithProducts) => UserHeap,
): State {
  const inList = (
    before: State,
    name: typeof FOLLOWINGS | typeof FOLLOWERS,
    owner: TypedId<'tolvane_user'>,
    listed: TypedId<'tolvane_user'>,
  ) => {
    const list = before[name][owner] ?? emptyUserList()
    const itemHeap = changed(list.itemHeap, { tolvaneUserTypedId: listed, productTypedIds: [] })
    return put(before, name, owner, { ...list, itemHeap })
  }
  return inList(inList(state, FOLLOWINGS, follower, followed), FOLLOWERS, followed, follower)
}

const add = (heap: UserHeap, entry: UserWithProducts) => appended(heap, [entry])

function remove(heap: UserHeap, entry: UserWithProducts): UserHeap {
  const copy = heap.clone()
  copy.remove(entry)
  return copy
}

const noRatings = (): RatingFetchState => ({
  ...NOT_FETCHED,
  offset: 0,
  ratingTypedIdHeap: emptyIdHeap(),
  pinnedRatingTypedIdHeap: emptyIdHeap(),
})

const idsOf = (ratings: Ratings) => ratings.map(({ id }) => id)

/** The lists on the profiles of people, by typed id. They outlast a change of account. */
export const tolvaneUser = createSlice(
  initialState,
  {
    [ActionTypes.MAKE_NEW_TOLVANE_FOLLOWINGS_STATE]: (state, { tolvaneUserTypedId }) =>
      put(state, FOLLOWINGS, tolvaneUserTypedId, emptyUserList()),
    [ActionTypes.FETCHING_TOLVANE_USER_FOLLOWINGS]: (state, { tolvaneUserTypedId }) =>
      change(state, FOLLOWINGS, tolvaneUserTypedId, fetching),
    [ActionTypes.FETCHED_TOLVANE_USER_FOLLOWINGS]: (state, page) =>
      change(state, FOLLOWINGS, page.tolvaneUserTypedId, (list) => withPage(list, page)),

    [ActionTypes.MAKE_NEW_TOLVANE_FOLLOWERS_STATE]: (state, { tolvaneUserTypedId }) =>
      put(state, FOLLOWERS, tolvaneUserTypedId, emptyUserList()),
    [ActionTypes.FETCHING_TOLVANE_USER_FOLLOWERS]: (state, { tolvaneUserTypedId }) =>
      change(state, FOLLOWERS, tolvaneUserTypedId, fetching),
    [ActionTypes.FETCHED_TOLVANE_USER_FOLLOWERS]: (state, page) =>
      change(state, FOLLOWERS, page.tolvaneUserTypedId, (list) => withPage(list, page)),

    [ActionTypes.MAKE_NEW_DMABLE_TOLVANE_FOLLOWERS_STATE]: (state, { tolvaneUserTypedId: id }) =>
      put(put(state, DMABLE, id, NOT_FETCHED), DMABLE_IDS, id, emptyIdHeap()),
    [ActionTypes.FETCHING_DMABLE_TOLVANE_USER_FOLLOWERS]: (state, { tolvaneUserTypedId }) =>
      change(state, DMABLE, tolvaneUserTypedId, fetching),
    [ActionTypes.FETCHED_DMABLE_TOLVANE_USER_FOLLOWERS]: (state, page) => {
      const { tolvaneUserTypedId: id, dmableTolvaneFollowersIds, endReached } = page
      const ended = change(state, DMABLE, id, () => ({ isFetching: false, endReached }))
      return change(ended, DMABLE_IDS, id, (heap) => appended(heap, dmableTolvaneFollowersIds))
    },

    [ActionTypes.FOLLOW_TOLVANE_USER]: (state, { myTolvaneUserTypedId, tolvaneUserTypedId }) =>
      changeFollow(state, myTolvaneUserTypedId, tolvaneUserTypedId, add),
    [ActionTypes.UNFOLLOW_TOLVANE_USER]: (state, { myTolvaneUserTypedId, tolvaneUserTypedId }) =>
      changeFollow(state, myTolvaneUserTypedId, tolvaneUserTypedId, remove),
    [ActionTypes.FOLLOWED_BY_SOMEONE]: (state, { myTolvaneUserTypedId, tolvaneUserTypedId }) =>
      changeFollow(state, tolvaneUserTypedId, myTolvaneUserTypedId, add),

    [ActionTypes.WILL_CALL_FETCH_TOLVANE_USER_RATING]: (state, { tolvaneUserTypedId }) =>
      state[RATINGS][tolvaneUserTypedId] ? state : put(state, RATINGS, tolvaneUserTypedId, noRatings()),
    [pending(ActionTypes.FETCH_TOLVANE_USER_RATINGS)]: (state, _, { tolvaneUserTypedId }) =>
      change(state, RATINGS, tolvaneUserTypedId, (list) => ({
        ...list,
        isFetching: true,
        endReached: false,
      })),
    [fulfilled(ActionTypes.FETCH_TOLVANE_USER_RATINGS)]: (
      state,
      page,
      { tolvaneUserTypedId, limit, refresh },
    ) =>
      change(state, RATINGS, tolvaneUserTypedId, (held) => {
        const list = refresh ? noRatings() : held
        const ratingTypedIdHeap = appended(list.ratingTypedIdHeap, idsOf(page.ratingRecords))
        return {
          isFetching: false,
          endReached: page.ratingRecords.length < limit,
          offset: ratingTypedIdHeap.length,
          ratingTypedIdHeap,
          pinnedRatingTypedIdHeap: appended(list.pinnedRatingTypedIdHeap, idsOf(page.pinnedRatingRecords)),
        }
      }),
    [rejected(ActionTypes.FETCH_TOLVANE_USER_RATINGS)]: (state, _, { tolvaneUserTypedId }) =>
      change(state, RATINGS, tolvaneUserTypedId, (list) => ({ ...list, isFetching: false })),

    [pending(ActionTypes.PIN_RATINGS)]: (state) => ({ ...state, isPinningRating: true }),
    [fulfilled(ActionTypes.PIN_RATINGS)]: (state, _, { tolvaneUserTypedId, ratingTypedIds }) =>
      change({ ...state, isPinningRating: false }, RATINGS, tolvaneUserTypedId, (list) => ({
        ...list,
        pinnedRatingTypedIdHeap: appended(emptyIdHeap(), ratingTypedIds),
      })),
    [rejected(ActionTypes.PIN_RATINGS)]: (state) => ({ ...state, isPinningRating: false }),

    [fulfilled(ActionTypes.FETCH_TOLVANE_USER_FEATURED_PRODUCT)]: (
      state,
      { featuredProduct },
      { tolvaneUserTypedId },
    ) => put(state, FEATURED, tolvaneUserTypedId, featuredProduct?.id ?? null),
    [pending(ActionTypes.MARK_FEATURED_PRODUCT)]: (state) => ({ ...state, isMarkingFeaturedProduct: true }),
    [fulfilled(ActionTypes.MARK_FEATURED_PRODUCT)]: (state, _, { tolvaneUserTypedId, productTypedId }) =>
      put({ ...state, isMarkingFeaturedProduct: false }, FEATURED, tolvaneUserTypedId, productTypedId),
    [rejected(ActionTypes.MARK_FEATURED_PRODUCT)]: (state) => ({ ...state, isMarkingFeaturedProduct: false }),

    [ActionTypes.UPDATE_PRIV_USER]: (state, { privUserRecord }) => {
      if (!privUserRecord) return { ...state, meTolvaneUserTypedId: null }
      const me = typed('tolvane_user', privUserRecord._id)
      return privUserRecord.active_state === 'active'
        ? { ...state, meTolvaneUserTypedId: me }
        : put({ ...state, meTolvaneUserTypedId: null }, FEATURED, me, null)
    },
    [ActionTypes.DEACTIVATE_FULFILLED]: (state) => put(state, FEATURED, state.meTolvaneUserTypedId, null),
  },
  { resets: true },
)

/** The thumbs that a person got, and one for each verification. */
export const getTrustCount = (user: Partial<RecordOf<'tolvane_user'>> | null): number =>
  (user?.thumbsUpCount ?? 0) + VERIFIED_FLAGS.filter((flag) => user?.[flag]).length

export const getRatingFetchState = (
  state: RootState,
  userTypedId: MaybeTypedId<'tolvane_user'>,
): RatingFetchState | null => state.tolvaneUser[RATINGS][userTypedId ?? ''] ?? null

export const getDMableFollowersFetchState = (
  state: RootState,
  userTypedId: MaybeTypedId<'tolvane_user'>,
): FetchState | undefined => state.tolvaneUser[DMABLE][userTypedId ?? '']

/** Null when the person has none, undefined until that is known. */
export const getFeaturedProductTypedId = (
  state: RootState,
  userTypedId: MaybeTypedId<'tolvane_user'>,
): MaybeTypedId<'product'> => state.tolvaneUser[FEATURED][userTypedId ?? '']
