import { emitter } from '../../device/core/emitter'
import type {
  NAVIGATION_PAN_RESPONDER_RELEASE,
  NAVIGATION_TRANSITION_END,
  NAVIGATION_TRANSITION_START,
} from '../store/eventNames'
import { PAGE_NAMES, type RouteName } from '../store/vocabulary/routeNames'
import type { Route } from './routes'

export interface Transition {
  currentRoute: Route
  lastRoute: Route
}

/** Tells when the screen in front changes, tab changes included. */
export const navigationEventEmitter = emitter<
  Record<typeof NAVIGATION_TRANSITION_START | typeof NAVIGATION_TRANSITION_END, [Transition]> &
    Record<typeof NAVIGATION_PAN_RESPONDER_RELEASE, []>
>()

const ANALYTICS_NAMES: Partial<Record<RouteName, string>> = {
  [PAGE_NAMES.PRODUCT_DETAILS_PAGE]: 'product page',
  [PAGE_NAMES.PROFILE_PAGE]: 'profile page',
  [PAGE_NAMES.SEARCH_PRODUCT_PAGE]: 'search page',
  [PAGE_NAMES.INBOX_PAGE]: 'chat room',
}

/** What analytics calls the screen that a person came from. */
export const getEtFrom = (route?: Route) => route && ANALYTICS_NAMES[route.routeName]
