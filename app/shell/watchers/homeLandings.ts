import { deviceInfo } from '../../../device/phone/platform'
import { getCurrentRoute, getCurrentTab, getIsDrawerOpen, getIsModalShown } from '../../navigation/navigation'
import { getEtFrom, navigationEventEmitter } from '../../navigation/navigationEvents'
import type { Route } from '../../navigation/routes'
import type { RootState } from '../../store/currentStore'
import { NAVIGATION_TRANSITION_START } from '../../store/eventNames'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { observe, stopAll, type Watcher } from './watcher'

const isFeed = ({ routeName }: Route) => routeName === PAGE_NAMES.FEED_PAGE

/** Nothing lies over the tabs; on iOS, which has no drawer, the Buy tab is selected. */
const isAtHome = (state: RootState) =>
  !getIsModalShown(state) &&
  (deviceInfo.isIOS ? getCurrentTab(state) === PAGE_NAMES.FEED_PAGE : !getIsDrawerOpen(state))

/** Tells analytics from where people come back: to the feed, or out of the drawer or a modal. */
export const watchHomeLandings: Watcher = (store) => {
  const tagLanding = (from?: Route) =>
    store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_LANDED_ON_HOME_PAGE, { from: getEtFrom(from) }))

  let last = store.getState()
  const onNavigation = () => {
    const [before, now] = [last, store.getState()]
    last = now
    if (isAtHome(before) || !isAtHome(now)) return
    const [from, to] = [getCurrentRoute(before), getCurrentRoute(now)]
    if (from.key === to.key) tagLanding()
    // Arriving at the feed is a transition, which the listener below reports.
    else if (!isFeed(to)) tagLanding(from)
  }

  return stopAll(
    observe(store, ({ navigation }) => navigation, onNavigation),
    navigationEventEmitter.addListener(NAVIGATION_TRANSITION_START, ({ currentRoute, lastRoute }) => {
      if (isFeed(currentRoute)) tagLanding(lastRoute)
    }),
  )
}
