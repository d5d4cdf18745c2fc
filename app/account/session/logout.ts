import { deviceState } from '../../../device/core/facility'
import { ignore, joining } from '../../../device/core/settling'
import { FacebookModule, GoogleSignInModule } from '../../../device/outside/signIn'
import { BranchModule, IntercomModule } from '../../../device/reports/tracking'
import { requestDeviceToken } from '../../data/appLevel/deviceAction'
import { OptionsRecord } from '../../data/appLevel/optionsRecord'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import * as server from '../../data/functions/accountFunctions'
import { unlistMyProduct } from '../../data/functions/listingFunctions'
import { backendClient } from '../../data/road/backendClient'
import { leaveAllScreens } from '../../navigation/navigationAction'
import { type AsyncThunk, action, asyncAction, type Dispatch } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { alertAction } from '../../store/alerts/alertAction'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import { ACTION_SESSION_LOST, ACTION_USER_WILL_LOGOUT } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { crashReporter } from '../../store/tracking/crashReporter'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { meTolvaneUser } from '../me/meTolvaneUser'
import { updateWithAttributes } from '../me/ownRecords'
import { initUser, offerToTryAgain } from './session'
import { findUnfinished, type Unfinished, unfinished } from './unfinished'

/** Announces the end of a session. Returns the work that listeners want done before it. */
function worksBefore(event: typeof ACTION_SESSION_LOST | typeof ACTION_USER_WILL_LOGOUT) {
  const works: Promise<unknown>[] = []
  eventBus.emit(event, (work) => works.push(work))
  return works
}

/** In this order: the last two write into the emptied storage. */
const WIPE_STEPS: Record<string, (dispatch: Dispatch, kept: Unfinished[]) => unknown> = {
  session: (_, kept) => backendClient.clearSession({ keepsFiles: kept.length > 0 }),
  // In a browser the chosen contacts are gone with the session, and with them the permission.
  contacts: (dispatch) => dispatch(permissionAction.checkContactPermission()),
  profile: () => meTolvaneUser.forget(),
  // `deleteAllObjects` reports its own failure.
  records: () => LocalDatabase.deleteAllObjects().catch(ignore),
  storage: () => storage.clearStorage(),
  filters: () => storage.setFilterDefaultValues(),
  unfinished: (_, kept) => kept.length > 0 && unfinished.set(kept),
}

/**
 * When another tab has begun a newer session, nothing is wiped and this tab joins that session. Never fails: a step
 * that does is reported, and the others still run.
 */
async function wipeDevice(dispatch: Dispatch, kept: Unfinished[]): Promise<void> {
  if (await backendClient.isReplaced()) {
    meTolvaneUser.forget()
    return backendClient.configure()
  }
  const signOuts = [
    BranchModule.logout,
    FacebookModule.logout,
    IntercomModule.logout,
    GoogleSignInModule.signOut,
  ]
  for (const signOut of signOuts) inBackground(signOut)
  for (const [name, step] of Object.entries(WIPE_STEPS)) {
    try {
      await step(dispatch, kept)
    } catch (error) {
      crashReporter.captureExceptionWithLineTag(error, `privUserAction#wipeDevice#${name}`)
    }
  }
}

/** Ends the session on the back end, then on the device. When the first fails, the device keeps everything. */
export const clearUserRecord = (): AsyncThunk => async (dispatch) => {
  await dispatch(server.logout())
  // What is kept belongs to other people: this person got theirs back at the login.
  await wipeDevice(dispatch, await unfinished.get())
}

const recovery = deviceState(() => ({ isRunning: false }))

/**
 * For a session whose token is missing or refused: tells the person, wipes the device when they have read it, then
 * calls `restart`. A person who has logged in again in another tab need not be told. While one call is under way, any
 * other does nothing.
 */
export const onUserCacheCorrupted =
  (restart: () => unknown): AsyncThunk =>
  async (dispatch, getState) => {
    const current = recovery()
    if (current.isRunning) return
    current.isRunning = true
    const writerId = isLoggedIn(getState()) && getMyTypelessId(getState())
    dispatch(action(ActionTypes.RESET_PRIV_USER))
    crashReporter.sendLog('User cache corrupted', { level: 'error' })
    const callback = async () => {
      await Promise.allSettled(worksBefore(ACTION_SESSION_LOST))
      const kept = await (writerId ? findUnfinished(writerId) : unfinished.get()).catch(() => [])
      // Dispatched as a logout, so that every slice drops what it holds of the person.
      await dispatch(asyncAction(ActionTypes.LOGOUT, wipeDevice(dispatch, kept)))
      current.isRunning = false
      restart()
    }
    if (await backendClient.isReplaced()) return callback()
    dispatch(alertAction.ok({ mfKeyContent: 'app.alert.content.cache_corrupted', callback }))
  }

const leaveAccount: AsyncThunk = async (dispatch) => {
  // These need the token, so they cannot wait until the logout is certain.
  await Promise.allSettled([backendClient.unregisterDevice(), ...worksBefore(ACTION_USER_WILL_LOGOUT)])
  try {
    await dispatch(clearUserRecord())
  } catch (failure) {
    inBackground(() => dispatch(requestDeviceToken()))
    throw failure
  }
}

/**
 * Starts the session after a logout: an anonymous one, unless another tab has logged in. The app is of no use without a
 * session, so the person can try again after every failure.
 */
const goOn: AsyncThunk = async (dispatch) => {
  await OptionsRecord.init().catch(ignore)
  try {
    await dispatch(initUser(!backendClient.accessToken))
  } catch (failure) {
    dispatch(offerToTryAgain(failure, () => dispatch(goOn)))
  }
}

const changeToAnonymous: AsyncThunk = async (dispatch, getState) => {
  if (!isLoggedIn(getState())) throw new Error('Cannot logout a non logged in user')
  dispatch(tagEvent(TRACKING_EVENTS.EVENT_LOGOUT))
  await dispatch(asyncAction(ActionTypes.LOGOUT, dispatch(leaveAccount)))
  await dispatch(goOn)
  dispatch(leaveAllScreens())
}

const joinLogout = deviceState(joining)

/** A second request joins the running one, or it would wipe the session that follows. */
export const logout = (): AsyncThunk => (dispatch) => joinLogout()(() => dispatch(changeToAnonymous))

const thenLogout =
  (first: AsyncThunk<unknown>): AsyncThunk =>
  async (dispatch) => {
    await dispatch(first)
    await dispatch(logout())
  }

export const unlistMyProductAndLogout = () => thenLogout(unlistMyProduct())

export const updateEmailAndLogout = (email: string) => thenLogout(updateWithAttributes({ email }))

export const deactivate = (): AsyncThunk => async (dispatch) => {
  dispatch(action(ActionTypes.DEACTIVATE_PENDING))
  try {
    await dispatch(thenLogout(server.deactivate()))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_DEACTIVATE_ACCOUNT))
    dispatch(action(ActionTypes.DEACTIVATE_FULFILLED))
  } catch (failure) {
    dispatch(action(ActionTypes.DEACTIVATE_REJECTED))
    throw failure
  }
}

const tagged =
  (request: AsyncThunk<unknown>): AsyncThunk =>
  async (dispatch) => {
    await dispatch(request)
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_CLOSE_ACCOUNT))
  }

const whileClosing =
  (work: AsyncThunk): AsyncThunk =>
  async (dispatch) => {
    await dispatch(asyncAction(ActionTypes.CLOSE_ACCOUNT, dispatch(work)))
  }

/** Has the confirmation link sent; the session goes on. */
export const closeAccount = () => whileClosing(tagged(server.closeAccount()))

/** Closes at once an account that no link can reach. */
export const confirmCloseAccount = () => whileClosing(thenLogout(tagged(server.confirmCloseAccount())))
