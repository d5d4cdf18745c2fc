import type { EntityTypedId } from '../../contract/people/social'
import { type TypedId, typeless } from '../../contract/values'
import { emptyIdHeap, type FetchedList, NOT_FETCHED, withPage } from '../data/records/fetchState'
import { fulfilled } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { createSlice } from '../store/createSlice'
import type { RootState } from '../store/currentStore'
import {
  type InviteFlags,
  type InviteType,
  type InviteWalk,
  invite,
  resume,
  shuffled,
  skip,
  stepBack,
} from './contacts/inviteWalk'

/** One phone number of one contact. */
export interface AddressBookContact {
  given_name: string
  middle_name: string
  family_name: string
  display_name: string
  raw_phone_number: string
  e164: string
  email: string | null
  is_mobile: boolean
}

export interface FriendsState extends InviteWalk {
  uploadingContactToServer: boolean
  uploadedContactToServer: boolean
  /** By typeless id. */
  myFollowerIdMap: Record<string, true>
  myFollowingIdMap: Record<string, true>
  /** By typed id. */
  mutualFollowerCountMap: Record<string, number>
  tolvaneUserTypedIdToE164: Record<string, string>
  e164ToTolvaneUserTypedId: Record<string, TypedId<'tolvane_user'>>
  e164ToContactMap: Record<string, AddressBookContact>
  e164ToInDegreeMap: Record<string, number>
  e164sOrderByDisplayName: string[]
  e164sOrderByIndegreeDescAndDisplayName: string[]
  inviteListFilterKeyword: string
  followersFetchStateByEntityTypedId: Record<string, FetchedList<string>>
}

const initialState: FriendsState = {
  uploadingContactToServer: false,
  uploadedContactToServer: false,
  myFollowerIdMap: {},
  myFollowingIdMap: {},
  mutualFollowerCountMap: {},
  tolvaneUserTypedIdToE164: {},
  e164ToTolvaneUserTypedId: {},
  e164ToContactMap: {},
  e164ToInDegreeMap: {},
  invitedE164Map: {},
  skippedE164Map: {},
  e164sOrderByDisplayName: [],
  e164sOrderByIndegreeDescAndDisplayName: [],
  randomizedE164s: [],
  currentlyInvitingIndex: -1,
  canRewind: false,
  inviteListFilterKeyword: '',
  followersFetchStateByEntityTypedId: {},
}

export type FollowMaps = Pick<FriendsState, 'myFollowerIdMap' | 'myFollowingIdMap'>

type ContactMatch = InviteFlags &
  Pick<FriendsState, 'e164ToTolvaneUserTypedId' | 'e164ToInDegreeMap'> & { contacts: AddressBookContact[] }

type OfEntity = { entityTypedId: EntityTypedId }

declare module '../store/action' {
  interface Actions {
    [ActionTypes.UPLOADING_CONTACT_TO_SERVER]: Signal
    [ActionTypes.UPLOADED_CONTACT_TO_SERVER]: Signal
    [ActionTypes.UPLOAD_CONTACT_TO_SERVER_FAILED]: Signal
    [ActionTypes.FETCHED_MY_TOLVANE_FRIENDS_IDS]: { payload: FollowMaps }
    [ActionTypes.FETHCED_MY_FOLLOWING]: { payload: Pick<FollowMaps, 'myFollowingIdMap'> }
    [ActionTypes.FETHCED_MY_FOLLOWERS]: { payload: Pick<FollowMaps, 'myFollowerIdMap'> }
    [ActionTypes.FRIEND_UPSERT_MUTUAL_FOLLOWER_COUNT]: { payload: { partialMap: Record<string, number> } }
    [ActionTypes.FRIEND_PUT_CONTACTMATCH_RESPONSE]: { payload: ContactMatch }
    [ActionTypes.FRIEND_INVITE]: { payload: { e164: string; inviteType: InviteType } }
    [ActionTypes.FRIEND_SKIP]: Signal
    [ActionTypes.FRIEND_REWIND]: Signal
    [ActionTypes.FRIEND_STORE_INVITE_LIST_FILTER_KEYWORD]: { payload: { text: string } }
    [ActionTypes.FRIEND_MAKE_NEW_FOLLOWERS_FETCHSTATE]: { payload: OfEntity }
    [ActionTypes.FRIEND_FETCHING_FOLLOWERS]: { payload: OfEntity }
    [ActionTypes.FRIEND_FETCHED_FOLLOWERS]: { payload: OfEntity & { items: string[]; endReached: boolean } }
  }
}

function withContactMatch(state: FriendsState, match: ContactMatch): FriendsState {
  const { contacts, e164ToTolvaneUserTypedId, e164ToInDegreeMap } = match
  const e164s = contacts.map(({ e164 }) => e164)
  const stillListed = (flags: Record<string, true>) =>
    Object.fromEntries(e164s.filter((e164) => flags[e164]).map((e164) => [e164, true as const]))
  const inDegree = (e164: string) => e164ToInDegreeMap[e164] ?? 0
  const bestKnownFirst = (a: string, b: string) => inDegree(b) - inDegree(a)
  return resume({
    ...state,
    e164ToTolvaneUserTypedId,
    e164ToInDegreeMap,
    e164ToContactMap: Object.fromEntries(contacts.map((contact) => [contact.e164, contact])),
    tolvaneUserTypedIdToE164: Object.fromEntries(
      Object.entries(e164ToTolvaneUserTypedId).map(([e164, id]) => [id, e164]),
    ),
    invitedE164Map: stillListed(match.invitedE164Map),
    skippedE164Map: stillListed(match.skippedE164Map),
    e164sOrderByDisplayName: e164s,
    e164sOrderByIndegreeDescAndDisplayName: [...e164s].sort(bestKnownFirst),
    // People who have an account already need no invitation.
    randomizedE164s: shuffled(
      e164s.filter((e164) => inDegree(e164) > 0 && !e164ToTolvaneUserTypedId[e164]),
    ).sort(bestKnownFirst),
  })
}

const withFollowers = (state: FriendsState, id: EntityTypedId, list: FetchedList<string>): FriendsState => ({
  ...state,
  followersFetchStateByEntityTypedId: { ...state.followersFetchStateByEntityTypedId, [id]: list },
})

/** Who follows whom, and who of my address book has an account or was invited. */
export const friends = createSlice(
  initialState,
  {
    [fulfilled(ActionTypes.LOGOUT)]: () => initialState,

    [ActionTypes.FETCHED_MY_TOLVANE_FRIENDS_IDS]: (state, maps) => ({ ...state, ...maps }),
    [ActionTypes.FETHCED_MY_FOLLOWING]: (state, { myFollowingIdMap }) => ({
      ...state,
      myFollowingIdMap: { ...state.myFollowingIdMap, ...myFollowingIdMap },
    }),
    [ActionTypes.FETHCED_MY_FOLLOWERS]: (state, { myFollowerIdMap }) => ({
      ...state,
      myFollowerIdMap: { ...state.myFollowerIdMap, ...myFollowerIdMap },
    }),
    [ActionTypes.FOLLOW_TOLVANE_USER]: (state, { tolvaneUserTypelessId }) => ({
      ...state,
      myFollowingIdMap: { ...state.myFollowingIdMap, [tolvaneUserTypelessId]: true as const },
    }),
    [ActionTypes.UNFOLLOW_TOLVANE_USER](state, { tolvaneUserTypedId }) {
      const { [typeless(tolvaneUserTypedId)]: wasFollowed, ...myFollowingIdMap } = state.myFollowingIdMap
      return wasFollowed ? { ...state, myFollowingIdMap } : state
    },
    [ActionTypes.FRIEND_UPSERT_MUTUAL_FOLLOWER_COUNT]: (state, { partialMap }) => ({
      ...state,
      mutualFollowerCountMap: { ...state.mutualFollowerCountMap, ...partialMap },
    }),

    [ActionTypes.UPLOADING_CONTACT_TO_SERVER]: (state) => ({ ...state, uploadingContactToServer: true }),
    [ActionTypes.UPLOAD_CONTACT_TO_SERVER_FAILED]: (state) => ({ ...state, uploadingContactToServer: false }),
    [ActionTypes.UPLOADED_CONTACT_TO_SERVER]: (state) => ({
      ...state,
      uploadingContactToServer: false,
      uploadedContactToServer: true,
    }),
    [ActionTypes.FRIEND_PUT_CONTACTMATCH_RESPONSE]: withContactMatch,
    [ActionTypes.FRIEND_INVITE]: (state, { e164, inviteType }) => invite(state, e164, inviteType),
    [ActionTypes.FRIEND_SKIP]: skip,
    [ActionTypes.FRIEND_REWIND]: stepBack,
    [ActionTypes.FRIEND_STORE_INVITE_LIST_FILTER_KEYWORD]: (state, { text }) => ({
      ...state,
      inviteListFilterKeyword: text,
    }),

    // A list that has ended would never learn of the new follower.
    [ActionTypes.FOLLOWED_BY_SOMEONE]: (state) => ({ ...state, followersFetchStateByEntityTypedId: {} }),
    [ActionTypes.FRIEND_MAKE_NEW_FOLLOWERS_FETCHSTATE]: (state, { entityTypedId }) =>
      withFollowers(state, entityTypedId, { ...NOT_FETCHED, itemHeap: emptyIdHeap() }),
    [ActionTypes.FRIEND_FETCHING_FOLLOWERS](state, { entityTypedId }) {
      const list = state.followersFetchStateByEntityTypedId[entityTypedId]
      return list ? withFollowers(state, entityTypedId, { ...list, isFetching: true }) : state
    },
    [ActionTypes.FRIEND_FETCHED_FOLLOWERS](state, { entityTypedId, ...page }) {
      const list = state.followersFetchStateByEntityTypedId[entityTypedId]
      return list ? withFollowers(state, entityTypedId, withPage(list, page)) : state
    },
  },
  { resets: true },
)

export const amIFollowing = (state: RootState, userId: string) =>
  typeless(userId) in state.friends.myFollowingIdMap

export const amIFollowedBy = (state: RootState, userId: string) =>
  typeless(userId) in state.friends.myFollowerIdMap

/** False for people whom I follow already, and when either of us has blocked the other. */
export const canIFollow = (state: RootState, userTypedId: TypedId<'tolvane_user'>) =>
  !amIFollowing(state, userTypedId) &&
  ![...state.privUser.blockedUsers, ...state.privUser.blockedBy].includes(typeless(userTypedId))

export const areWeRealFriend = (state: RootState, userTypedId: TypedId<'tolvane_user'>) =>
  amIFollowing(state, userTypedId) && amIFollowedBy(state, userTypedId)

export const getAddressBookNameByE164 = (state: RootState, e164: string | undefined) =>
  state.friends.e164ToContactMap[e164 ?? '']?.display_name ?? null

/** What my address book calls a person. */
export const getAddressBookName = (state: RootState, userTypedId: TypedId<'tolvane_user'>) =>
  getAddressBookNameByE164(state, state.friends.tolvaneUserTypedIdToE164[userTypedId])

export const getFollowersFetchStateByEntityTypedId = (state: RootState, entityTypedId: EntityTypedId) =>
  state.friends.followersFetchStateByEntityTypedId[entityTypedId] ?? null
