// Signals on `eventBus`
export const ACTION_TAB_FEED_PRESS = 'tabFeedPress'
export const ACTION_TAB_SEARCH_PRESS = 'tabSearchPress'
export const ACTION_TAB_CHAT_PRESS = 'tabChatPress'
export const ACTION_TAB_PROFILE_PRESS = 'tabProfilePress'
export const ACTION_SPLASH_SCREEN_DISMISS = 'action_splash_screen_dismiss'
export const ACTION_USER_LOGIN = 'action_user_login'
export const ACTION_USER_LOGIN_CANCELLED = 'action_user_cancelled'
export const ACTION_USER_WILL_LOGOUT = 'action_user_will_logout'
export const ACTION_SESSION_LOST = 'action_session_lost'
export const ACTION_PRESS_FAILED = 'action_press_failed'
export const ACTION_USER_UPDATED = 'action_user_updated'
export const ACTION_USER_ACCESSTOKEN_NOT_ACCEPTED = 'action_user_accesstoken_not_accepted'
export const ACTION_DANGLING_A_USER = 'action_dangling_a_user'
export const ACTION_NEW_LOCATION_REQUESTED = 'action_new_location_requested'
export const ACTION_PRODUCT_LIKE_STATE_CHANGED = 'action:product:like_state_changed'

// Actions of the user's channel that screens hear on `eventBus`
export const ACTION_MESSAGE_ADDED = 'action_add_message'
export const ACTION_BLOCKED_BY = 'action_blocked_by'
export const ACTION_UNBLOCKED_BY = 'action_unblocked_by'
export const ACTION_USER_REMOVED_FROM_CHAT = 'action_user_removed_from_chat'
export const ACTION_CHATS_JOINED = 'action_chats_joined'

// Actions of the user's channel that its handler treats itself
export const ACTION_USER_DEACTIVATE = 'action_user_deactivate'
export const ACTION_USER_EMAIL_VERIFIED = 'action_user_email_verified'
export const ACTION_USER_ADDED_TO_GROUP = 'action_user_added_to_group'
export const ACTION_GROUP_CHANGED = 'action_group_changed'

// Actions of the chat-feed channel: compared, never emitted
export const ACTION_CHAT_FEED_UPDATE = 'action_chat_feed_update'
export const ACTION_CHAT_FEED_DELETE = 'action_chat_feed_delete'
export const ACTION_CHAT_FEED_RELOAD = 'action_chat_feed_reload'

// Signals on `navigationEventEmitter`
export const NAVIGATION_TRANSITION_START = 'navigation:transition:start'
export const NAVIGATION_TRANSITION_END = 'navigation:transition:end'
export const NAVIGATION_PAN_RESPONDER_RELEASE = 'navigation:panReponder:release'
