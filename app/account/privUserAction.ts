import { changePassword, forgotPassword, resendVerificationEmail } from '../data/accountFunctions'
import { showLogin, showNameDialog } from './authGate'
import * as blocking from './blocking'
import { blockUserIfNotEmailVerified } from './emailGate'
import { logInWithEmail, login, resendSMS, signUp, signUpWithEmail } from './login'
import * as leaving from './logout'
import { handleUpdateUserOrUpsertUserResponse, updateLanguage, updateWithAttributes } from './ownRecords'
import { onAppStateChange, queryMyself, syncCurrentAppTrackingSettings } from './session'
import { updateTheme } from './shopTheme'
import { afterFullySignup, createSignUpUserPayload } from './signUpProfile'
import { loginWithApple, loginWithFacebook, loginWithGoogle } from './socialLogin'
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
