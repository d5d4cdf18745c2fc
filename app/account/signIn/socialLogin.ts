import type { SocialProvider } from '../../../contract/people/account'
import { validateFullName } from '../../../contract/people/nameRules'
import { ignore } from '../../../device/core/settling'
import { AppleSignIn, FacebookModule, GoogleSignInModule } from '../../../device/outside/signIn'
import { deviceInfo } from '../../../device/phone/platform'
import { loginWithSocial } from '../../data/functions/accountFunctions'
import { errorMessageOf } from '../../data/road/requestFailure'
import { presentModal } from '../../navigation/navigationAction'
import { type AsyncThunk, asyncAction } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { alertAction } from '../../store/alerts/alertAction'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN } from '../../store/eventNames'
import { tagEvent, tagScreen } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS, TRACKING_SCREENS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { getSimCountry } from '../phone/simCountry'
import { _afterLoginWithResponse, type LoginResult } from '../session/afterLogin'
import { tagLoggedIn } from './login'
import {
  adoptProviderProfile,
  afterFullySignup,
  getFacebookProfile,
  type ProviderProfile,
} from './signUpProfile'

interface ProviderTokens {
  accessToken?: string
  identityToken?: string
  authorizationCode?: string
}

interface Provider {
  actionType: (typeof ActionTypes)[`LOGIN_WITH_${Uppercase<SocialProvider>}`]
  loginEvent: string
  /** Rejects when the person or the provider refuses. */
  signIn(): Promise<{ tokens: ProviderTokens; profile: ProviderProfile }>
}

const PROVIDERS: Record<SocialProvider, Provider> = {
  facebook: {
    actionType: ActionTypes.LOGIN_WITH_FACEBOOK,
    loginEvent: TRACKING_EVENTS.EVENT_FACEBOOK_LOGIN,
    async signIn() {
      const { access_token } = await FacebookModule.requestPublicProfilePermission()
      return { tokens: { accessToken: access_token }, profile: await getFacebookProfile() }
    },
  },
  google: {
    actionType: ActionTypes.LOGIN_WITH_GOOGLE,
    loginEvent: TRACKING_EVENTS.EVENT_GOOGLE_LOGIN,
    async signIn() {
      const { idToken, name, photo, email } = await GoogleSignInModule.signIn()
      if (!idToken) throw new Error('google sign in failed')
      const picture = { url: photo, fileName: 'googleProfilePic.jpg' }
      return { tokens: { accessToken: idToken }, profile: { fullName: name, email, picture } }
    },
  },
  apple: {
    actionType: ActionTypes.LOGIN_WITH_APPLE,
    loginEvent: TRACKING_EVENTS.EVENT_APPLE_LOGIN,
    async signIn() {
      const { user, identityToken, authorizationCode, fullName, email } = await AppleSignIn.signIn()
      // An emulator cannot be asked for the state of a credential.
      const isAuthorized =
        user && (deviceInfo.isEmulator || (await AppleSignIn.getCredentialState(user)) === 'authorized')
      if (!isAuthorized) throw new Error('apple sign in failed')
      const name = `${fullName.givenName} ${fullName.familyName}`.trim() || fullName.nickname
      return { tokens: { identityToken, authorizationCode }, profile: { fullName: name, email } }
    },
  },
}

export const loginWithSocialToken =
  (request: ProviderTokens & { type: SocialProvider; email?: string }): AsyncThunk<LoginResult> =>
  async (dispatch) => {
    const { countryCode } = await getSimCountry()
    const loggingIn = dispatch(loginWithSocial({ ...request, countryCode })).then((reply) =>
      dispatch(_afterLoginWithResponse(reply)),
    )
    return await dispatch(asyncAction(ActionTypes.LOGIN_WITH_SOCIAL, loggingIn))
  }

const signUpThrough =
  (type: SocialProvider, profile: ProviderProfile): AsyncThunk =>
  async (dispatch) => {
    // The account exists by now, so a failure to fill in its profile must not cancel the login.
    const me = (await dispatch(adoptProviderProfile(profile)).catch(ignore))?.tolvaneUser
    if (type !== 'apple' && me && validateFullName(me.display_full_name)) {
      dispatch(afterFullySignup(me, type))
      eventBus.emit(ACTION_USER_LOGIN)
      return
    }
    // Apple gives no picture, the others perhaps no usable name. The page asks, and reports the login.
    dispatch(tagScreen(TRACKING_SCREENS.SCREEN_PROFILE_NAME_FILLING))
    if (type === 'apple') dispatch(tagEvent(TRACKING_EVENTS.EVENT_APPLE_SIGNUP))
    dispatch(
      presentModal(PAGE_NAMES.CREATE_PROFILE_PAGE, { signUpChannel: type, fullName: profile.fullName ?? '' }),
    )
  }

const enterThrough =
  (type: SocialProvider): AsyncThunk =>
  async (dispatch) => {
    const { tokens, profile } = await PROVIDERS[type].signIn()
    const email = profile.email || undefined
    const login = await dispatch(loginWithSocialToken({ type, ...tokens, email })).catch((failure) => {
      if (errorMessageOf(failure) !== 'user duplicated') throw failure
      return undefined
    })
    if (!login) {
      dispatch(presentModal(PAGE_NAMES.EMAIL_LOGIN_PAGE, { takenEmail: email }))
      return dispatch(alertAction.ok({ mfKeyTitle: 'page.email_login.dialog.sign_up_user_duplicated' }))
    }
    const { isNewUser } = login
    if (isNewUser) return dispatch(signUpThrough(type, profile))
    dispatch(tagEvent(PROVIDERS[type].loginEvent))
    dispatch(tagLoggedIn(type))
    eventBus.emit(ACTION_USER_LOGIN)
  }

const loginWith = (type: SocialProvider) => (): AsyncThunk => async (dispatch) => {
  await dispatch(asyncAction(PROVIDERS[type].actionType, dispatch(enterThrough(type))))
}

export const loginWithFacebook = loginWith('facebook')
export const loginWithGoogle = loginWith('google')
export const loginWithApple = loginWith('apple')
