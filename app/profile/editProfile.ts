import type { Asset } from '../../contract/values'
import { createSlice } from '../store/createSlice'

/** The stored picture, or one just taken. */
type Picture = Asset | { url: string; size: number }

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

/** The form in which I edit my profile. */
export const editProfile = createSlice(initialState, {})
