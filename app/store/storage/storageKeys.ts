// Keys that their owners read and write on the key-value store themselves. All others are in `storage`.
export const STORAGE_PRIV_USER_KEY = 'privUser:key'
export const STORAGE_ANONYMOUST_USER_KEY = 'anonymous_user:key'
export const STORAGE_BLOCKED_BLOCKED_USER_IDS = 'blocked:blocked_user_ids'
export const STORAGE_BLOCKED_BLOCKED_BY_IDS = 'blocked:blocked_by_ids'
export const STORAGE_LOGIN_PAGE_STATE = 'login_page:state'
export const STORAGE_KEPT_LISTINGS = 'sell_item:half_written'
export const STORAGE_PUSH_NOTIFICATION_PERMISSION_PERIODIC_KEY_PREFIX =
  'push_notification:permission:periodic_key:'
export const STORAGE_PUSH_NOTIFICATION_PERMISSION_ONCE_KEY_PREFIX = 'push_notification:permission:once_key:'
