import type { LoginChannel } from '../../../contract/people/peopleRecords'
import type { RecordOf } from '../../../contract/records'
import type { Asset } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { FacebookModule } from '../../../device/outside/signIn'
import { TolvaneApplication } from '../../../device/phone/application'
import { BranchModule, IntercomModule } from '../../../device/reports/tracking'
import { requestDeviceToken } from '../../data/appLevel/deviceAction'
import { translate } from '../../i18n/translate'
import type { AsyncThunk, Thunk } from '../../store/action'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { reinitEventTracking, tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { type LocalPicture, uploadProfilePic } from '../me/ownPictures'
import { type MyRecords, type UserAttributes, updateWithAttributes } from '../me/ownRecords'
import { nameMeInCrashReports } from '../session/afterLogin'

export interface SignUpDetails extends Pick<UserAttributes, 'fullName' | 'email' | 'facebookEmail'> {
  profilePic?: LocalPicture | null
  /** `profilePic` is new and has to be uploaded. */
  profilePicSelected?: boolean
  existingProfilePicAsset?: Pick<Asset, 'name'> | null
}

/** The attributes of a new account: what the person gave, and what brought them here. */
export const createSignUpUserPayload =
  (details: SignUpDetails = {}): AsyncThunk<UserAttributes> =>
  async (dispatch, getState) => {
    const { fullName, email, facebookEmail, profilePic, profilePicSelected } = details
    const { privUser, options } = getState()
    const [attribution, picture, intercomId] = await Promise.all([
      storage.getBranchChannelCampaignAndTags(),
      profilePicSelected && profilePic
        ? dispatch(uploadProfilePic(profilePic))
        : details.existingProfilePicAsset,
      options.abTestSignupStep === 'a' ? IntercomModule.getIntercomId().catch(ignore) : undefined,
    ])
    return {
      introduction: translate('page.create_profile.label.default_introduction'),
      campaign: attribution.campaign || privUser.facebookCampaign,
      channel: attribution.channel || privUser.facebookChannel,
      campaignTags: attribution.campaignTags,
      intercomId: intercomId ?? '',
      profilePicAssetName: picture?.name,
      fullName,
      facebookEmail,
      email,
    }
  }

/** What a sign-in provider knows of the person. */
export interface ProviderProfile extends Pick<SignUpDetails, 'fullName' | 'email' | 'facebookEmail'> {
  picture?: { url?: string; fileName: string }
}

export async function getFacebookProfile(): Promise<ProviderProfile> {
  const { name, email, profile_pic_url } = await FacebookModule.getProfile()
  const picture = { url: profile_pic_url, fileName: 'facebookProfilePic.jpg' }
  return { fullName: name, email, facebookEmail: email, picture }
}

/** What Facebook knows of the person, with the picture on the device. They sign in there first if need be. */
export async function importFromFacebook() {
  if (!(await FacebookModule.checkPublicProfilePermission()))
    await FacebookModule.requestPublicProfilePermission()
  const { fullName, facebookEmail, picture } = await getFacebookProfile()
  const profilePic = picture?.url
    ? await TolvaneApplication.downloadImage(picture.url, picture.fileName)
    : undefined
  return { fullName, facebookEmail, profilePic }
}

const copyPicture =
  ({ url = '', fileName }: NonNullable<ProviderProfile['picture']>): AsyncThunk<Asset | undefined> =>
  async (dispatch) => {
    const downloaded = await TolvaneApplication.downloadImage(url, fileName)
    return downloaded && dispatch(uploadProfilePic(downloaded, { suppressErrorAlert: true }))
  }

/** Fills my profile from the provider's. A picture that cannot be had is left out. */
export const adoptProviderProfile =
  ({ picture, ...details }: ProviderProfile): AsyncThunk<MyRecords> =>
  async (dispatch) => {
    const existingProfilePicAsset = picture && (await dispatch(copyPicture(picture)).catch(ignore))
    const attributes = await dispatch(createSignUpUserPayload({ ...details, existingProfilePicAsset }))
    return dispatch(updateWithAttributes(attributes))
  }

export const tagSignUp = (event: string, { campaign, campaignTags, channel }: RecordOf<'tolvane_user'>) =>
  tagEvent(event, { campaign, campaignTags, channel })

export type SignUpChannel = Exclude<LoginChannel, 'email'>

/** Apple's event is tagged earlier, before the create-profile page opens. */
const SIGN_UP_EVENTS: Partial<Record<SignUpChannel, string>> = {
  mobile: TRACKING_EVENTS.EVENT_ENTERED_PROFILE_NAME,
  facebook: TRACKING_EVENTS.EVENT_FACEBOOK_SIGNUP,
  google: TRACKING_EVENTS.EVENT_GOOGLE_SIGNUP,
}

export const afterFullySignup =
  (me: RecordOf<'tolvane_user'>, signUpChannel: SignUpChannel): Thunk =>
  (dispatch) => {
    inBackground(() => dispatch(reinitEventTracking()))
    const event = SIGN_UP_EVENTS[signUpChannel]
    if (event) dispatch(tagSignUp(event, me))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_FINISHED_SIGN_UP, { channel: me.channel || signUpChannel }))
    nameMeInCrashReports()
    inBackground(() => dispatch(requestDeviceToken()))
    BranchModule.userCompletedAction('fully_login', {})
  }
