import { asset, NO_ID, type TypedId, typed } from '../../../contract/values'
import { ErrorCode } from '../../../contract/wire/errors'
import { deviceState } from '../../../device/core/facility'
import { ignore, joining } from '../../../device/core/settling'
import { FacebookModule } from '../../../device/outside/signIn'
import * as server from '../../data/functions/accountFunctions'
import { backendClient } from '../../data/road/backendClient'
import { errorCodeOf } from '../../data/road/requestFailure'
import { wordsFor } from '../../data/road/telling'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { alertAction } from '../../store/alerts/alertAction'
import { isLoggedIn } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import { ACTION_DANGLING_A_USER, ACTION_USER_LOGIN } from '../../store/eventNames'
import { PrivUserRecordStore } from '../../store/storage/privUserRecordStore'
import { storage } from '../../store/storage/storage'
import { meTolvaneUser } from '../me/meTolvaneUser'
import { handleUpdateUserOrUpsertUserResponse, type MyRecords, updateWithAttributes } from '../me/ownRecords'
import { adoptProviderProfile, getFacebookProfile } from '../signIn/signUpProfile'
import { _afterLoginWithResponse } from './afterLogin'

class MissingSession extends Error {
  override name = 'MissingSession'
  override message = 'The device holds a profile but no session'
}

/** Whether `initUser` failed for good, so that only a wipe helps. After any other failure all is as it was. */
export const isSessionLost = (failure: unknown): boolean =>
  failure instanceof MissingSession || errorCodeOf(failure) === ErrorCode.AccessTokenNotAccepted

export const offerToTryAgain = (failure: unknown, tryAgain: () => void): Thunk =>
  alertAction.ok({
    ...wordsFor(failure, { mfKeyContent: 'app.alert.content.server_maintenance' }),
    callback: tryAgain,
  })

const fetchMyself: AsyncThunk<MyRecords> = async (dispatch) =>
  dispatch(handleUpdateUserOrUpsertUserResponse(await dispatch(server.queryMyself())))

/**
 * Refreshes my records while the app runs. After a failure it answers nothing, and announces an ended session on the
 * event bus.
 */
export const queryMyself = (): AsyncThunk<MyRecords | undefined> => async (dispatch) => {
  const { accessToken } = backendClient
  try {
    return await dispatch(fetchMyself)
  } catch (failure) {
    // The answer to a token that a logout has ended meanwhile says nothing about the present session.
    const code = accessToken === backendClient.accessToken ? errorCodeOf(failure) : undefined
    if (code === ErrorCode.DanglingAnonymousUser) eventBus.emit(ACTION_DANGLING_A_USER)
    return undefined
  }
}

const joinAnonymousStart = deviceState(joining)

const signUpAnonymously: AsyncThunk = async (dispatch) => {
  const { accessToken, currentUserId } = backendClient
  const reply = await dispatch(server.aUserSignup(currentUserId))
  const isReplaced = await backendClient.isReplaced()
  // The person may have logged in meanwhile: that session must not be replaced.
  if (backendClient.accessToken && backendClient.accessToken !== accessToken) return
  // Another tab, opened together with this one, may have been quicker: this tab then joins its session.
  if (isReplaced) {
    await backendClient.configure()
    return dispatch(resumeSession(typed('tolvane_user', backendClient.currentUserId ?? NO_ID)))
  }
  await dispatch(_afterLoginWithResponse(reply))
  eventBus.emit(ACTION_USER_LOGIN)
}

/** A second request joins the running one, so that a device never becomes two people. */
export const initAnonymousUser = (): AsyncThunk => (dispatch) =>
  joinAnonymousStart()(() => dispatch(signUpAnonymously))

const storedPicture = (url: string | null) => (url ? asset({ name: '', url, contentType: '' }) : undefined)

/** Puts in place what the last run knew of me, until the server has answered. */
const restoreProfile =
  (myTypedId: TypedId<'tolvane_user'>): AsyncThunk =>
  async (dispatch) => {
    const [name, picture, cover, filterDistance, privUserRecord] = await Promise.all([
      storage.getProfileDisplayFullName(),
      storage.getProfilePic(),
      storage.getProfileCoverPic(),
      storage.getProfileFilterDistance(),
      // A copy that cannot be read is about to be replaced by the server's.
      PrivUserRecordStore.getFromStorage().catch(ignore),
    ])
    const provisional = {
      _id: myTypedId,
      display_full_name: name ?? '',
      profilePic: storedPicture(picture),
      profileCoverPic: storedPicture(cover),
    }
    await meTolvaneUser.updateCurrentUser(provisional, false)
    if (privUserRecord) {
      dispatch(action(ActionTypes.UPDATE_PRIV_USER, { privUserRecord, isLoadedFromRemote: false }))
    }
    if (filterDistance) dispatch(action(ActionTypes.PRIV_USER_SET_FILTER_DISTANCE, { filterDistance }))
  }

/** For a Facebook sign-up that was broken off between the login and the saving of the profile. */
const completeFacebookProfile: AsyncThunk = async (dispatch) => {
  if (await FacebookModule.checkPublicProfilePermission()) {
    await dispatch(adoptProviderProfile(await getFacebookProfile()))
  }
}

const resumeSession =
  (myTypedId: TypedId<'tolvane_user'>): AsyncThunk =>
  async (dispatch) => {
    if (!backendClient.accessToken) throw new MissingSession()
    await dispatch(restoreProfile(myTypedId))
    const { tolvaneUser } = await dispatch(fetchMyself)
    const isNameless = !tolvaneUser.display_full_name && !tolvaneUser.display_first_name
    if (tolvaneUser.facebook_verified && isNameless) await dispatch(completeFacebookProfile).catch(ignore)
  }

/**
 * Starts the session: the stored person's, else a new anonymous one. It shows no alert and wipes nothing.
 * After a failure the caller asks `isSessionLost`, then runs `onUserCacheCorrupted` or `offerToTryAgain`.
 */
export const initUser =
  (forceAnonymous = false): AsyncThunk =>
  async (dispatch) => {
    const profileId = forceAnonymous ? null : await storage.getProfileId()
    if (!profileId) return dispatch(initAnonymousUser())
    try {
      await dispatch(resumeSession(typed('tolvane_user', profileId)))
    } catch (failure) {
      if (errorCodeOf(failure) !== ErrorCode.DanglingAnonymousUser) throw failure
      await dispatch(initAnonymousUser())
    }
  }

export const syncCurrentAppTrackingSettings = (): AsyncThunk => async (dispatch, getState) => {
  if (!backendClient.accessToken) return
  await dispatch(updateWithAttributes({ app_tracking_allowed: getState().permission.appTracking }))
}

/** The person may have changed the tracking permission in the system's settings. */
export const onAppStateChange =
  (appState: string): AsyncThunk =>
  async (dispatch, getState) => {
    if (appState === 'active' && isLoggedIn(getState()) && getState().permission.appTracking) {
      await dispatch(syncCurrentAppTrackingSettings())
    }
  }
