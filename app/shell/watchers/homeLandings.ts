import { getEtFrom, navigationEventEmitter } from '../../navigation/navigationEvents'
import { NAVIGATION_TRANSITION_START } from '../../store/eventNames'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { stopAll, type Watcher } from './watcher'

/** Tells analytics from where people come back to the feed. */
export const watchHomeLandings: Watcher = ({ dispatch }) =>
  stopAll(
    navigationEventEmitter.addListener(NAVIGATION_TRANSITION_START, ({ currentRoute, lastRoute }) => {
      if (currentRoute.routeName !== PAGE_NAMES.FEED_PAGE) return
      dispatch(tagEvent(TRACKING_EVENTS.EVENT_LANDED_ON_HOME_PAGE, { from: getEtFrom(lastRoute) }))
    }),
  )
