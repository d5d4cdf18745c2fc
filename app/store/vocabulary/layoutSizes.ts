export { SMALL_SCREEN_HEIGHT } from '../../../device/phone/platform'

export const TOLVANE_NAVBAR_ACTION_FONT_SIZE = 16
/** The line under the photo of a grid cell. */
export const HEIGHT_FOR_DISPLAYING_PRODUCT_INFO = 22

// Sizes in which pictures are requested
export const PRODUCT_THUMNAIL_SIZE = { width: 300, height: 300 }
export const USER_PRODUCT_ROW_PRODUCT_THUMNAIL_SIZE = { width: 50, height: 50 }
export const PRODUCT_OWNER_PROFILE_PIC_SIZE = { width: 111, height: 111 }
