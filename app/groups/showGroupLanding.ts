import { getCurrentRoute } from '../navigation/navigation'
import { changeTab, resetTabRouteStack } from '../navigation/navigationAction'
import type { Thunk } from '../store/action'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'

/** The landing is no tab of its own: it lies over the home feed. One that is in front keeps its place. */
export const showGroupLanding = (): Thunk => (dispatch, getState) => {
  const { FEED_PAGE, GROUP_TAB_PAGE } = PAGE_NAMES
  if (getCurrentRoute(getState()).routeName === GROUP_TAB_PAGE) return
  dispatch(changeTab(FEED_PAGE))
  dispatch(resetTabRouteStack(FEED_PAGE, [{ routeName: FEED_PAGE }, { routeName: GROUP_TAB_PAGE }]))
}
