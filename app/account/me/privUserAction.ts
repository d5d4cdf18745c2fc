import {
  changePassword,
  forgotPassword,
  resendVerificationEmail,
} from '../../data/functions/accountFunctions'
import { showLogin, showNameDialog } from '../gates/authGate'
import { blockUserIfNotEmailVerified } from '../gates/emailGate'
import * as leaving from '../session/logout'
import { onAppStateChange, queryMyself, syncCurrentAppTrackingSettings } from '../session/session'
import { logInWithEmail, login, resendSMS, signUp, signUpWithEmail } from '../signIn/login'
import { afterFullySignup, createSignUpUserPayload } from '../signIn/signUpProfile'
import { loginWithApple, loginWithFacebook, loginWithGoogle } from '../signIn/socialLogin'
import * as blocking from './blocking'
import { handleUpdateUserOrUpsertUserResponse, updateLanguage, updateWithAttributes } from './ownRecords'
import { updateTheme } from './shopTheme'
import { incrementProductSoldCount, incrementRatingDialogDisplayedCount } from './userCounters'
import { helpGrowTolvane } from './volunteering'

export const privUserAction = {
  showLogin,
  showNameDialog,
  blockUserIfNotEmailVerified,
  resendVerificationEmail,

  signUp,
  resendSMS,
  login,
  signUpWithEmail,
  logInWithEmail,
  loginWithFacebook,
  loginWithGoogle,
  loginWithApple,
  createSignUpUserPayload,
  afterFullySignup,
  changePassword,
  forgotPassword,

  queryMyself,
  onAppStateChange,
  syncCurrentAppTrackingSettings,
  handleUpdateUserOrUpsertUserResponse,
  updateWithAttributes,
  updateLanguage,
  updateTheme,
  incrementProductSoldCount,
  incrementRatingDialogDisplayedCount,
  helpGrowTolvane,

  ...blocking,
  ...leaving,
}
