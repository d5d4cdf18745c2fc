import { parseAddress, returnOf } from '../core/address'
import { deviceEvents, deviceState, facility, recordCall } from '../core/facility'
import { uuid } from '../core/ids'
import { settings } from '../core/settings'
import { ignore } from '../core/settling'
import { afterTap } from '../overlays/dialogs'
import { platform } from '../phone/platform'
import { outside } from './system/outside'

type Provider = 'google' | 'facebook' | 'apple'

interface Person {
  token: string
  user?: string
  name?: string
  email?: string
  photo?: string
}

/** Nothing when the person cancels or the visit fails. */
async function signInAt(provider: Provider): Promise<Person | undefined> {
  const root = (settings().signInRoot || settings().universalLinkRootUrl).replace(/\/$/, '')
  const state = uuid()
  const address = await afterTap(() =>
    outside.visit({
      url: `${root}/signin/${provider}?state=${state}`,
      isSignIn: true,
      trusted: [root],
      // Without the state anybody could slip the app a token for an account of their own.
      endsAt: (end) => returnOf(end) === 'return_signin' && parseAddress(end).query.state === state,
    }),
  ).catch(ignore)
  const { token, user, name, email, photo } = parseAddress(address ?? '').query
  return token ? { token, user, name, email, photo } : undefined
}

async function requireSignInAt(provider: Provider) {
  const person = await signInAt(provider)
  if (!person) throw new Error('The sign-in was cancelled')
  return person
}

/** The account that the person has chosen. After a failure or a cancel it has no `idToken`. */
export interface GoogleAccount {
  idToken?: string
  name?: string
  photo?: string
  email?: string
}

const googleEvents = deviceEvents<{ googleSignInSuccess: [GoogleAccount] }>()

export const GoogleSignInModule = facility('GoogleSignInModule', {
  EVENT_GOOGLE_SIGN_IN_SUCCESS: 'googleSignInSuccess',
  addListener: googleEvents.addListener,
  /** Resolves with what the one event carries. */
  async signIn() {
    const person = await signInAt('google')
    const account: GoogleAccount = person
      ? { idToken: person.token, name: person.name, photo: person.photo, email: person.email }
      : {}
    googleEvents.emit('googleSignInSuccess', account)
    return account
  },
  signOut: async () => recordCall('GoogleSignInModule', 'signOut'),
})

const facebook = deviceState((): { person?: Person } => ({}))

export const FacebookModule = facility('FacebookModule', {
  ADS_DEEPLINK_HOST: 'facebookads',
  /** Rejects when the person cancels. */
  async requestPublicProfilePermission() {
    const person = await requireSignInAt('facebook')
    facebook().person = person
    return { access_token: person.token }
  },
  checkPublicProfilePermission: async () => facebook().person !== undefined,
  async getProfile() {
    const { person } = facebook()
    if (!person) throw new Error('Nobody is signed in with Facebook')
    return { name: person.name, profile_pic_url: person.photo, email: person.email }
  },
  logout() {
    facebook().person = undefined
  },

  /** No link is ever deferred. */
  getDeferredAppLink: async (): Promise<{ deferredAppLink: string | null }> => ({ deferredAppLink: null }),
  setUser: async (userId: string, info?: object) => recordCall('FacebookModule', 'setUser', { userId, info }),
  tagEvent: (name: string, parameters?: object) =>
    recordCall('FacebookModule', 'tagEvent', { name, parameters }),
  activateFacebookAppEvents: () => recordCall('FacebookModule', 'activateFacebookAppEvents'),
})

const apple = deviceState((): { user?: string } => ({}))

export const AppleSignIn = facility('AppleSignIn', {
  get isSupported() {
    return platform.OS === 'ios'
  },
  /** Rejects when the person cancels. */
  async signIn() {
    const { token, name = '', email, user = email ?? name } = await requireSignInAt('apple')
    const [givenName = '', ...familyNames] = name.split(' ')
    apple().user = user
    const fullName = { givenName, familyName: familyNames.join(' '), nickname: '' }
    return { user, authorizationCode: token, identityToken: token, fullName, email }
  },
  getCredentialState: async (user: string) => (user === apple().user ? 'authorized' : 'notFound'),
})
