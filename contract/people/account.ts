import type { OperatingSystem } from '../app'
import type { RecordOf } from '../records'
import type { LatLng, NoReply, TypedId } from '../values'
import type {
  ANONYMOUS_SWITCHES,
  DmControl,
  NotificationSwitch,
  PrivacySwitch,
  ShopTheme,
} from './peopleRecords'

export const PASSWORD_MIN_LENGTH = 8
/** How many digits the code in an SMS has. */
export const CODE_LENGTH = 4
export const BLOCK_USER_LIMIT = 10

export type AuthResponse = { access_token: string; user_id: string }

export type OwnRecords = { tolvane_user: RecordOf<'tolvane_user'>; priv_user: RecordOf<'priv_user'> }

/** The reply of every function that opens a session. */
export type LoginReply = OwnRecords & {
  /** Absent only while a reactivation waits for its confirmation. */
  auth_response?: AuthResponse
  is_new_user: boolean
  requested_reactivation: boolean
  reactivate_successful: boolean
  reactivate_confirmation_sent: boolean
  reactivate_confirmation_sending_channel?: 'email' | 'sms' | null
}

export const SOCIAL_PROVIDERS = ['facebook', 'google', 'apple'] as const
export type SocialProvider = (typeof SOCIAL_PROVIDERS)[number]

export type AnonymousSwitches = Partial<Record<(typeof ANONYMOUS_SWITCHES)[number], boolean>>

/** Only the keys sent are changed; the empty text is a value. */
export type UserChanges = Partial<Record<NotificationSwitch | PrivacySwitch, boolean>> & {
  full_name?: string
  introduction?: string
  shop_name?: string
  website_url?: string
  email?: string
  facebook_email?: string
  intercom_id?: string
  campaign?: string
  campaign_tags?: string
  channel?: string
  paypal_client_meta_id?: string
  lastPushRatingTimestamp?: number
  rating_dialog_displayed_count?: number
  app_tracking_allowed?: string
  language_code?: string
  profile_pic_asset_name?: string
  profile_cover_pic_asset_name?: string
  dm_control?: DmControl | [DmControl]
  geo?: LatLng
}

/** `username` is the calling code and the number, digits only, without leading zeros. */
type SendCode = (request: { username: string; countryCode: string; platform: OperatingSystem }) => {
  message: 'OK' | 'suspended'
}

export interface AccountFunctions {
  /** Sends a code by SMS, for sign-up and login alike. */
  'tolvane:signup_v3': SendCode
  'tolvane:resendSMS_v3': SendCode
  /** `password` is the code. An unknown number gets a new account without a name. */
  'tolvane:login_v2': (request: { country_code: string; username: string; password: string }) => LoginReply
  'tolvane:signup_with_email': (request: {
    email: string
    full_name: string
    password: string
    profile_pic_asset_name?: string
  }) => LoginReply
  'tolvane:login_with_email': (request: { email: string; password: string }) => LoginReply
  /**
   * Google's identity token comes as `access_token`. If an `email` without proof belongs to another account, the person
   * has to log in there: the refusal is "user duplicated".
   */
  'tolvane:login_with_social': (request: {
    type: SocialProvider
    access_token?: string
    identity_token?: string
    authorization_code?: string
    country_code?: string
    email?: string
  }) => LoginReply
  'tolvane:forgot_password': (request: { email: string }) => NoReply
  'tolvane:resend_verification_email': () => NoReply
  /** False for a blank text and for the caller's own address. */
  'tolvane:checkIfEmailIsUsed': (email: string) => { isUsed: boolean }
  'tolvane:get_myself': () => OwnRecords
  'tolvane:update_user': (changes: UserChanges) => OwnRecords
  'tolvane:update_a_user': (switches: AnonymousSwitches) => { a_user: RecordOf<'a_user'> }
  /** The old person is kept only if they are anonymous and the call comes with their own token. */
  'tolvane:a_user_signup': (request: { old_skygear_user_id?: string }) => LoginReply
  'tolvane:updateTheme': (request: { theme: ShopTheme }) => { tolvane_user: RecordOf<'tolvane_user'> }
  'tolvane:deactivate_account': () => NoReply
  /** Only sends the confirmation link. */
  'tolvane:close_account': () => NoReply
  /** Closes at once; for accounts that have neither an e-mail address nor a phone number. */
  'tolvane:confirm_close_account': () => NoReply
  'tolvane:block_user': (request: { tolvane_user_typed_id: TypedId<'tolvane_user'> }) => NoReply
  'tolvane:unblock_user': (request: { tolvane_user_typed_id: TypedId<'tolvane_user'> }) => NoReply
}
