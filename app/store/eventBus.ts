import type { TypedId } from '../../contract/values'
import type { UserChannelPayload } from '../../contract/wire/channels'
import { emitter } from '../../device/core/emitter'
import type { PositionOptions } from '../../device/places/location'
import type { MessageKey } from '../i18n/translate'
import type * as names from './eventNames'
import type { GEOLOCATION_REQUIRE_LEVEL_DEVICE } from './vocabulary/geoConstants'

export interface LocationRequest {
  requireLevel?: typeof GEOLOCATION_REQUIRE_LEVEL_DEVICE
  /** Called once, when the permission question is settled. */
  onPermissionAsked?: () => void
  /** Called once, when the device is being asked for its position. */
  onPermissionGranted?: () => void
  dialogMFKeyContentOverride?: MessageKey
}

/** The actions of the user's channel are emitted under their own names. */
type ChannelEvents = { [Payload in UserChannelPayload as Payload['action']]: [payload: Payload] }

/** The arguments of each event. An area adds one of its own with `declare module './eventBus'`. */
export interface BusEvents extends ChannelEvents {
  [names.ACTION_TAB_FEED_PRESS]: []
  [names.ACTION_TAB_SEARCH_PRESS]: []
  [names.ACTION_TAB_CHAT_PRESS]: []
  [names.ACTION_TAB_PROFILE_PRESS]: []
  [names.ACTION_SPLASH_SCREEN_DISMISS]: []
  [names.ACTION_USER_LOGIN]: []
  [names.ACTION_USER_LOGIN_CANCELLED]: []
  /** The session lasts until what is handed to `waitFor` has settled. */
  [names.ACTION_USER_WILL_LOGOUT]: [waitFor: (lastCall: Promise<unknown>) => void]
  /** The device is wiped for the next person once what is handed to `waitFor` has settled. */
  [names.ACTION_SESSION_LOST]: [waitFor: (rescue: Promise<unknown>) => void]
  [names.ACTION_PRESS_FAILED]: [failure: unknown]
  [names.ACTION_USER_UPDATED]: []
  [names.ACTION_USER_ACCESSTOKEN_NOT_ACCEPTED]: []
  [names.ACTION_DANGLING_A_USER]: []
  [names.ACTION_NEW_LOCATION_REQUESTED]: [position?: PositionOptions, request?: LocationRequest]
  [names.ACTION_PRODUCT_LIKE_STATE_CHANGED]: [productTypedId: TypedId<'product'>, isLikedByMe: boolean]
}

/** Signals between parts that share no screen and need no state. An event that nobody hears is lost. */
export const eventBus = emitter<BusEvents>()
