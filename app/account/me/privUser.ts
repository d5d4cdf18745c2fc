import {
  type ActiveState,
  type DmControl,
  type LoginChannel,
  NOTIFICATION_SWITCHES,
  type NotificationSwitch,
  PRIVACY_SWITCHES,
  type PrivacySwitch,
} from '../../../contract/people/peopleRecords'
import type { RecordOf } from '../../../contract/records'
import { sameIds, type TypedId, typed, typeless } from '../../../contract/values'
import { type Deliveries, fulfilled, pending, rejected, type Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'
import type { CampaignAndChannel } from '../../store/storage/storage'

/** Null: never set. */
type Switches = Record<NotificationSwitch | PrivacySwitch, boolean | null>

/** What the slice takes from the `priv_user` record. */
interface Account extends Switches {
  /** A real account, not an anonymous one. */
  loggedIn: boolean
  _id: string | null
  /** In milliseconds. */
  updatedAt: number
  meTolvaneUserTypedId: TypedId<'tolvane_user'> | null
  activeState: ActiveState
  username: string | null
  fullName: string | null
  email: string | null
  pubsub_channel: string | null
  loginChannels: readonly LoginChannel[]
  dm_control: readonly DmControl[] | null
  isInternalUser: boolean
  allowBoostAnywhere: boolean
  personalizedFeedEnabled: boolean
  trackIntercom: boolean
  trackFacebook: boolean
  trackFirebase: boolean
  trackSkygear: boolean
  rating_dialog_displayed_count: number
  paypalMerchantId: string | null
  paypalEmail: string | null
  shouldBlockedForNotEmailVerified: boolean
}

export interface PrivUserState extends Account {
  /** A private record, or its absence, has been applied since the last reset. */
  initialized: boolean
  /** The record came from the server in this run, not from the device's storage. */
  isLoadedFromRemote: boolean
  isLoggingOut: boolean
  isLogginInWithSocial: boolean
  isDeactivating: boolean
  isRequestingCloseAccount: boolean
  /** Typeless ids. "Loaded" means from anywhere, "fetched" from the server. */
  blockedUsers: readonly string[]
  blockedBy: readonly string[]
  loadedBlockedUsers: boolean
  loadedBlockedBy: boolean
  fetchedBlockedUsers: boolean
  fetchedBlockedBy: boolean
  blockedUsersDetailInfo: readonly RecordOf<'tolvane_user'>[]
  filterDistance: number | null
  /** The advertisement that brought the person in. */
  facebookCampaign: string | null
  facebookChannel: string | null
}

type OtherUser = { tolvaneUserTypelessId: string }

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.UPDATE_PRIV_USER]: {
      payload: { privUserRecord: RecordOf<'priv_user'> | null; isLoadedFromRemote: boolean }
    }
    [ActionTypes.RESET_PRIV_USER]: Signal
    [ActionTypes.PRIV_USER_MERGE_ATTRIBUTES]: { payload: Partial<Account> }
    [ActionTypes.PRIV_USER_SET_FILTER_DISTANCE]: { payload: { filterDistance: number | null } }
    [ActionTypes.UPDATE_FACEBOOK_CAMPAIGN_CHANNEL]: { payload: CampaignAndChannel }
    [ActionTypes.DID_LOGIN]: Signal
    [ActionTypes.LOGIN_WITH_SOCIAL]: { result: unknown }
    [ActionTypes.LOGIN_WITH_APPLE]: { result: unknown }
    [ActionTypes.LOGIN_WITH_FACEBOOK]: { result: unknown }
    [ActionTypes.LOGIN_WITH_GOOGLE]: { result: unknown }
    [ActionTypes.CLOSE_ACCOUNT]: { result: unknown }
    [ActionTypes.DEACTIVATE_PENDING]: Signal
    [ActionTypes.DEACTIVATE_FULFILLED]: Signal
    [ActionTypes.DEACTIVATE_REJECTED]: Signal
    [ActionTypes.FETCHED_BLOCKED_USERS]: { payload: { blockedUsers: readonly string[]; isRemote: boolean } }
    [ActionTypes.FETCHED_BLOCKED_BY]: { payload: { blockedBy: readonly string[]; isRemote: boolean } }
    [ActionTypes.FETCHED_BLOCKED_USERS_DETAIL_INFO]: {
      payload: { blockedUsersDetailInfo: readonly RecordOf<'tolvane_user'>[] }
    }
    [ActionTypes.BLOCK_USER]: { payload: OtherUser }
    [ActionTypes.UNBLOCK_USER]: { payload: OtherUser }
    [ActionTypes.BLOCKED_BY]: { payload: OtherUser }
    [ActionTypes.UNBLOCKED_BY]: { payload: OtherUser }
  }
}

function accountOf(record: Partial<RecordOf<'priv_user'>>): Account {
  const switches = [...NOTIFICATION_SWITCHES, ...PRIVACY_SWITCHES].map((name) => [name, record[name] ?? null])
  return {
    ...(Object.fromEntries(switches) as Switches),
    loggedIn: !record.is_anonymous,
    _id: record._id ?? null,
    updatedAt: record.updatedAt?.getTime() ?? 0,
    meTolvaneUserTypedId: typed('tolvane_user', record._id),
    activeState: record.active_state ?? 'active',
    username: record.username ?? null,
    fullName: record.fullName ?? null,
    email: record.email ?? null,
    pubsub_channel: record.pubsub_channel ?? null,
    loginChannels: record.login_channels ?? [],
    dm_control: record.dm_control ?? null,
    isInternalUser: Boolean(record.is_internal_user),
    allowBoostAnywhere: Boolean(record.allow_boost_anywhere),
    personalizedFeedEnabled: Boolean(record.personalized_feed_enabled),
    trackIntercom: record.track_intercom !== false,
    trackFacebook: record.track_facebook !== false,
    trackFirebase: record.track_firebase !== false,
    trackSkygear: record.track_skygear !== false,
    rating_dialog_displayed_count: record.rating_dialog_displayed_count ?? 0,
    paypalMerchantId: record.paypal_merchant_id ?? null,
    paypalEmail: record.paypal_email ?? null,
    shouldBlockedForNotEmailVerified: Boolean(record.should_blocked_for_not_email_verified),
  }
}

const initialState: PrivUserState = {
  ...accountOf({ is_anonymous: true }),
  initialized: false,
  isLoadedFromRemote: false,
  isLoggingOut: false,
  isLogginInWithSocial: false,
  isDeactivating: false,
  isRequestingCloseAccount: false,
  blockedUsers: [],
  blockedBy: [],
  loadedBlockedUsers: false,
  loadedBlockedBy: false,
  fetchedBlockedUsers: false,
  fetchedBlockedBy: false,
  blockedUsersDetailInfo: [],
  filterDistance: null,
  facebookCampaign: null,
  facebookChannel: null,
}

const set = (changes: Partial<PrivUserState>) => (state: PrivUserState) => ({ ...state, ...changes })

const withCampaign = (state: PrivUserState, { campaign, channel }: CampaignAndChannel) => ({
  ...state,
  facebookCampaign: campaign,
  facebookChannel: channel,
})

const add = (state: PrivUserState, list: 'blockedUsers' | 'blockedBy', ids: string[]): PrivUserState => ({
  ...state,
  [list]: [...new Set([...state[list], ...ids])],
})

const unblock = (state: PrivUserState, id: string | null): PrivUserState => ({
  ...state,
  blockedUsers: state.blockedUsers.filter((blocked) => blocked !== id),
  blockedUsersDetailInfo: state.blockedUsersDetailInfo.filter(({ _id }) => _id !== id),
})

const unblockedBy = (state: PrivUserState, id: string | null): PrivUserState => ({
  ...state,
  blockedBy: state.blockedBy.filter((blocker) => blocker !== id),
})

/**
 * A fetched chat brings every block between its two sides, so one that is missing has been lifted. Lists that have
 * changed since the chat was asked for are newer, and stay.
 */
function reconcileBlocks(
  state: PrivUserState,
  {
    blockedUsers,
    knownBlocks,
    meTolvaneUserTypelessId: me,
    topic,
  }: Deliveries[typeof ActionTypes.DID_FETCH_ITEM_CHAT_ALL][0],
): PrivUserState {
  if (state.blockedUsers !== knownBlocks.blockedUsers || state.blockedBy !== knownBlocks.blockedBy)
    return state
  const other = topic
    ? typeless((sameIds(topic.product_owner.id, me) ? topic.product_buyer : topic.product_owner).id)
    : null
  const mine = blockedUsers.filter((block) => block.block_by === me).map((block) => block.block_user)
  const theirs = blockedUsers.filter((block) => block.block_user === me).map((block) => block.block_by)
  const withMine = mine.length > 0 ? add(state, 'blockedUsers', mine) : unblock(state, other)
  return theirs.length > 0 ? add(withMine, 'blockedBy', theirs) : unblockedBy(withMine, other)
}

const socialLoginStarted = set({ isLogginInWithSocial: true })
const socialLoginEnded = set({ isLogginInWithSocial: false })

/** The person using the app, signed in or anonymous. */
export const privUser = createSlice(
  initialState,
  {
    [ActionTypes.RESET_PRIV_USER]: () => initialState,
    [ActionTypes.UPDATE_PRIV_USER]: (state, { privUserRecord, isLoadedFromRemote }) =>
      privUserRecord
        ? { ...state, ...accountOf(privUserRecord), initialized: true, isLoadedFromRemote }
        : { ...initialState, initialized: true },
    [ActionTypes.PRIV_USER_MERGE_ATTRIBUTES]: (state, attributes) => {
      const fields = Object.entries(attributes).filter(
        ([name, value]) => name in state && value !== undefined,
      )
      return { ...state, ...Object.fromEntries(fields) }
    },
    [ActionTypes.PRIV_USER_SET_FILTER_DISTANCE]: (state, { filterDistance }) => ({
      ...state,
      filterDistance,
    }),
    [fulfilled(ActionTypes.LOAD_APP_OPTIONS_SETTINGS)]: (state, { facebook }) =>
      withCampaign(state, facebook),
    [ActionTypes.UPDATE_FACEBOOK_CAMPAIGN_CHANNEL]: withCampaign,

    [pending(ActionTypes.LOGIN_WITH_APPLE)]: socialLoginStarted,
    [fulfilled(ActionTypes.LOGIN_WITH_APPLE)]: socialLoginEnded,
    [rejected(ActionTypes.LOGIN_WITH_APPLE)]: socialLoginEnded,
    [pending(ActionTypes.LOGIN_WITH_FACEBOOK)]: socialLoginStarted,
    [fulfilled(ActionTypes.LOGIN_WITH_FACEBOOK)]: socialLoginEnded,
    [rejected(ActionTypes.LOGIN_WITH_FACEBOOK)]: socialLoginEnded,
    [pending(ActionTypes.LOGIN_WITH_GOOGLE)]: socialLoginStarted,
    [fulfilled(ActionTypes.LOGIN_WITH_GOOGLE)]: socialLoginEnded,
    [rejected(ActionTypes.LOGIN_WITH_GOOGLE)]: socialLoginEnded,
    [pending(ActionTypes.LOGOUT)]: set({ isLoggingOut: true }),
    [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
    [rejected(ActionTypes.LOGOUT)]: set({ isLoggingOut: false }),
    [ActionTypes.DEACTIVATE_PENDING]: set({ isDeactivating: true }),
    [ActionTypes.DEACTIVATE_FULFILLED]: set({ isDeactivating: false }),
    [ActionTypes.DEACTIVATE_REJECTED]: set({ isDeactivating: false }),
    [pending(ActionTypes.CLOSE_ACCOUNT)]: set({ isRequestingCloseAccount: true }),
    [fulfilled(ActionTypes.CLOSE_ACCOUNT)]: set({ isRequestingCloseAccount: false }),
    [rejected(ActionTypes.CLOSE_ACCOUNT)]: set({ isRequestingCloseAccount: false }),

    [ActionTypes.FETCHED_BLOCKED_USERS]: (state, { blockedUsers, isRemote }) => ({
      ...state,
      blockedUsers,
      loadedBlockedUsers: true,
      fetchedBlockedUsers: isRemote,
    }),
    [ActionTypes.FETCHED_BLOCKED_BY]: (state, { blockedBy, isRemote }) => ({
      ...state,
      blockedBy,
      loadedBlockedBy: true,
      fetchedBlockedBy: isRemote,
    }),
    [ActionTypes.FETCHED_BLOCKED_USERS_DETAIL_INFO]: (state, { blockedUsersDetailInfo }) => ({
      ...state,
      blockedUsersDetailInfo,
    }),
    [ActionTypes.BLOCK_USER]: (state, other) => add(state, 'blockedUsers', [other.tolvaneUserTypelessId]),
    [ActionTypes.UNBLOCK_USER]: (state, other) => unblock(state, other.tolvaneUserTypelessId),
    [ActionTypes.BLOCKED_BY]: (state, other) => add(state, 'blockedBy', [other.tolvaneUserTypelessId]),
    [ActionTypes.UNBLOCKED_BY]: (state, other) => unblockedBy(state, other.tolvaneUserTypelessId),
    [ActionTypes.DID_FETCH_ITEM_CHAT_ALL]: reconcileBlocks,
  },
  { resets: true },
)

export const isPersonalizedFeedEnabled = (state: RootState): boolean =>
  state.options.personalizedFeedEnabled || state.privUser.personalizedFeedEnabled

export const shouldBlockedForNotEmailVerified = (state: RootState): boolean =>
  state.privUser.shouldBlockedForNotEmailVerified

/** Between the end of one session and the start of the next. */
export const isChangingAccount = (privUser: RootState['privUser']): boolean =>
  !privUser.initialized ||
  privUser.isLogginInWithSocial ||
  privUser.isDeactivating ||
  privUser.isRequestingCloseAccount ||
  privUser.isLoggingOut
