export const PROFILE_PAGE_TAB_SELLING = 'profilePage:tab:selling'
export const PROFILE_PAGE_TAB_TRUST = 'profilePage:tab:trust'
export const PROFILE_PAGE_TAB_LIKES = 'profilePage:tab:likes'
