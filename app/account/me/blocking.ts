import { BLOCK_USER_LIMIT } from '../../../contract/people/account'
import { sameIds, typed } from '../../../contract/values'
import { askAfresh, currentAsker } from '../../data/cache/asker'
import * as server from '../../data/functions/accountFunctions'
import { queryTolvaneUserByIds } from '../../data/functions/appFunctions'
import { sendMessageToSupport } from '../../data/functions/chatFunctions'
import {
  queryBlockedUserBlockBy,
  queryBlockedUserOf,
  flagUser as saveFlag,
} from '../../data/road/recordOperations'
import { alertUnlessTold } from '../../data/road/telling'
import { v2_getUserLink } from '../../data/shareLinks'
import { type MessageKey, translate } from '../../i18n/translate'
import { type AsyncThunk, action, type PlainAction, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { type AlertText, alertAction } from '../../store/alerts/alertAction'
import { getMyTypedId, getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { getNetworkQueue } from '../../store/networkQueue'
import {
  STORAGE_BLOCKED_BLOCKED_BY_IDS,
  STORAGE_BLOCKED_BLOCKED_USER_IDS,
} from '../../store/storage/storageKeys'
import { json, storedValue } from '../../store/storage/storedValue'

type Ids = readonly string[]

const storedIds = (key: string) => storedValue(key, json<Ids, null>(null))

/** The two lists of typeless ids: whom I block, and who blocks me. */
const LISTS = {
  blockedUsers: {
    stored: storedIds(STORAGE_BLOCKED_BLOCKED_USER_IDS),
    query: queryBlockedUserBlockBy,
    otherSide: 'block_user',
    replace: (blockedUsers: Ids, isRemote: boolean) =>
      action(ActionTypes.FETCHED_BLOCKED_USERS, { blockedUsers, isRemote }),
  },
  blockedBy: {
    stored: storedIds(STORAGE_BLOCKED_BLOCKED_BY_IDS),
    query: queryBlockedUserOf,
    otherSide: 'block_by',
    replace: (blockedBy: Ids, isRemote: boolean) =>
      action(ActionTypes.FETCHED_BLOCKED_BY, { blockedBy, isRemote }),
  },
} as const

type ListName = keyof typeof LISTS

const changeList =
  (list: ListName, change: PlainAction): AsyncThunk =>
  (dispatch, getState) => {
    dispatch(change)
    return LISTS[list].stored.set(getState().privUser[list])
  }

const changing =
  (list: ListName, type: (typeof ActionTypes)[`${'' | 'UN'}${'BLOCK_USER' | 'BLOCKED_BY'}`]) =>
  (tolvaneUserTypelessId: string) =>
    changeList(list, action(type, { tolvaneUserTypelessId }))

export const addBlockUser = changing('blockedUsers', ActionTypes.BLOCK_USER)
export const removeBlockUser = changing('blockedUsers', ActionTypes.UNBLOCK_USER)
export const addBlockedBy = changing('blockedBy', ActionTypes.BLOCKED_BY)
export const removeBlockedBy = changing('blockedBy', ActionTypes.UNBLOCKED_BY)

const refreshList =
  (list: ListName): AsyncThunk =>
  async (dispatch, getState) => {
    const { query, otherSide, replace } = LISTS[list]
    const asker = currentAsker()
    const me = getMyTypedId(getState())
    const blocks = await askAfresh(
      async () => (me ? dispatch(query(me)) : []),
      () => getState().privUser[list],
    )
    if (asker.hasLeft()) return
    const ids = blocks.map((block) => block[otherSide])
    await dispatch(changeList(list, replace(ids, true)))
  }

const loadList =
  (list: ListName): AsyncThunk =>
  async (dispatch, getState) => {
    const refresh = () => dispatch(refreshList(list))
    const stored = await LISTS[list].stored.get()
    if (stored) dispatch(LISTS[list].replace(stored, false))
    if (stored || !isLoggedIn(getState())) return getNetworkQueue().enqueue(refresh)
    return new Promise((resolve, reject) => getNetworkQueue().enqueue(() => refresh().then(resolve, reject)))
  }

/** Shows the stored lists at once, and asks the server when the first screen is up. */
export const loadAndFetchBlockedUsers = (): AsyncThunk => async (dispatch) => {
  await Promise.all([dispatch(loadList('blockedUsers')), dispatch(loadList('blockedBy'))])
}

/** Loads the people behind the ids that I block. */
export const fetchBlockedUsersDetailInfo = (): AsyncThunk => async (dispatch, getState) => {
  const typedIds = getState().privUser.blockedUsers.map((id) => typed('tolvane_user', id))
  const users = typedIds.length > 0 ? await dispatch(queryTolvaneUserByIds(typedIds)) : []
  // Somebody may have been unblocked meanwhile.
  const blockedUsersDetailInfo = users.filter(({ _id }) => getState().privUser.blockedUsers.includes(_id))
  dispatch(action(ActionTypes.FETCHED_BLOCKED_USERS_DETAIL_INFO, { blockedUsersDetailInfo }))
}

interface Confirmation {
  question: AlertText
  request: AsyncThunk<unknown>
  onSuccess: AsyncThunk
  mfKeyDone: MessageKey
  mfKeyFailed: MessageKey
}

const afterConfirmation =
  ({ question, request, onSuccess, mfKeyDone, mfKeyFailed }: Confirmation): Thunk =>
  (dispatch) => {
    const succeed = () => {
      inBackground(() => dispatch(onSuccess))
      dispatch(alertAction.ok({ mfKeyTitle: mfKeyDone }))
    }
    const fail = (failure: unknown) => dispatch(alertUnlessTold(failure, { mfKeyTitle: mfKeyFailed }))
    dispatch(
      alertAction.two({
        ...question,
        positive: { mfKey: 'verb.confirm', callback: () => dispatch(request).then(succeed, fail) },
        negative: { mfKey: 'verb.cancel' },
      }),
    )
  }

export const blockUser =
  (typelessId: string): Thunk =>
  (dispatch, getState) => {
    if (sameIds(typelessId, getMyTypelessId(getState())))
      throw new Error('should not be able to block myself')
    if (getState().privUser.blockedUsers.length >= BLOCK_USER_LIMIT) {
      const mfKeyTitle = 'page.product_details.alert.title.block_user_limit'
      return dispatch(alertAction.ok({ mfKeyTitle, mfArgsTitle: { NUM: BLOCK_USER_LIMIT } }))
    }
    dispatch(
      afterConfirmation({
        question: {
          mfKeyTitle: 'page.product_details.alert.title.block_user',
          mfKeyContent: 'page.product_details.alert.content.block_user',
        },
        request: server.blockUser(typed('tolvane_user', typelessId)),
        onSuccess: addBlockUser(typelessId),
        mfKeyDone: 'page.product_details.alert.title.user_successfully_blocked',
        mfKeyFailed: 'page.product_details.alert.title.fail_to_block_user',
      }),
    )
  }

export const unblockUser = (typelessId: string): Thunk =>
  afterConfirmation({
    question: {
      mfKeyTitle: 'page.blocked_users.label.unblock_user',
      mfKeyContent: 'page.blocked_users.label.block_user_confirmation',
    },
    request: server.unblockUser(typed('tolvane_user', typelessId)),
    onSuccess: removeBlockUser(typelessId),
    mfKeyDone: 'page.product_details.alert.title.user_successfully_unblocked',
    mfKeyFailed: 'page.blocked_users.label.block_user_error',
  })

/** Leaves a report that only support can read, and tells support why. */
export const flagUser =
  (typelessId: string, reason: string): AsyncThunk =>
  async (dispatch, getState) => {
    const user = getEntity(getState(), 'tolvane_user', typelessId)
    if (!user) throw new Error('user not found')
    await dispatch(saveFlag(typelessId, reason))
    const link = await v2_getUserLink({ item: user, channel: 'copy_link' })
    const about = { USER_FULL_NAME: user.display_full_name, USER_URL: link, REASON: reason }
    await dispatch(sendMessageToSupport(translate('message.flag_user', about)))
    dispatch(alertAction.ok({ mfKeyContent: 'page.product_details.alert.content.flag_user' }))
  }
