import { AppState } from '../../../device/phone/appState'
import { markAllProductListsAsStale } from '../../feeds/lists/productListAction'
import { eventBus } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../../store/eventNames'
import { GEOLOCATION_MAX_AGE } from '../../store/vocabulary/geoConstants'
import { MIN_IDLING_MINUTES_TO_RELOAD_PRODUCT_LIST } from '../../store/vocabulary/limits'
import { stopAll, type Watcher } from './watcher'

const LONG_MS = MIN_IDLING_MINUTES_TO_RELOAD_PRODUCT_LIST * 60_000

/** Asks for a new position and fresh lists when the app comes back after some minutes. */
export const watchLongAbsence: Watcher = ({ dispatch }) => {
  let leftAt: number | null = null
  return stopAll(
    AppState.addListener('change', (state) => {
      const wasLong = state === 'active' && leftAt !== null && Date.now() - leftAt >= LONG_MS
      leftAt = state === 'active' ? null : Date.now()
      if (!wasLong) return
      eventBus.emit(ACTION_NEW_LOCATION_REQUESTED, { maximumAge: GEOLOCATION_MAX_AGE })
      dispatch(markAllProductListsAsStale())
    }),
  )
}
