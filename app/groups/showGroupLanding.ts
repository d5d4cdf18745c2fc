import { changeTab, resetTabRouteStack } from '../navigation/navigationAction'
import type { Thunk } from '../store/action'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'

/** My groups come first, among them a new one. The landing is no tab of its own: it lies over the home feed. */
export const showGroupLanding = (): Thunk => (dispatch) => {
  const { FEED_PAGE, GROUP_TAB_PAGE } = PAGE_NAMES
  dispatch(changeTab(FEED_PAGE))
  dispatch(
    resetTabRouteStack(FEED_PAGE, [
      { routeName: FEED_PAGE },
      { routeName: GROUP_TAB_PAGE, routeProps: { isMineFirst: true } },
    ]),
  )
}
