import type { ArgumentsOf } from '../../../contract/functions'
import type { AnonymousSwitches } from '../../../contract/people/account'
import { ANONYMOUS_SWITCHES, type ShopTheme } from '../../../contract/people/peopleRecords'
import type { TypedId } from '../../../contract/values'
import { platform } from '../../../device/phone/platform'
import type { AsyncThunk } from '../../store/action'
import { skygearMakeRequestAction } from '../road/backendActions'
import { backendClient, beginCall } from '../road/backendClient'
import { noticeEndOfSession, runRequestWithRetryAndAlert } from '../road/requestRoad'
import { callFunction, passing, quietly, renaming } from './functionWrappers'

const sendingCode =
  (name: 'tolvane:signup_v3' | 'tolvane:resendSMS_v3') => (username: string, countryCode: string) =>
    callFunction(name, { username, countryCode, platform: platform.OS })

export const signUp = sendingCode('tolvane:signup_v3')
export const resendSMS = sendingCode('tolvane:resendSMS_v3')
/** A code works once. Sent again under the same `callId`, it gets the answer that was lost. */
export const login = (callId: string, ...args: ArgumentsOf<'tolvane:login_v2'>) =>
  runRequestWithRetryAndAlert((call) =>
    backendClient.lambda('tolvane:login_v2', args, { ...call, id: callId }),
  )
export const signUpWithEmail = renaming('tolvane:signup_with_email')
export const logInWithEmail = passing('tolvane:login_with_email')
export const loginWithSocial = renaming('tolvane:login_with_social')

export const aUserSignup = (oldUserId?: string | null) =>
  quietly('tolvane:a_user_signup')({ old_skygear_user_id: oldUserId ?? undefined })

/** Ends the token on the back end; the device's session is the caller's to clear. */
export const logout = () => skygearMakeRequestAction('auth:logout', {})

export const forgotPassword = (email: string) => callFunction('tolvane:forgot_password', { email })

/** Goes around the request road: one attempt, no alert. */
export const changePassword =
  (currentPassword: string, newPassword: string): AsyncThunk =>
  () => {
    const call = beginCall()
    return backendClient.changePassword(currentPassword, newPassword).catch((failure) => {
      noticeEndOfSession(failure, call)
      throw failure
    })
  }

export const resendVerificationEmail = passing('tolvane:resend_verification_email')
export const checkIfEmailIsUsed = passing('tolvane:checkIfEmailIsUsed')
export const queryMyself = quietly('tolvane:get_myself')
export const updateUser = quietly('tolvane:update_user')

/** Sends the four switches and nothing else of what it is given. */
export const updateAUserWithAttributes = (attributes: AnonymousSwitches) =>
  callFunction(
    'tolvane:update_a_user',
    Object.fromEntries(ANONYMOUS_SWITCHES.map((name) => [name, attributes[name]])),
  )

export const updateTheme = (theme: ShopTheme) => callFunction('tolvane:updateTheme', { theme })

export const deactivate = passing('tolvane:deactivate_account')
export const closeAccount = passing('tolvane:close_account')
export const confirmCloseAccount = passing('tolvane:confirm_close_account')

export const blockUser = (userTypedId: TypedId<'tolvane_user'>) =>
  callFunction('tolvane:block_user', { tolvane_user_typed_id: userTypedId })

export const unblockUser = (userTypedId: TypedId<'tolvane_user'>) =>
  callFunction('tolvane:unblock_user', { tolvane_user_typed_id: userTypedId })
