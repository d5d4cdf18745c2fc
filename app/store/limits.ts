export const INITIAL_NUM_OF_PRODUCTS_FETCHING = 48
export const MIN_IDLING_MINUTES_TO_RELOAD_PRODUCT_LIST = 5
export const NUM_OF_SESSIONS_NEED_TO_SORT_BY_PERSONALIZED = 5
/** In minutes. */
export const PRODUCT_DETAIL_MAX_WALKING_TIME_TO_SHOW = 30
/** In milliseconds. */
export const CHAT_TIMESTAMP_VIEW_INTERVAL = 7_200_000
export const MAX_NUMBER_OF_LIKED_USERS_TO_SHOW = 6
export const BLOCK_USER_LIMIT = 10
/** In characters, for the single-line fields of the sell page. */
export const PRODUCT_DESCRIPTION_WORD_LIMIT = 400
export const VALIDATE_FULL_NAME_MIN_LENGTH = 2
export const MAX_NUMBER_OF_SELL_ITEM_PAGE_SEEN_TO_SHOW_VIDEO_TOOLTIP = 3
export const MAX_NO_OF_LOCATION_HASHTAG = 4
export const NUMBER_OF_APP_SESSION_TO_SHOW_RATE_AT_STORE_DIALOG = 10
export const MESSAGE_SENT_COUNT_TO_SHOW_RATE_AT_STORE_DIALOG = 5
/** In seconds. */
export const PRODUCT_PROMOTION_REMINDER_PUSH_DELAY = 600
/** In milliseconds. */
export const DIALOG_STEP_INTERVAL = 300
export const ONE_DAY_IN_MS = 86_400_000
