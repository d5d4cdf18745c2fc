import type { ArgumentsOf } from '../../../contract/functions'
import type { LoginChannel } from '../../../contract/people/peopleRecords'
import { TolvaneApplication } from '../../../device/phone/application'
import { platform } from '../../../device/phone/platform'
import * as server from '../../data/functions/accountFunctions'
import type { AsyncThunk } from '../../store/action'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN } from '../../store/eventNames'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { type LocalPicture, uploadProfilePic } from '../me/ownPictures'
import { _afterLoginWithResponse, type LoginResult } from '../session/afterLogin'
import { tagSignUp } from './signUpProfile'

export const tagLoggedIn = (channel: LoginChannel) =>
  tagEvent(TRACKING_EVENTS.EVENT_SUCCESFULLY_LOGGED_IN, { channel })

const listeningForCode =
  (sendCode: typeof server.signUp): typeof server.signUp =>
  (username, countryCode) =>
  (dispatch) => {
    if (platform.OS === 'android') TolvaneApplication.startSmsRestriever()
    return dispatch(sendCode(username, countryCode))
  }

/** Has a code sent by SMS, for a new number and a known one alike. */
export const signUp = listeningForCode(server.signUp)
export const resendSMS = listeningForCode(server.resendSMS)

/** `password` is the code. The page reports the login when it closes, since a new account needs a profile first. */
export const login =
  (callId: string, credentials: ArgumentsOf<'tolvane:login_v2'>[0]): AsyncThunk<LoginResult> =>
  async (dispatch) => {
    const reply = await dispatch(server.login(callId, credentials))
    dispatch(tagLoggedIn('mobile'))
    return dispatch(_afterLoginWithResponse(reply))
  }

interface EmailCredentials {
  email: string
  password: string
}

export const logInWithEmail =
  ({ email, password }: EmailCredentials): AsyncThunk =>
  async (dispatch) => {
    await dispatch(_afterLoginWithResponse(await dispatch(server.logInWithEmail({ email, password }))))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_EMAIL_LOGIN))
    dispatch(tagLoggedIn('email'))
    eventBus.emit(ACTION_USER_LOGIN)
  }

export const signUpWithEmail =
  (form: EmailCredentials & { fullName: string; profilePic: LocalPicture }): AsyncThunk =>
  async (dispatch) => {
    const { email, password, fullName } = form
    const picture = await dispatch(uploadProfilePic(form.profilePic))
    const reply = await dispatch(
      server.signUpWithEmail({ email, password, fullName, profilePicAssetName: picture.name }),
    )
    const { tolvaneUser } = await dispatch(_afterLoginWithResponse(reply))
    dispatch(tagSignUp(TRACKING_EVENTS.EVENT_EMAIL_SIGNUP, tolvaneUser))
    eventBus.emit(ACTION_USER_LOGIN)
  }
