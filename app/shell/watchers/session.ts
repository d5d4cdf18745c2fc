import { SkygearModule } from '../../../device/reports/tracking'
import { requireAuth } from '../../account/gates/authGate'
import { isChangingAccount } from '../../account/me/privUser'
import { userAction } from '../../account/me/userAction'
import { onUserCacheCorrupted } from '../../account/session/logout'
import { offerToTryAgain } from '../../account/session/session'
import { unfinished } from '../../account/session/unfinished'
import { backendClient } from '../../data/road/backendClient'
import { leaveAllScreens } from '../../navigation/navigationAction'
import { returnToKeptListing } from '../../sell/item/keptListing'
import type { AsyncThunk, Thunk } from '../../store/action'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import {
  ACTION_DANGLING_A_USER,
  ACTION_USER_ACCESSTOKEN_NOT_ACCEPTED,
  ACTION_USER_LOGIN,
} from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { crashReporter } from '../../store/tracking/crashReporter'
import { reachBackEnd } from '../start/reachBackEnd'
import { startLoginServices } from '../start/sessionServices'
import { observe, stopAll, type Watcher } from './watcher'

/**
 * Starts anew after the session was lost. Somebody who was writing is asked to log in, and goes on with their listing.
 */
const startOver: AsyncThunk = async (dispatch, getState) => {
  dispatch(leaveAllScreens())
  await dispatch(reachBackEnd())
  if (isLoggedIn(getState()) || (await unfinished.get()).length > 0)
    dispatch(requireAuth({ via: 'unfinished' }, () => dispatch(returnToKeptListing())))
}

const onTokenRefused: Thunk = (dispatch, getState) => {
  // A logout ends the token itself, so calls that are still under way are refused.
  if (isChangingAccount(getState().privUser)) return
  const tag = 'TolvaneAppAll#onUserAccessTokenNotAccepted'
  crashReporter.captureExceptionWithLineTag(new Error(tag), tag)
  inBackground(() => dispatch(onUserCacheCorrupted(() => dispatch(startOver))))
}

const replaceAnonymousUser: AsyncThunk = async (dispatch) => {
  try {
    await dispatch(userAction.init(true))
  } catch (failure) {
    dispatch(offerToTryAgain(failure, () => dispatch(replaceAnonymousUser)))
  }
}

const getAccountTypedId = (state: RootState) => (isLoggedIn(state) ? getMyTypedId(state) : null)

/** Follows up a login, and starts a new session when the back end has ended the present one. */
export const watchSession: Watcher = (store) =>
  stopAll(
    eventBus.addListener(ACTION_USER_LOGIN, () => store.dispatch(startLoginServices())),
    eventBus.addListener(ACTION_USER_ACCESSTOKEN_NOT_ACCEPTED, () => store.dispatch(onTokenRefused)),
    eventBus.addListener(ACTION_DANGLING_A_USER, () => store.dispatch(replaceAnonymousUser)),
    observe(store, getAccountTypedId, (id) =>
      SkygearModule.updateSkygearUser(id, backendClient.currentUserId),
    ),
  )
