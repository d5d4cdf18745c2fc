import { z } from 'zod'
import { OPERATING_SYSTEMS } from '../../contract/app'
import { type AccountFunctions, SOCIAL_PROVIDERS } from '../../contract/people/account'
import { validateFullName } from '../../contract/people/nameRules'
import { sendLink } from '../accounts/accountLinks'
import {
  emailAddress,
  freeAddress,
  holderOfAddress,
  ownerOfAddress,
  setAddress,
  typedAddress,
} from '../accounts/emailAddresses'
import { noteLogin } from '../accounts/knownNetworks'
import { logIn } from '../accounts/logIn'
import { demandPassword, hashOutside, newPassword, setPassword, typedPassword } from '../accounts/passwords'
import { redeemCode, sendCode } from '../accounts/phoneCodes'
import { displayNamesOf, fullName, pictureNamed, reservedName } from '../accounts/profile'
import { logInWithProvider } from '../accounts/socialLogin'
import { takeBackByNumber } from '../accounts/takingBack'
import { createPerson } from '../people/people'
import { namedRefusal, tellThePerson } from '../refusals'
import { optional, text } from './checks'
import type { Family } from './family'

/** The ways into an account, which all work without a token. */
export type LoginFunctions = Pick<
  AccountFunctions,
  | 'tolvane:signup_v3'
  | 'tolvane:resendSMS_v3'
  | 'tolvane:login_v2'
  | 'tolvane:signup_with_email'
  | 'tolvane:login_with_email'
  | 'tolvane:login_with_social'
  | 'tolvane:forgot_password'
>

const phoneNumber = z.string().regex(/^[1-9]\d{5,19}$/, 'Expected a calling code and a number, digits only')
const providerToken = optional(text(10_000))
const callingCode = text(10)

const sendPhoneCode: Family<LoginFunctions>['tolvane:signup_v3'] = {
  access: 'open',
  args: [z.object({ username: phoneNumber, countryCode: callingCode, platform: z.enum(OPERATING_SYSTEMS) })],
  async run(call, { username }) {
    const account = await call.records.findOne('priv_user', { username })
    if (account?.active_state === 'suspended') return { message: 'suspended' }
    await sendCode(call, username)
    return { message: 'OK' }
  },
}

export const loginFunctions: Family<LoginFunctions> = {
  'tolvane:signup_v3': sendPhoneCode,
  'tolvane:resendSMS_v3': sendPhoneCode,

  'tolvane:login_v2': {
    access: 'open',
    args: [z.object({ country_code: callingCode, username: phoneNumber, password: text(20) })],
    async run(call, { country_code, username, password }) {
      await redeemCode(call, username, password)
      const account = await call.records.findOne('priv_user', { username })
      if (account) {
        await takeBackByNumber(call, account)
        return logIn(call, account._id)
      }
      const { priv_user } = await createPerson(call, {
        anonymous: false,
        profile: { mobile_verified: true, countryCode: country_code },
        account: { username, login_channels: ['mobile'] },
      })
      return logIn(call, priv_user._id, { isNew: true })
    },
  },

  'tolvane:signup_with_email': {
    access: 'open',
    args: [
      z.object({
        email: emailAddress,
        full_name: fullName.min(1),
        password: newPassword,
        profile_pic_asset_name: optional(text(500)),
      }),
    ],
    async run(call, { email, full_name, password, profile_pic_asset_name }) {
      if (!validateFullName(full_name)) throw reservedName()
      if (await freeAddress(call, email)) throw namedRefusal('user duplicated')
      const profilePic = await pictureNamed(call, profile_pic_asset_name)
      const hash = await hashOutside(call, password)
      const { priv_user } = await createPerson(call, {
        anonymous: false,
        profile: { ...displayNamesOf(full_name), profilePic },
        account: { fullName: full_name },
      })
      await setAddress(call, priv_user._id, email)
      await setPassword(call, priv_user._id, hash)
      await noteLogin(call, priv_user._id, call.network)
      return logIn(call, priv_user._id, { isNew: true })
    },
  },

  'tolvane:login_with_email': {
    access: 'open',
    args: [z.object({ email: typedAddress, password: typedPassword })],
    async run(call, { email, password }) {
      const personId = await holderOfAddress(call, email)
      if (!personId) throw namedRefusal('user not exists')
      await demandPassword(call, personId, password)
      return logIn(call, personId)
    },
  },

  'tolvane:login_with_social': {
    access: 'open',
    args: [
      z.object({
        type: z.enum(SOCIAL_PROVIDERS),
        access_token: providerToken,
        identity_token: providerToken,
        authorization_code: providerToken,
        country_code: optional(callingCode),
        email: optional(text(400)),
      }),
    ],
    run: (call, { type, access_token, identity_token, ...person }) =>
      logInWithProvider(call, type, identity_token ?? access_token ?? '', person),
  },

  'tolvane:forgot_password': {
    access: 'open',
    args: [z.object({ email: typedAddress })],
    async run(call, { email }) {
      const owner = await ownerOfAddress(call, email)
      if (!owner && (await holderOfAddress(call, email)))
        throw tellThePerson(
          'This address has not been confirmed. Please log in with the one that you had before, or by phone, Google or Facebook. If you are new here, sign up.',
        )
      if (!owner) throw namedRefusal('user not exists')
      await sendLink(call, 'reset-password', owner)
    },
  },
}
