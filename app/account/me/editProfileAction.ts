import { checkIfEmailIsUsed } from '../../data/functions/accountFunctions'
import { alertUnlessTold } from '../../data/road/telling'
import { generateDeepLinkCacheKey, invalidateDeepLink } from '../../data/shareLinks'
import { type AsyncThunk, action, asyncAction, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { toastAction } from '../../store/alerts/toastAction'
import { getMe } from '../../store/currentUser'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { queryMyself } from '../session/session'
import { completeWebsite, type EditProfileState } from './editProfile'
import { type LocalPicture, uploadProfileCoverPic, uploadProfilePic } from './ownPictures'
import { type UserAttributes, updateWithAttributes } from './ownRecords'

/** Fills the form at once from what is stored, and again when my fresh records have come. */
const editProfilePageDidMount = (): AsyncThunk => async (dispatch, getState) => {
  dispatch(action(ActionTypes.EDIT_PROFILE_PAGE_DID_MOUNT))
  const stored = { privUser: getState().privUser, tolvaneUser: getMe(getState()) }
  await dispatch(asyncAction(ActionTypes.EDIT_PROFILE_QUERY_MYSELF, dispatch(queryMyself()), stored))
}

const REFUSALS = {
  fill_in_name: 'Full name invalid',
  invalid_email: 'Email invalid',
  used_email: 'Email used',
}

const refuse =
  (reason: keyof typeof REFUSALS): Thunk<never> =>
  (dispatch) => {
    const refusal = new Error(REFUSALS[reason])
    dispatch(alertUnlessTold(refusal, { mfKeyTitle: `page.edit_profile.alert.title.${reason}` }))
    throw refusal
  }

export const changedTextsOf = (form: EditProfileState): UserAttributes => ({
  ...(form.isIntroductionChanged && { introduction: form.introduction }),
  ...(form.isFullNameChanged && { fullName: form.fullName }),
  ...(form.isEmailChanged && { email: form.email }),
  ...(form.isWebsiteUrlChanged && { websiteUrl: completeWebsite(form.websiteUrl ?? '') }),
  ...(form.isShopNameChanged && { shopName: form.shopName }),
})

const isJustTaken = (picture: EditProfileState['profilePic']): picture is LocalPicture =>
  picture !== null && 'size' in picture

const save =
  (form: EditProfileState): AsyncThunk =>
  async (dispatch) => {
    if (form.isEmailChanged && (await dispatch(checkIfEmailIsUsed(form.email ?? ''))).isUsed)
      dispatch(refuse('used_email'))
    const attributes = changedTextsOf(form)
    if (isJustTaken(form.profilePic))
      attributes.profilePicAssetName = (await dispatch(uploadProfilePic(form.profilePic))).name
    if (isJustTaken(form.profileCoverPic))
      attributes.profileCoverPicAssetName = (await dispatch(uploadProfileCoverPic(form.profileCoverPic))).name
    const { tolvaneUser } = await dispatch(updateWithAttributes(attributes))
    // A changed address gets a verification mail. The person must know, since a forgotten password can only be mailed
    // to a verified address.
    if (attributes.email && !tolvaneUser.email_verified)
      dispatch(toastAction.show({ mfKey: 'alert.verification_email.sent' }))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_EDITED_MY_PROFILE))
    dispatch(invalidateDeepLink(generateDeepLinkCacheKey('user', tolvaneUser._id)))
  }

/** Sends what was changed. It fails when the form is refused or the save fails. */
const onEditProfilePageDonePressed = (): AsyncThunk => async (dispatch, getState) => {
  const form = getState().editProfile
  if (!form.isProfileChanged) return
  if (!form.isFullNameValid) dispatch(refuse('fill_in_name'))
  if (!form.isEmailValid) dispatch(refuse('invalid_email'))
  await dispatch(asyncAction(ActionTypes.EDIT_PROFILE_UPDATE_PROFILE, dispatch(save(form))))
}

const typing = (field: 'FULL_NAME' | 'EMAIL' | 'INTRODUCTION' | 'SHOP_NAME' | 'WEBSITE') => (text: string) =>
  action(ActionTypes[`EDIT_PROFILE_ON_${field}_TEXT_INPUT_CHANGE_TEXT`], { text })

export const editProfileAction = {
  editProfilePageDidMount,
  onFullNameTextInputChangeText: typing('FULL_NAME'),
  onEmailTextInputChangeText: typing('EMAIL'),
  onIntroductionTextInputChangeText: typing('INTRODUCTION'),
  onShopNameTextInputChangeText: typing('SHOP_NAME'),
  onWebsiteTextInputChangeText: typing('WEBSITE'),
  onBlurWebsiteTextInput: () => action(ActionTypes.EDIT_PROFILE_ON_BLUR_WEBSITE_TEXT_INPUT),
  onProfilePicTaken: (image: LocalPicture) =>
    action(ActionTypes.EDIT_PROFILE_ON_PROFILE_PIC_TAKEN, { image }),
  onProfileCoverPicTaken: (image: LocalPicture) =>
    action(ActionTypes.EDIT_PROFILE_ON_PROFILE_COVER_PIC_TAKEN, { image }),
  onEditProfilePageDonePressed,
}
