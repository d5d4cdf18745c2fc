import { presentModalStack } from '../../navigation/navigationAction'
import type { ParamsOf, RouteDescription } from '../../navigation/routes'
import type { Thunk } from '../../store/action'
import { getMyTypelessId } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../../store/eventNames'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { GEOLOCATION_MAX_AGE, GEOLOCATION_REQUIRE_LEVEL_DEVICE } from '../../store/vocabulary/geoConstants'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { isNewListingWaiting } from '../session/unfinished'
import { blockUserIfNotEmailVerified } from './emailGate'

type SellParams = ParamsOf<typeof PAGE_NAMES.SELL_ITEM_PAGE>

/** Opens the sell form, with the camera on top of it. */
export const presentSellPage =
  (params: SellParams, via: string, withCamera = true): Thunk =>
  (dispatch) => {
    if (dispatch(blockUserIfNotEmailVerified())) return
    const form: RouteDescription = {
      routeName: PAGE_NAMES.SELL_ITEM_PAGE,
      routeProps: { ...params, etVia: via },
    }
    const camera: RouteDescription = {
      routeName: PAGE_NAMES.TAKE_PRODUCT_PIC_PAGE,
      routeProps: { etVia: via, isTakingFirstMedia: true },
    }
    dispatch(presentModalStack(withCamera ? [form, camera] : [form], {}, 'SELL_MODAL'))
  }

/** Opens the sell form only if the app may know where the person is, since every listing needs a place. */
export const presentSellPageWithLocationRequired =
  (params: SellParams, via: string, withCamera = true): Thunk =>
  (dispatch, getState) => {
    if (dispatch(blockUserIfNotEmailVerified())) return
    eventBus.emit(
      ACTION_NEW_LOCATION_REQUESTED,
      { maximumAge: GEOLOCATION_MAX_AGE },
      {
        requireLevel: GEOLOCATION_REQUIRE_LEVEL_DEVICE,
        dialogMFKeyContentOverride: 'permission.location.content.sell',
        async onPermissionGranted() {
          dispatch(tagEvent(TRACKING_EVENTS.EVENT_ENTER_CREATE_PRODUCT_PAGE))
          const isWaiting = await isNewListingWaiting(getMyTypelessId(getState()))
          dispatch(presentSellPage(params, via, withCamera && !isWaiting))
        },
      },
    )
  }

export const sellPageAction = { presentSellPage, presentSellPageWithLocationRequired }
