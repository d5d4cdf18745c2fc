import { validateFullName } from '../../../contract/people/nameRules'
import type { RecordOf } from '../../../contract/records'
import type { Asset } from '../../../contract/values'
import { fulfilled, pending, rejected, type Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import { validateEmail, validateEmpty } from '../signIn/formValidators'
import type { LocalPicture } from './ownPictures'

/** The stored picture, or one just taken. */
type Picture = Asset | LocalPicture

export interface EditProfileState {
  introduction: string | null
  email: string | null
  fullName: string | null
  shopName: string | null
  websiteUrl: string | null
  profilePic: Picture | null
  profileCoverPic: Picture | null
  isIntroductionChanged: boolean
  isShopNameChanged: boolean
  isWebsiteUrlChanged: boolean
  isEmailChanged: boolean
  isFullNameChanged: boolean
  isProfilePicChanged: boolean
  isProfileCoverPicChanged: boolean
  isProfileChanged: boolean
  isFullNameValid: boolean
  isEmailValid: boolean
  isUpdatingProfile: boolean
}

interface Filling {
  privUser: { fullName?: string | null; email?: string | null }
  tolvaneUser: RecordOf<'tolvane_user'> | null
}

type Typed = { payload: { text: string } }
type Taken = { payload: { image: LocalPicture } }

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.EDIT_PROFILE_PAGE_DID_MOUNT]: Signal
    [ActionTypes.EDIT_PROFILE_QUERY_MYSELF]: { result: Filling | undefined; meta: Filling }
    [ActionTypes.EDIT_PROFILE_ON_FULL_NAME_TEXT_INPUT_CHANGE_TEXT]: Typed
    [ActionTypes.EDIT_PROFILE_ON_EMAIL_TEXT_INPUT_CHANGE_TEXT]: Typed
    [ActionTypes.EDIT_PROFILE_ON_INTRODUCTION_TEXT_INPUT_CHANGE_TEXT]: Typed
    [ActionTypes.EDIT_PROFILE_ON_SHOP_NAME_TEXT_INPUT_CHANGE_TEXT]: Typed
    [ActionTypes.EDIT_PROFILE_ON_WEBSITE_TEXT_INPUT_CHANGE_TEXT]: Typed
    [ActionTypes.EDIT_PROFILE_ON_BLUR_WEBSITE_TEXT_INPUT]: Signal
    [ActionTypes.EDIT_PROFILE_ON_PROFILE_PIC_TAKEN]: Taken
    [ActionTypes.EDIT_PROFILE_ON_PROFILE_COVER_PIC_TAKEN]: Taken
    [ActionTypes.EDIT_PROFILE_UPDATE_PROFILE]: { result: unknown }
  }
}

const initialState: EditProfileState = {
  introduction: null,
  email: null,
  fullName: null,
  shopName: null,
  websiteUrl: null,
  profilePic: null,
  profileCoverPic: null,
  isIntroductionChanged: false,
  isShopNameChanged: false,
  isWebsiteUrlChanged: false,
  isEmailChanged: false,
  isFullNameChanged: false,
  isProfilePicChanged: false,
  isProfileCoverPicChanged: false,
  isProfileChanged: false,
  isFullNameValid: true,
  isEmailValid: true,
  isUpdatingProfile: false,
}

/** Turns what was typed into a web address by adding "http://" where it is missing. */
export function completeWebsite(typed: string): string {
  const address = typed.trim()
  return address === '' || /^https?:\/\//i.test(address) ? address : `http://${address}`
}

/** Fills the form with stored values, except for the fields that the person has edited already. */
function filled(form: EditProfileState, filling: Filling | undefined): EditProfileState {
  if (!filling?.tolvaneUser) return form
  const { privUser, tolvaneUser: user } = filling
  return {
    ...form,
    ...(!form.isFullNameChanged && { fullName: privUser.fullName ?? null }),
    ...(!form.isEmailChanged && { email: privUser.email ?? null }),
    ...(!form.isIntroductionChanged && { introduction: user.introduction ?? null }),
    ...(!form.isShopNameChanged && { shopName: user.shop_name ?? null }),
    ...(!form.isWebsiteUrlChanged && { websiteUrl: user.website_url ?? null }),
    ...(!form.isProfilePicChanged && { profilePic: user.profilePic ?? null }),
    ...(!form.isProfileCoverPicChanged && { profileCoverPic: user.profileCoverPic ?? null }),
  }
}

const edited = (form: EditProfileState, edit: Partial<EditProfileState>) => ({
  ...form,
  ...edit,
  isProfileChanged: true,
})

/** The form in which I edit my profile. */
export const editProfile = createSlice(initialState, {
  [ActionTypes.EDIT_PROFILE_PAGE_DID_MOUNT]: () => initialState,
  [pending(ActionTypes.EDIT_PROFILE_QUERY_MYSELF)]: (form, _, stored) => filled(form, stored),
  [fulfilled(ActionTypes.EDIT_PROFILE_QUERY_MYSELF)]: filled,
  [ActionTypes.EDIT_PROFILE_ON_FULL_NAME_TEXT_INPUT_CHANGE_TEXT]: (form, { text }) =>
    edited(form, { fullName: text, isFullNameChanged: true, isFullNameValid: validateFullName(text) }),
  [ActionTypes.EDIT_PROFILE_ON_EMAIL_TEXT_INPUT_CHANGE_TEXT]: (form, { text }) =>
    edited(form, {
      email: text,
      isEmailChanged: true,
      isEmailValid: validateEmpty(text) || validateEmail(text),
    }),
  [ActionTypes.EDIT_PROFILE_ON_INTRODUCTION_TEXT_INPUT_CHANGE_TEXT]: (form, { text }) =>
    edited(form, { introduction: text, isIntroductionChanged: true }),
  [ActionTypes.EDIT_PROFILE_ON_SHOP_NAME_TEXT_INPUT_CHANGE_TEXT]: (form, { text }) =>
    edited(form, { shopName: text, isShopNameChanged: true }),
  [ActionTypes.EDIT_PROFILE_ON_WEBSITE_TEXT_INPUT_CHANGE_TEXT]: (form, { text }) =>
    edited(form, { websiteUrl: text, isWebsiteUrlChanged: true }),
  [ActionTypes.EDIT_PROFILE_ON_BLUR_WEBSITE_TEXT_INPUT]: (form) =>
    form.isWebsiteUrlChanged && form.websiteUrl
      ? { ...form, websiteUrl: completeWebsite(form.websiteUrl) }
      : form,
  [ActionTypes.EDIT_PROFILE_ON_PROFILE_PIC_TAKEN]: (form, { image }) =>
    edited(form, { profilePic: image, isProfilePicChanged: true }),
  [ActionTypes.EDIT_PROFILE_ON_PROFILE_COVER_PIC_TAKEN]: (form, { image }) =>
    edited(form, { profileCoverPic: image, isProfileCoverPicChanged: true }),
  [pending(ActionTypes.EDIT_PROFILE_UPDATE_PROFILE)]: (form) => ({ ...form, isUpdatingProfile: true }),
  [fulfilled(ActionTypes.EDIT_PROFILE_UPDATE_PROFILE)]: (form) => ({ ...form, isUpdatingProfile: false }),
  [rejected(ActionTypes.EDIT_PROFILE_UPDATE_PROFILE)]: (form) => ({ ...form, isUpdatingProfile: false }),
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})
